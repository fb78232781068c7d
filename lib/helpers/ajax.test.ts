import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { startEchoServer } from "../testing/echoServer";
import { SimulatedPhone } from "../testing/simulatedPhone";
import {
  cancelJsonRequest,
  fixNonConformingJson,
  type JsonPostOptions,
  KVOWebSocket,
  postJsonRequest,
  postJsonRequestReturnJsonString,
} from "./ajax";
import { network } from "./ajax/network";
import { field } from "./fieldRegistry";
import { EndedError, KVOError } from "./KVOError";

class Answer {
  @field("int") Resume = 0;
}

let server: Awaited<ReturnType<typeof startEchoServer>>;

beforeAll(async () => {
  server = await startEchoServer();
});
afterAll(() => server.close());
afterEach(() => vi.unstubAllGlobals());

const answering = (answer: string, more = "") => `${server.url}?answer=${encodeURIComponent(answer)}${more}`;

/** Posts and tells which callback reported, with what. */
const outcomeOf = (options: JsonPostOptions) =>
  new Promise<[string, ...unknown[]]>((resolve) => {
    postJsonRequestReturnJsonString({
      timeout: 5000,
      success: (answer) => resolve(["success", answer]),
      error: (_, text) => resolve(["error", text]),
      ontimeout: (_, text) => resolve(["ontimeout", text]),
      ...options,
    });
  });

test.each([
  ["a body as JSON", '{"a":1}', { method: "POST", contentType: "application/json", body: '{"a":1}' }],
  ["no body without a type", undefined, { method: "POST", body: "" }],
])("posts %s", async (_, data, received) => {
  const [, answer] = await outcomeOf({ url: server.url, data });
  expect(JSON.parse(String(answer))).toEqual(received);
});

test.each([
  ["a failing server", "?status=503", 5000, ["error", "HTTP status 503"]],
  ["a gateway that gave up", "?status=504", 5000, ["error", "HTTP status 504"]],
  ["a slow server", "?delay=500", 100, ["ontimeout", "timeout"]],
])("reports %s", async (_, query, timeout, outcome) => {
  expect(await outcomeOf({ url: server.url + query, timeout })).toEqual(outcome);
});

test("reports a server that is not there", async () => {
  expect(await outcomeOf({ url: "http://127.0.0.1:1/" })).toEqual(["error", "no connection"]);
});

test("an aborted request reports nothing", async () => {
  const report = vi.fn();
  const url = `${server.url}?delay=20`;
  postJsonRequestReturnJsonString({ url, success: report, error: report, ontimeout: report }).abort();
  await outcomeOf({ url });
  expect(report).not.toHaveBeenCalled();
});

test.each([
  ["bare breaks and tabs inside texts", '{"a":"1\n2\t3\r"}', { a: "1\n2\t3\r" }],
  [
    "valid JSON with breaks between its tokens",
    '{\n\t"a": "say \\"1\\n2\\"",\r\n"b": 1}',
    { a: 'say "1\n2"', b: 1 },
  ],
  [
    "what a barcode and a text program bring along",
    '{"a":"1\u001d2\u000b\u000c\u0000"}',
    { a: "1\u001d2\v\f\0" },
  ],
  ["both at once", '{\n"a":"\\\\",\n"b":"1\n2"}', { a: "\\", b: "1\n2" }],
])("reads %s", (_, text, value) => {
  expect(JSON.parse(fixNonConformingJson(text))).toEqual(value);
});

test("a keyed request gives its answer as a record, and takes the place of the one before it", async () => {
  const replaced = postJsonRequest("resume", answering("{}"), { id: 1 });
  const answer = postJsonRequest("resume", answering('{"Resume":"12"}', "&delay=50"), null, 5000, Answer);
  await expect(replaced).rejects.toBeInstanceOf(EndedError);
  expect(await answer).toBeInstanceOf(Answer);
  expect(await answer).toEqual({ Resume: 12 });
});

test("whoever awaits a keyed request that is cancelled is told", async () => {
  const lookup = postJsonRequest("lookup", server.url);
  cancelJsonRequest("lookup");
  cancelJsonRequest("never started");
  await expect(lookup).rejects.toBeInstanceOf(EndedError);
});

test.each([
  ["a time-out", "?delay=500", 100, new KVOError("timeout occurred")],
  ["a refusal", "?status=500", 5000, new KVOError("HTTP status 500")],
  ["an answer that is no JSON", "?answer=<html>", 5000, new KVOError("Could not parse json: <html>")],
  ["an answer that is no record", "?answer=5", 5000, new KVOError("Could not parse json: 5")],
])("a keyed request fails with %s", async (_, query, timeout, reason) => {
  const answer = postJsonRequest("lookup", server.url + query, null, timeout, Answer);
  await expect(answer).rejects.toEqual(reason);
});

test("the shell's HTTP client takes over when the feature flag asks for it, and nothing it carries is logged", async () => {
  const send = vi.fn(() => ({ answer: Promise.resolve("secret answer"), abort: () => {} }));
  const phone = new SimulatedPhone({ http: { send } });
  const log = vi.spyOn(console, "info").mockImplementation(() => {});
  vi.stubGlobal("featureFlags", { useAlternativeHttpClient: true });

  expect(await outcomeOf({ url: "http://office/", data: "{}", timeout: 2500 })).toEqual([
    "success",
    "secret answer",
  ]);

  phone.remove();
  expect(send).toHaveBeenCalledWith({
    method: "POST",
    url: "http://office/",
    body: "{}",
    contentType: "application/json",
    timeoutSeconds: 2.5,
  });
  expect(log.mock.calls.join()).not.toContain("secret");
  log.mockRestore();
});

test("a WebSocket passes frames on and leaves behind why it closed", async () => {
  vi.stubGlobal("WebSocket", WebSocket);
  const socket = new KVOWebSocket(server.url.replace("http", "ws"), "quorva");
  const frames: string[] = [];
  socket.onopen = () => socket.send("hello");
  socket.onmessage = (frame) => {
    frames.push(frame);
    socket.send("bye");
  };
  await new Promise<void>((resolve) => {
    socket.onclose = resolve;
  });
  expect(frames).toEqual(["hello"]);
  expect(socket.readyState).toBe(WebSocket.CLOSED);
  expect(globalThis).toHaveProperty("lastWSError", "4001:bye");
});

test("another transport takes the network's place for everybody", async () => {
  const ajax = await import("./ajax");
  ajax.replaceTransport({ ...network, fixNonConformingJson: () => "replaced" });
  expect(fixNonConformingJson("")).toBe("replaced");
  ajax.replaceTransport(network);
});
