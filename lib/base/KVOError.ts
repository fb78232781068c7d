export { KVOError } from "../helpers/KVOError";
