/** The errors of the library. They stand with the helpers, which fail with them too and import nothing from here. */
export * from "../helpers/KVOError";
