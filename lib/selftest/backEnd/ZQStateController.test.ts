/*
 * Plays the app against a ZQStateController and checks what it answers and what it keeps in its
 * data. Each test starts with a new server and a clock that stands still until the test moves it.
 * `logIn` and `say` talk as a socket would: the session id ties the calls together, an empty
 * request fetches what waits, and a broken connection shows as a rejected text. Later tests call
 * `serveRequest` themselves for HTTP, pictures and the lookup.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cancelTimers } from "../../helpers/timers";
import { loginResponse } from "../../library/quorva/login";
import { StorePodTaskState } from "../../library/tasks/records/EoQVStorePod";
import { EoTaskGoodUpdateState } from "../../library/tasks/records/EoTaskGood";
import { settings } from "../../settings";
import { ZQDataSet } from "./ZQDataSet";
import type { ZQSimulationSettings } from "./ZQSimulationSettings";
import { ZQStateController } from "./ZQStateController";

const { companyId, userName, password } = settings.testDriver;
const company: ZQSimulationSettings = { DefaultEndPoint: ["office", 5263], CompanyId: companyId };
const path = (sessionId: string) => `office:5263/qv/json/${sessionId}/${companyId}/`;

let server: ZQStateController;

beforeEach(() => {
  // The time limits below are counted from this moment, so the times in the tests belong to it.
  vi.useFakeTimers({ now: new Date("2026-03-02T08:20:00Z") });
  server = new ZQStateController(company, new ZQDataSet(company));
});

afterEach(() => {
  cancelTimers("");
  vi.useRealTimers();
});

/** What the server says when a socket sends this; without anything it is asked for news. */
async function say(sessionId: string, frames?: object): Promise<Record<string, unknown>[]> {
  const answer = await server.serveRequest(`ws://${path(sessionId)}`, frames ? JSON.stringify(frames) : "");
  // An empty answer isn't JSON and becomes an empty list. `flat` lets a single message and a list
  // of them look the same to the tests.
  return answer ? [JSON.parse(answer)].flat() : [];
}

/**
 * Takes two steps: the name fetches a challenge, and the response is worked out from the password
 * and that challenge. Returns all that comes with the result, so a chat text that was waiting
 * shows up too.
 */
async function logIn(sessionId = "a", typed = password, name = userName) {
  const [challenge] = await say(sessionId, { type: "Login", Username: name });
  const Response = loginResponse(typed, String(challenge?.Challenge));
  return say(sessionId, { type: "Response", Id: 1, Response });
}

const success = (Id: number) => expect.objectContaining({ type: "Result", Success: "irSuccess", Id });
const failure = (Id: number) => expect.objectContaining({ type: "Result", Success: "irFailure", Id });

test("only the driver's own password opens a session, and a new login closes it", async () => {
  expect(await logIn("a", "sekret")).toEqual([failure(1)]);
  // An unknown name gets the same answer as a wrong password.
  expect(await logIn("a", password, "nobody")).toEqual([failure(1)]);
  expect(await logIn()).toEqual([success(1)]);
  expect(await say("a", { type: "Traces", Id: 2 })).toEqual([success(2)]);
  // The name alone already ends the old login; no response follows here.
  await say("a", { type: "Login", Username: userName });
  await expect(say("a", { type: "Traces", Id: 3 })).rejects.toBe("Socket Error");
});

test("a message that needs a login is refused before one; earlier answers still arrive", async () => {
  const frames = [
    { type: "HardwareCode", Id: 1 },
    { type: "Pos", Id: 2 },
    { type: "HardwareCode", Id: 3 },
  ];
  // The second message breaks the line, so the third is never served. The result of the first
  // stays in the session and comes with the next request.
  await expect(say("a", frames)).rejects.toBe("Socket Error");
  expect(await say("a")).toEqual([success(1)]);
});

