export * from "../helpers/files/LocalFileStore";
