/*
 * Talks to the company's server as its clients do, with HTTP, TLS and WebSocket, all at one port.
 * Each test gets a server of its own, which is stopped afterwards. Where a driver has to be known,
 * `openLine` logs him in first by answering the server's challenge; what the server then holds can
 * be read directly from `server.data`.
 */
import { request } from "node:https";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { WebSocket } from "ws";
import { loginResponse } from "../lib/library/quorva/login";
import { settings } from "../lib/settings";
import { eventually } from "../lib/testing/eventually";
import { CompanyServer, startForApp } from "./companyServer";

const { companyId, userName, password } = settings.testDriver;

let server: CompanyServer;
let address: string;

beforeEach(async () => {
  server = await new CompanyServer().start();
  // The port is known only after the start. There is no scheme, as the tests put ws, http or https
  // in front.
  address = `localhost:${server.port}`;
});

afterEach(() => server.stop());

/** A driver's line; `ask` sends a message and resolves with the answer to it. */
async function openLine() {
  const socket = new WebSocket(`ws://${address}/qv/json/line/${companyId}/`, "quorva");
  // A refused connection rejects, where waiting for `open` alone would hang until the timeout.
  await new Promise((resolve, reject) => socket.once("open", resolve).once("error", reject));
  // Takes the next frame as the answer, whatever it says. So ask one thing at a time, and not
  // while the server may speak by itself.
  const ask = (message: object) =>
    new Promise<Record<string, unknown>>((resolve) => {
      socket.once("message", (frame) => resolve(JSON.parse(String(frame))));
      socket.send(JSON.stringify(message));
    });
  // The challenge has to come first, as the response is worked out from it and the password.
  const { Challenge } = await ask({ type: "Login", Username: userName });
  await ask({ type: "Response", Id: 1, Response: loginResponse(password, String(Challenge)) });
  return { socket, ask };
}

test("whoever installs the server's certificate reaches it with TLS", async () => {
  // Fetched without TLS, since nobody can verify the server before he has this.
  const certificate = await fetch(`http://${address}/cacertificate`);
  expect(certificate.headers.get("content-disposition")).toContain("TLS_CACertificate.public.cer.crt");
  const ca = await certificate.text();
  const answer = new Promise<string>((resolve, reject) => {
    // `ca` takes the place of the usual authorities, so an answer proves that this very
    // certificate vouches for the server. `fetch` has no such option.
    const lookup = request(`https://${address}/ruz/json/${companyId}/`, { method: "POST", ca }, (response) =>
      response.on("data", (text) => resolve(String(text))),
    );
    lookup.on("error", reject).end();
  });
  expect(JSON.parse(await answer)).toMatchObject({ Items: [{ Host: "localhost", HttpPort: server.port }] });
});

test("what the server says by itself reaches an open line", async () => {
  const { socket } = await openLine();
  server.backEnd?.sendChatMessage(1, "Bridge closed");
  // Early enough, though the message is already on its way: no frame is handed over before the
  // running code gives way.
  const text = await new Promise((resolve) => socket.once("message", (frame) => resolve(String(frame))));
  expect(text).toContain("Bridge closed");
});

test("a picture whose upload breaks off goes on from what has arrived", async () => {
  await openLine();
  // Announces 100,000 bytes, of which only 40,000 will arrive.
  const url = `http://${address}/qv/photo/line/${companyId}/?fn=ZQT1-2.jpg&ut=1&fs=100000`;
  const line = new AbortController();
  async function* content() {
    yield new Uint8Array(40_000);
    // Gives the first part time to reach the server before the line breaks.
    await new Promise((resolve) => setTimeout(resolve, 100));
    line.abort();
    yield new Uint8Array(1);
  }
  // Node's `fetch` demands `duplex` for a body that is streamed.
  const upload = { method: "PUT", body: content(), duplex: "half", signal: line.signal } as never;
  await expect(fetch(`${url}&rs=0`, upload)).rejects.toThrow("aborted");
  // The server may notice the break later than the client does, so it is asked again until the
  // answer is right.
  await eventually(async () => {
    const answer = await fetch(url, { method: "POST" });
    expect(await answer.json()).toMatchObject({ Success: true, Resume: 40_000 });
  });
});

test("after a crash the server is back at its address with its data, and asks for a new login", async () => {
  const { socket, ask } = await openLine();
  // Once this is answered, the server has the message, and the crash can't overtake it.
  await ask({ type: "ChatMessageSend", Id: 2, MessageId: 5, ChatMessage: "Late" });
  // Listens before the stop, or the closing could be missed.
  const broken = new Promise((resolve) => socket.once("close", resolve));
  await server.stop();
  await broken;
  await expect(fetch(`http://${address}/tlshost`, { method: "POST" })).rejects.toThrow();

  // The same object starts again. `address` still has the port of the first start, so an answer
  // there shows that the port was kept.
  await server.start();
  expect((await fetch(`http://${address}/qv/photo/line/${companyId}/`, { method: "POST" })).status).toBe(400);
  await openLine();
  expect(server.data.ChatMessages).toMatchObject([{ ChatMessage: "Late" }]);
});

test("a second company beside that of a running app has the same port at each start", async () => {
  // Away from the ports that systems give to whoever asks for any.
  const port = 10_000 + (process.pid % 10_000);
  // It holds the port throughout, so that the second has to move on to the next. With process id
  // 23456 that port is 13456, and the second gets 13457.
  const first = await new CompanyServer([port]).start();
  onTestFinished(() => first.stop());
  // Twice, because the second start must find the port free again that the first one gave back.
  for (let start = 0; start < 2; start++) {
    const env: Record<string, string> = {};
    const second = await startForApp(env, [port]);
    await second.stop();
    expect(env.VITE_LOOKUP_SERVER_1).toBe(`localhost:${port + 1}`);
  }
});
