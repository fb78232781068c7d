export * from "../helpers/KVOError";
