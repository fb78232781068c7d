/** How the server writes a time that is not set. An empty text means the same. */
export const unsetDate = "1899-12-30T00:00:00+01:00";
