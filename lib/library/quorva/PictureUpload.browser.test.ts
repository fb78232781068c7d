import { expect, inject, test } from "vitest";
import { globalObject } from "../../helpers/context";
import { DeleteDirectory, WriteFileContent } from "../../helpers/files";
import { FakeLinkSession } from "../../testing/fakeLinkSession";
import { startFastClock } from "../../testing/fastClock";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { QuorvaController } from "./QuorvaController";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";

const folder = "/Karvo_Mobile/photos/1001/";
const names = ["ZQT12-20260102030405-3.jpg", "ZQT-13-20260102030406-1.jpg"];

test("pictures whose upload breaks off go on from there, and arrive whole", async () => {
  const bytes = crypto.getRandomValues(new Uint8Array(60_000));
  const base64 = btoa(String.fromCharCode(...bytes));
  for (const name of names) await WriteFileContent(folder + name, base64);

  const session = new FakeLinkSession();
  const { Pictures } = session;
  for (const name of names) Pictures.toSend.add(name);
  const uploads: [string, number][] = [];
  Pictures.OnPictureSendStart.subscribeToEvent(null, (_file, name, _size, offset) => {
    uploads.push([name, offset]);
  });
  Pictures.OnPictureSent.subscribeToEvent(null, (name) => {
    Pictures.toSend.delete(name);
  });

  const stopClock = startFastClock();
  const link = new QuorvaController(session);
  const transport = (globalObject.QuorvaTransportHandler as () => QuorvaTransportHandler)();
  transport.state.route = { ...transport.state.route, usingTls: false };
  const port = inject("pictureServer");
  link.login("1001", EoQuorvaHost.new("1001", "127.0.0.1", 30, port, 0), "driver", "secret");
  await link.OnAuthenticated.next();
  const failed = Pictures.OnPictureSendError.next();
  void link.sendPictures();
  await failed;
  await Pictures.OnAllPicturesSent.next();

  expect(uploads).toContainEqual([names[0], 40_000]);
  expect(Pictures.toSend.size).toBe(0);
  for (const name of ["ZQT12-20260102030405.jpg", "ZQT13-20260102030406.jpg"]) {
    const response = await fetch(`http://127.0.0.1:${port}/qv/photo/?fn=${name}`);
    expect(new Uint8Array(await response.arrayBuffer())).toEqual(bytes);
  }
  link.logoff();
  stopClock();
  await DeleteDirectory(folder);
});