test("completed work is in the server's record once, also when it comes twice", async () => {
  await logIn();
  // Task 3 unloads what task 1 loads, so changes to the goods of one must show in the other.
  const [task, unload] = [server.Data.lookupTask(1), server.Data.lookupTask(3)];
  const [kept, removed] = task?.Goods.Items ?? [];
  const { UpdateExistingGood, RemoveExistingGood, AddNewGood } = EoTaskGoodUpdateState;
  const message = {
    type: "StorePod",
    Id: 5,
    TaskId: 1,
    TaskStateId: StorePodTaskState.Completed,
    Completion: { Name: "Noor", DateTimeEnd: "2026-03-02T09:00:00+01:00" },
    ReferenceOur: "",
    ReferenceYour: "R-7",
    PackageTransactions: { Items: [{ PackingId: 3, TransferIn: 4 }] },
    UpdatedGoods: {
      Items: [
        { GoodId: kept?.GoodId, Parts: 7, UpdateState: UpdateExistingGood },
        { GoodId: removed?.GoodId, UpdateState: RemoveExistingGood },
        { GoodId: -1, Barcode: "871", Parts: 2, UpdateState: AddNewGood },
      ],
    },
  };
  // The second round must be confirmed like the first, or the app could not stop sending, yet it
  // may change nothing more.
  for (let i = 0; i < 2; i++) expect(await say("a", message)).toEqual([success(5)]);

  expect(task).toMatchObject({ StatusAccepted: 1, ReferenceOur: "", ReferenceYour: "R-7" });
  expect(task?.Completion).toMatchObject({ Name: "Noor", DateTimeEnd: "2026-03-02T09:00:00+01:00" });
  expect(task?.PackageTransactions.Items).toMatchObject([{ PackingId: 3, TransferIn: 4, TransferOut: 0 }]);
  const ids = (goods = task?.Goods) => goods?.Items.map((good) => good.GoodId);
  // Good 2 is gone, and the good that the device calls -1 has got the server's next id, 69. Were
  // it added again in the second round, a 70 would follow.
  expect(ids()).toEqual([1, 3, 4, 5, 69]);
  expect(ids(unload?.Goods)).toEqual([1, 3, 4, 5, 6, 7, 8]);
  // The new number of parts has reached the unloading task as well.
  expect(unload?.Goods.findByGoodId(1)?.Parts).toBe(7);
});

test("after the last of several changes the driver is told once to fetch his tasks", async () => {
  await logIn();
  const change = { type: "StorePod", TaskId: 1, TaskStateId: StorePodTaskState.Busy };
  for (let i = 0; i < 3; i++) {
    // Each wait is just shorter than the 2 s after which the notice goes out, and each change
    // starts them anew. The changes come at 1.9, 3.8 and 5.7 s; a notice for the first alone would
    // be there by 3.9 s.
    await vi.advanceTimersByTimeAsync(1900);
    expect(await say("a", change)).toEqual([]);
  }
  await vi.advanceTimersByTimeAsync(2000);
  expect(await say("a")).toMatchObject([{ type: "NotifyTasksChanged", Id: 1 }]);

  // Whoever fetches his tasks after a change has the news already, so the notice that was due is
  // dropped.
  await say("a", change);
  const [answer] = await say("a", { type: "RequestTasks", Id: 9 });
  expect(answer).toMatchObject({ type: "ResponseTasks", Id: 9 });
  await vi.advanceTimersByTimeAsync(5000);
  expect(await say("a")).toEqual([]);
});

