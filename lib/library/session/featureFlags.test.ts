/*
 * Checks how feature flags are fetched, merged and kept, against a local server that echoes a
 * request or gives the answer written in its address. The flags in force are state of the module,
 * so `loadPage` loads it anew before each test. Calling it again within a test plays a restart,
 * since the local store stays.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { globalObject } from "../../helpers/context";
import type { Settings } from "../../settings";
import { startEchoServer } from "../../testing/echoServer";
import { stubLocalStore } from "../../testing/localStore";

let server: Awaited<ReturnType<typeof startEchoServer>>;
let texts: Map<string, string>;
let flags: typeof import("./featureFlags");
let settings: Settings;

beforeAll(async () => {
  server = await startEchoServer();
});
afterAll(() => server.close());

beforeEach(async () => {
  texts = stubLocalStore();
  // The reset clears the calls counted in earlier tests, on which the count of warnings below
  // depends.
  vi.spyOn(console, "warn")
    .mockReset()
    .mockImplementation(() => {});
  await loadPage();
});

/** The flags live as long as the page. */
async function loadPage() {
  // Emptying the module cache brings back the default flags. The settings have to be imported
  // again as well: the new module reads the new instance, and changes to the old one wouldn't
  // reach it.
  vi.resetModules();
  ({ settings } = await import("../../settings"));
  flags = await import("./featureFlags");
}

/** What the service answers at its main address and at the other one; without an answer it is unreachable. */
function serviceAnswers(main?: string, fallback?: string) {
  const address = (answer?: string) =>
    answer === undefined ? `${server.url}?status=503` : `${server.url}?answer=${encodeURIComponent(answer)}`;
  settings.featureFlagService = address(main);
  // The module appends `/kvofeatures.php` to this address. Behind the `#` that is a fragment,
  // which isn't sent, so the query before it stays intact.
  settings.featureFlagFallback = `${address(fallback)}#`;
}

test("the service is told who asks, as a form", async () => {
  settings.featureFlagService = server.url;
  const echo = await flags._fetchFeatureFlags(false, "1001", "anna & co");
  // The ampersand in the name has to arrive as `%26`; bare, it would begin another field of the
  // form.
  expect(echo).toMatchObject({
    contentType: "application/x-www-form-urlencoded",
    body: expect.stringMatching(/^company=1001&user=anna\+%26\+co&kvo=.*&build=.*&os=&osversion=&device=$/),
  });
});

test("an answer changes what it names, for everybody, and is there at the next start", async () => {
  serviceAnswers('{"sendPictureTimeoutMs":5,"autoFillOldPassword":true}');
  await flags._fetchFeatureFlags();
  const expected = { sendPictureTimeoutMs: 5, autoFillOldPassword: true, sendPictureIntervalMs: 150_000 };
  expect(flags.getFeatureFlags()).toMatchObject(expected);
  expect(globalObject.featureFlags).toBe(flags.getFeatureFlags());

  await loadPage();
  serviceAnswers('{"sendPictureTimeoutMs":6}');
  // The kept record suffices here, so the 6 isn't fetched yet; the call after it, without `true`,
  // asks the service.
  expect(await flags._fetchFeatureFlags(true)).toMatchObject(expected);
  expect(await flags._fetchFeatureFlags()).toMatchObject({ ...expected, sendPictureTimeoutMs: 6 });
});

test.each([
  ["is unreachable", undefined],
  ["answers no JSON", "<html>"],
  ["answers no record", "[1]"],
])("when the main address %s the other one is asked", async (_, main) => {
  serviceAnswers(main, '{"logTags":["LOGIN"]}');
  expect(await flags._fetchFeatureFlags()).toMatchObject({ logTags: ["LOGIN"] });
});

test.each(["{}", "", "broken {"])(
  "a kept text %j counts as none, and without an answer the flags stay",
  async (kept) => {
    texts.set("featureFlags", kept);
    serviceAnswers();
    const before = flags.getFeatureFlags();
    expect(await flags._fetchFeatureFlags(true)).toEqual(before);
    // One warning for each address: even with `true` the service was asked, because the kept text
    // held no flag.
    expect(console.warn).toHaveBeenCalledTimes(2);
  },
);

test("a test driver decides the flags without the service", async () => {
  serviceAnswers('{"logTags":["LOGIN"]}');
  (globalObject.createMockFeatureFlags as (overrides: object) => void)({ useOldDocumentScanner: true });
  // The mock starts from the flags in force, so `logTags` is the empty default and not the
  // service's answer.
  expect(await flags._fetchFeatureFlags()).toMatchObject({ useOldDocumentScanner: true, logTags: [] });
});
