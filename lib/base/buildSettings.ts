/** The build's own description; the interface fills it in at load, before it creates the session. */
export const buildSettings = {
  DebugMode: false,
  kvoVersion: "0.0.0",
  kvoBuild: "000000000",
};
