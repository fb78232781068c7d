/** For whoever wants lists, dates and data dumps under one name. */
export * from "./array";
export * from "./dates";
export * from "./dumpData";
