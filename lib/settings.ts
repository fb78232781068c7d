/**
 * Addresses, identifiers and keys that differ from one company's build to the next. Each value comes from the
 * variable named at its end, set in the environment of the build or in a `.env` file. Without any, the app
 * talks to nothing but this machine. An empty value switches off what it names.
 */
export type Settings = ReturnType<typeof readSettings>;

type Environment = Readonly<Record<string, string | undefined>>;

export function readSettings(env: Environment) {
  const text = (variable: string, otherwise = "") => env[variable]?.trim() ?? otherwise;
  const host = (variable: string, otherwise?: string) => fitting("host", variable, text(variable, otherwise));
  const address = (variable: string, otherwise?: string) =>
    fitting("address", variable, text(variable, otherwise));
  const port = (variable: string, otherwise: string) =>
    Number(fitting("port", variable, text(variable, otherwise)));
  const storeId = (format: "appStoreId" | "playStoreId", variable: string) =>
    fitting(format, variable, text(variable));

  // No company's driver asks his own phone, where any other app could answer.
  const isForCompany = Boolean(text("VITE_LOOKUP_SERVER_1") || text("VITE_LOOKUP_SERVER_2"));

  return {
    /** The company lookup servers, asked in turn, each as host and port: two, or one that is asked again. */
    lookupServers: [
      host("VITE_LOOKUP_SERVER_1", isForCompany ? "" : "localhost:5265"),
      host("VITE_LOOKUP_SERVER_2", isForCompany ? "" : "127.0.0.1:5265"),
    ].filter(Boolean),

    /** Port of a communication server for which the lookup names none. */
    messagePort: port("VITE_MESSAGE_PORT", "5263"),
    /** Port of a cloud proxy, which serves several companies, where the lookup gives it as 0. */
    cloudProxyPort: port("VITE_CLOUD_PROXY_PORT", "443"),

    /** Complete address of the feature-flag service. Off: the built-in flags hold. */
    featureFlagService: address("VITE_FEATURE_FLAG_SERVICE"),
    /** Asked when that service fails: "https://" and a host, to which the app adds "/kvofeatures.php". */
    featureFlagFallback: address("VITE_FEATURE_FLAG_FALLBACK"),

    /** Receives the log in debug mode: "https://" and a host, to which the app adds "/loghub". */
    logHub: address("VITE_LOG_HUB"),
    /** Receives the reports of in-app test runs; the app adds "/PublishUnitTestResult". */
    testReportServer: address("VITE_TEST_REPORT_SERVER", address("VITE_LOG_HUB")),
    /** Project key of the crash-report service. */
    crashReportKey: address("VITE_CRASH_REPORT_KEY"),

    /** A login with this company id talks to a server simulated inside the app. */
    simulatedServer: {
      companyId: text("VITE_SIMULATED_COMPANY", "quibfrantz"),
      /** This user gets the demonstration data, every other one the plain sample data. */
      demoUser: text("VITE_SIMULATED_DEMO_USER", "demo"),
      /** Shown as the server's host, never connected to. */
      host: "simulated.invalid",
      /** Company id in its host record; it differs from the login's, which marks a cloud proxy. */
      hostCompanyId: "simulated",
    },
    /** Shown as the server's host in the tutorial, never connected to. */
    tutorialHost: "tutorial.invalid",

    /** Servers at trade fairs: company ids that are not looked up, each with its host. */
    tradeFairHosts: {
      tavkq1: host("VITE_TRADE_FAIR_HOST_1", "localhost"),
      tavkq2: host("VITE_TRADE_FAIR_HOST_2", "127.0.0.1"),
    },

    /** A login with this company id and a user name that begins so and goes on with ";" starts a test run. */
    testRun: {
      companyId: text("VITE_TEST_RUN_COMPANY", "tst"),
      userPrefix: text("VITE_TEST_RUN_USER_PREFIX", "vomqasplk"),
    },

    /** Whom the virtual back-end lets in, in the in-app tests and on a developer's machine. */
    testDriver: {
      companyId: "qvsimulated",
      userName: "user",
      password: text("VITE_TEST_PASSWORD", "trucking"),
    },

    /** Stands behind an operator's password digest where the company's server digests it once more. */
    operatorDigestSuffix: text("VITE_OPERATOR_DIGEST_SUFFIX", "PLUMBWAVEGRIST"),

    /** The native app in the phones' stores, for which browsers show a banner above the page. Off: none. */
    nativeApp: {
      appStoreId: storeId("appStoreId", "VITE_APP_STORE_ID"),
      playStoreId: storeId("playStoreId", "VITE_PLAY_STORE_ID"),
    },

    /** Android ids of the app that signs electronic consignment notes, and of its test edition. */
    signingApp: {
      id: text("VITE_SIGNING_APP"),
      testId: text("VITE_SIGNING_APP_TEST"),
    },

    /** Where drivers get the certificate of their company's server. Off: from that server, without TLS. */
    serverCertificate: address("VITE_SERVER_CERTIFICATE"),

    /** Pages that the app links to. */
    help: {
      /** What the app is and how a company gets it. */
      moreInfo: address("VITE_HELP_MORE_INFO"),
      /** How to clear the cache of a browser. */
      clearBrowserCache: address("VITE_HELP_CLEAR_CACHE"),
      /** How to set up a phone on which permissions are missing. */
      phonePermissions: address("VITE_HELP_PHONE_PERMISSIONS"),
    },
  };
}

/** With anything else the app can't do its work. Only a port is always needed. */
const formats = {
  host: { pattern: /^$|^(\[[\da-f:]+\]|[^\s:/?#@]+)(:\d+)?$/i, example: "lookup.example.com:5265" },
  address: { pattern: /^$|^https?:\/\/[^\s/]/, example: "https://www.example.com" },
  port: { pattern: /^0*[1-9]\d{0,4}$/, example: "5263" },
  appStoreId: { pattern: /^$|^\d+$/, example: "1234567890" },
  playStoreId: { pattern: /^$|^\w+(\.\w+)+$/, example: "com.example.drivers" },
};

function fitting(format: keyof typeof formats, variable: string, value: string): string {
  const { pattern, example } = formats[format];
  const [, port = "0"] = (format === "port" ? /^(\d+)$/ : /:(\d+)(?:\/|$)/).exec(value) ?? [];
  if (pattern.test(value) && Number(port) < 65536) return value;
  throw new Error(`${variable} can't be "${value}": it takes something like "${example}".`);
}

// Tools that run in Node without the build find the same variables in the process.
export const settings: Settings = readSettings(import.meta.env ?? process.env);
