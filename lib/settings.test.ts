import { expect, test } from "vitest";
import { readSettings } from "./settings";

test("without an environment nothing leaves this machine", () => {
  const addresses = JSON.stringify(readSettings({})).match(/[\w-]+\.[\w.-]+|https?:[^"]+/g);
  expect(addresses?.filter((address) => !/^127\.0\.0\.1$|\.invalid$/.test(address))).toEqual([]);
});

test("the build's environment overrides a default, also with nothing", () => {
  const settings = readSettings({
    VITE_LOOKUP_SERVER_1: "lookup.example.com:5265",
    VITE_MESSAGE_PORT: "8000",
    VITE_TEST_RUN_COMPANY: "",
  });
  expect(settings.lookupServers).toEqual(["lookup.example.com:5265"]);
  expect(settings.messagePort).toBe(8000);
  expect(settings.testRun.companyId).toBe("");
});

test.each([
  ["VITE_MESSAGE_PORT", "526x"],
  ["VITE_MESSAGE_PORT", ""],
  ["VITE_CLOUD_PROXY_PORT", "65536"],
  ["VITE_LOOKUP_SERVER_1", "https://lookup.example.com"],
  ["VITE_LOOKUP_SERVER_1", "lookup.example.com:99999"],
  ["VITE_TEST_REPORT_SERVER", "reports.example.com"],
  ["VITE_APP_STORE_ID", "id1234567890"],
  ["VITE_PLAY_STORE_ID", "drivers"],
])("a build can't have %s as %j", (variable, value) => {
  expect(() => readSettings({ [variable]: value })).toThrow(`${variable} can't be "${value}"`);
});
