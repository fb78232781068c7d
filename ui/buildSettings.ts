/** What the app says of itself; the library takes it over before the session is created. */
export const buildSettings = {
  DebugMode: false,
  kvoVersion: "2.14.5",
  kvoBuild: "824140501",
};

/** The name under which the crash-report service knows this build. */
export const releaseName = `kvo-${buildSettings.kvoVersion}-${buildSettings.kvoBuild}`;