test("a driver gets his own tasks with their rides, unless they were completed long ago", async () => {
  const settings = { ...company, CompletedTasksSendTimeoutMinutes: 60 };
  // The data set checks the age of tasks by the settings it was built with, so it needs the new
  // ones too; changing the controller's alone would not do.
  server = new ZQStateController(settings, new ZQDataSet(settings));
  await logIn();
  const { Items } = server.Data.Tasks.Tasks;
  for (const task of Items) task.OperatorId = task.RideId === 2 ? 2 : 1;
  const end = (TaskId: number, time: string) =>
    server.Data.lookupTask(TaskId)?.Completion.assign({ DateTimeEnd: `2026-03-02T${time}Z` });
  // At 08:20:00 this is exactly 60 minutes ago, and only what is older is left out. Task 2, one
  // second earlier, is over the limit.
  end(1, "07:20:00");
  end(2, "07:19:59");
  const [answer] = await say("a", { type: "RequestTasks", Id: 9 });
  const { Tasks, Rides } = answer as never as Record<string, { Items: Record<string, number>[] }>;
  expect(Tasks?.Items.map((task) => task.TaskId)).toEqual(
    Items.filter(({ TaskId, RideId }) => TaskId !== 2 && RideId !== 2).map(({ TaskId }) => TaskId),
  );
  expect(Rides?.Items.map((ride) => ride.RideId)).toEqual([1]);
});

test("the office's text reaches the driver until he has confirmed it, and nobody who isn't logged in", async () => {
  await logIn();
  // This session has given a name but no response, so it isn't logged in.
  await say("b", { type: "Login", Username: userName });
  server.sendChatMessage(1, "Bridge closed");
  expect(await say("b")).toEqual([]);
  const text = expect.objectContaining({ type: "ChatMessageSend", ChatMessage: "Bridge closed" });
  const [received] = await say("a");
  expect(received).toEqual(text);
  // Only a success counts as confirmed. After this failure the text comes again at the next login.
  await say("a", { type: "Result", Id: received?.Id, Success: "irFailure" });
  expect(await logIn("c")).toEqual([success(1), text]);
  // The id from session "a" fits here because each session counts its texts from the same number,
  // and this is the first text in both.
  await say("c", { type: "Result", Id: received?.Id, Success: "irSuccess" });
  expect(await logIn("d")).toEqual([success(1)]);

  const [message] = server.Data.ChatMessages;
  // Reading is told by the MessageId of the text, not by the id under which it was sent.
  await say("d", { type: "ChatMessageRead", Id: 4, MessageId: message?.MessageId });
  expect(message).toMatchObject({ IsSent: true, IsRead: true });
});

test("a driver's text is kept once, with the time at which he wrote it", async () => {
  await logIn();
  const MomentSent = "2026-03-01T12:00:05+01:00";
  const text = {
    type: "ChatMessageSend",
    Id: 3,
    MessageId: -77,
    ChatMessage: "Late",
    OperatorId: 1,
    MomentSent,
  };
  expect(await say("a", [text, text])).toEqual([success(3), success(3)]);
  // Only the office's texts can be read by the driver; for his own this changes nothing.
  await say("a", { type: "ChatMessageRead", Id: 4, MessageId: -77 });
  expect(server.Data.ChatMessages).toMatchObject([
    { MessageId: -77, ChatMessage: "Late", Inbound: true, IsRead: false, MomentSent: Date.parse(MomentSent) },
  ]);
});

test("a silent session gets a ping after 45 s and ends after 80 s", async () => {
  await logIn();
  // With the tasks fetched no notice of changes is due, and the ping stands alone below.
  await say("a", { type: "RequestTasks", Id: 2 });
  await vi.advanceTimersByTimeAsync(45_001);
  expect(await say("a")).toEqual(["!"]);
  // The app's sign counts as activity, so the 80 s start again here.
  await say("a", ["!"]);
  await vi.advanceTimersByTimeAsync(80_001);
  await expect(say("a")).rejects.toBe("Socket error");
  // The session is gone by now, so the message is refused as it would be before a login.
  await expect(say("a", { type: "Traces", Id: 1 })).rejects.toBe("Socket Error");
});

