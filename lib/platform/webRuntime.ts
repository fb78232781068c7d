/** What the browser or web view says about itself; empty texts where there is none. */
interface WebRuntime {
  readonly userAgent: string;
  readonly appName: string;
  readonly appVersion: string;
  /** Preferred language, as "nl-NL". */
  readonly language: string;
  /** Address of the page, and its part from "#" on. */
  readonly address: string;
  readonly fragment: string;
}

export function webRuntime(): WebRuntime {
  const { navigator, location } = globalThis as Partial<typeof globalThis>;
  return {
    userAgent: navigator?.userAgent ?? "",
    appName: navigator?.appName ?? "",
    appVersion: navigator?.appVersion ?? "",
    language: navigator?.languages?.[0] || navigator?.language || "",
    address: location?.href ?? "",
    fragment: location?.hash ?? "",
  };
}

const featureTests = {
  binaryAnswers: () => "responseType" in XMLHttpRequest.prototype,
  blobs: () => "Blob" in globalThis,
  byteBuffers: () => "ArrayBuffer" in globalThis,
  fileReading: () => ["File", "FileReader", "FileList", "Blob"].every((type) => type in globalThis),
  objectDatabase: () => "indexedDB" in globalThis,
  serviceWorker: () => "serviceWorker" in navigator,
  sqlDatabase: () => "openDatabase" in globalThis,
  webSocket: () => "WebSocket" in globalThis,
};

export function runtimeOffers(feature: keyof typeof featureTests): boolean {
  try {
    return featureTests[feature]();
  } catch {
    return false; // The object that would carry the feature is missing as well.
  }
}
