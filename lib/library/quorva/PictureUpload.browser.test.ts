/*
 * Runs the real link against a local picture server, with two picture files written to storage
 * before each test. The set-up logs in and waits for the authentication, since sendPictures does
 * nothing before it. One test cuts the connection during an upload, the other lets an upload break
 * off and compares what arrived byte by byte. The fast clock shortens the pauses between passes.
 */
import { afterEach, beforeEach, expect, inject, test } from "vitest";
import { EndedError } from "../../base/KVOError";
import { globalObject } from "../../helpers/context";
import { DeleteDirectory, WriteFileContent } from "../../helpers/files";
import { FakeLinkSession } from "../../testing/fakeLinkSession";
import { startFastClock } from "../../testing/fastClock";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { QuorvaController } from "./QuorvaController";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";

const folder = "/Karvo_Mobile/photos/1001/";
/**
 * getRandomValues fills at most 65,536 bytes in one call, so a larger picture would need several.
 */
const bytes = crypto.getRandomValues(new Uint8Array(60_000));

/** The server keeps what one test sends: each has its own pictures, of this task and the next. */
let taskId = 10;
let names: string[];
let link: QuorvaController;
let { Pictures } = new FakeLinkSession();
let stopClock: () => void;

/** A driver with two pictures to send is logged in. */
beforeEach(async () => {
  // Steps by two because the second name uses taskId + 1: the first test has 12 and 13, the second
  // 14 and 15.
  taskId += 2;
  names = [`ZQT${taskId}-20260102030405-3.jpg`, `ZQT-${taskId + 1}-20260102030406-1.jpg`];
  const base64 = btoa(String.fromCharCode(...bytes));
  for (const name of names) await WriteFileContent(folder + name, base64);
  const session = new FakeLinkSession();
  ({ Pictures } = session);
  for (const name of names) Pictures.toSend.add(name);
  // Without this the set would keep both names, and the second test expects it to be empty.
  Pictures.OnPictureSent.subscribeToEvent(null, (name) => {
    Pictures.toSend.delete(name);
  });

  stopClock = startFastClock();
  link = new QuorvaController(session);
  const { state } = (globalObject.QuorvaTransportHandler as () => QuorvaTransportHandler)();
  // The picture server is reached over plain http, and usingTls decides whether an address begins
  // with http or https.
  state.route = { ...state.route, usingTls: false };
  const host = EoQuorvaHost.new({
    CompanyId: "1001",
    Host: "127.0.0.1",
    TTL: 30,
    HttpPort: inject("pictureServer"),
  });
  link.login("1001", host, "driver", "secret");
  await link.OnAuthenticated.next();
});

afterEach(async () => {
  link.logoff();
  stopClock();
  await DeleteDirectory(folder);
});

test("whoever waits for an upload learns that the connection is gone", async () => {
  const sending = link.sendPictures();
  // The logoff has to come while bytes are under way, so the test waits for the start of the
  // sending first.
  await Pictures.OnPictureSendStart.next();
  link.logoff();
  await expect(sending).rejects.toBeInstanceOf(EndedError);
  expect(link.PicturesSendingInProgress).toBe(false);
});

test("pictures whose upload breaks off go on from there, and arrive whole", async () => {
  const uploads: [string, number][] = [];
  Pictures.OnPictureSendStart.subscribeToEvent(null, (_file, name, _size, offset) => {
    uploads.push([name, offset]);
  });
  // Taken before the sending begins, so that an early failure is not missed.
  const failed = Pictures.OnPictureSendError.next();
  void link.sendPictures();
  await failed;
  await Pictures.OnAllPicturesSent.next();

  // Of the 60,000 bytes the second attempt sends just the last 20,000.
  expect(uploads).toContainEqual([names[0], 40_000]);
  expect(Pictures.toSend.size).toBe(0);
  for (const name of [`ZQT${taskId}-20260102030405.jpg`, `ZQT${taskId + 1}-20260102030406.jpg`]) {
    const response = await fetch(`http://127.0.0.1:${inject("pictureServer")}/qv/photo/?fn=${name}`);
    expect(new Uint8Array(await response.arrayBuffer())).toEqual(bytes);
  }
});
