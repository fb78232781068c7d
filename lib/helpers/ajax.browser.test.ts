import { expect, inject, test, vi } from "vitest";
import { PostArrayBuffer } from "./ajax";

const url = inject("echoServer");
const picture = new Blob(["A".repeat(300_000)]);

const outcomeOf = (address: string, timeout = 5000) =>
  new Promise((resolve) => {
    PostArrayBuffer(address, picture, timeout)
      .onSuccess((answer) => resolve(["success", answer]))
      .onError((message) => resolve(["error", message]));
  });

test("uploads the bytes as they are and tells how far it is", async () => {
  const progress: number[] = [];
  const received = await new Promise((resolve, reject) => {
    PostArrayBuffer(url, picture, 5000)
      .onProgress((bytesSent) => progress.push(bytesSent))
      .onSuccess(resolve)
      .onError(reject);
  });
  expect(received).toEqual({ method: "PUT", body: "A".repeat(picture.size) });
  expect(progress.at(-1)).toBe(picture.size);
});

test.each([
  ["an empty answer", "?answer=", 5000, ["success", undefined]],
  ["an answer that is no JSON", "?answer=<html>", 5000, ["error", "Error while parsing Result: <html>"]],
  ["a time-out", "?delay=1000", 300, ["error", "A timeout event occurred while transferring the file."]],
])("reports %s", async (_, query, timeout, outcome) => {
  expect(await outcomeOf(url + query, timeout)).toEqual(outcome);
});

test("reports a lost connection", async () => {
  expect(await outcomeOf("http://127.0.0.1:1/")).toEqual([
    "error",
    expect.stringContaining("reported an error"),
  ]);
});

test.each(["before it begins", "under way"])("an upload aborted %s reports nothing", async (moment) => {
  const report = vi.fn();
  const upload = PostArrayBuffer(`${url}?delay=100`, picture, 5000).onSuccess(report).onError(report);
  if (moment === "under way") await new Promise((resolve) => upload.onProgress(resolve));
  upload.abort();
  await outcomeOf(`${url}?delay=150`);
  expect(report).not.toHaveBeenCalled();
});