test("over HTTP a request is held until it has its answers", async () => {
  await logIn();
  const post = (query: string, frames?: object) =>
    server.serveRequest(`http://${path("a")}${query}`, frames && JSON.stringify(frames)).then(JSON.parse);
  const trace = { type: "Traces", Id: 2 };
  expect(await post("?RFD=1", trace)).toEqual([[["<>"], success(2)], 0]);
  expect(await post("?NUR=1")).toEqual([[], 0]);

  // Not awaited yet: the request ends only when the clock moves on. The result of the trace is
  // held back until the notice joins it, and both come in one answer.
  const held = post("?rx=2", trace);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await held).toEqual([[success(2), expect.objectContaining({ type: "NotifyTasksChanged" })], 0]);
  // With nothing to tell, the request ends with a ping.
  const silent = post("");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await silent).toEqual([[["!"]], 0]);
});

test("a picture goes on where it broke off, and what is sent again counts once", async () => {
  // Without `rs` it only asks how much has arrived; with it, `bytes` are sent from that position
  // on. The whole picture is announced as 1000 bytes.
  const photo = (bytes?: number, rs?: number, session = "a") => {
    const url = `http://office:5263/qv/photo/${session}/${companyId}/?fn=ZQT1-2.jpg&ut=1&fs=1000`;
    const body = bytes === undefined ? undefined : new ArrayBuffer(bytes);
    return server.serveRequest(rs === undefined ? url : `${url}&rs=${rs}`, body).then(JSON.parse);
  };
  await expect(photo()).rejects.toBe("Socket Error");
  await logIn();
  expect(await photo()).toMatchObject({ Success: true, Resume: 0 });
  expect(await photo(400, 0)).toMatchObject({ Resume: 400 });
  // The same 400 bytes from position 0 again: they replace the first ones, and it stays at 400
  // instead of 800.
  expect(await photo(400, 0)).toMatchObject({ Resume: 400 });
  // 400 and 9999 would make 10399, but no more is kept than was announced.
  expect(await photo(9999, 400)).toMatchObject({ Resume: 1000 });
});

test("the lookup knows the company, and TLS is served at the company's own address", async () => {
  const ask = (url: string) => server.serveRequest(url, undefined).then(JSON.parse);
  const lookup = "https://lookup:5265/ruz/json";
  expect(await ask(`${lookup}/${companyId}/?unique=1`)).toMatchObject({
    type: "irRuz",
    Items: [{ Host: "office", HttpPort: 5263, TTL: 120 }],
  });
  expect(await ask(`${lookup}/other/?unique=1`)).toEqual({ type: "irRuz", Unknown: true });
  // Whatever host was asked, the answer names the DefaultEndPoint.
  expect(await ask("http://old:80/tlshost")).toMatchObject({
    x_redirect: { host: "office", port: 5263, url: "http://office:5263/tlshost" },
  });
});

test.each<[string, Partial<ZQSimulationSettings>, string, string | ArrayBuffer, string]>([
  ["another company", {}, "ws://office:5263/qv/json/a/other/", "", "Socket Error"],
  ["an address that nobody serves", {}, "http://office:5263/report", "{}", "Socket Error"],
  ["bytes in place of a message", {}, `http://${path("a")}`, new ArrayBuffer(1), "Socket Error"],
  [
    "a line without TLS",
    { AllowOnlyTLSConnections: true },
    `ws://${path("a")}`,
    "",
    "Connection reset by peer",
  ],
  ["another port", { ListenOnEndPoints: [["office", 1]] }, `ws://${path("a")}`, "", "Socket error"],
])("%s is refused", async (_, more, url, body, reason) => {
  // The settings are read at each request, so a running server can be given others.
  server.Settings = { ...company, ...more };
  await expect(server.serveRequest(url, body)).rejects.toBe(reason);
  const open = { AllowOnlyTLSConnections: true, ListenOnEndPoints: [["OFFICE", 5263]] } as const;
  server.Settings = { ...company, ...open };
  // Scheme and host count in capitals or small letters alike: "WSS" passes as TLS, and "office"
  // matches "OFFICE".
  expect(await server.serveRequest(`WSS://${path("a")}`, "")).toBe("");
});
