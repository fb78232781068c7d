/*
 * Takes two pictures through a PicturesController on a simulated iPhone and then loads the session
 * data, to see what is left in its list and in the local file store. Before the load, one picture
 * loses its content and two entries appear that the controller never took. The load has to bring
 * list and store into line without touching another company's entry.
 */
import { expect, onTestFinished, test } from "vitest";
import { Delegate } from "../../base/events";
import { DeleteDirectory } from "../../helpers/files";
import {
  deleteFileBase64,
  getFileBase64,
  listFilesBase64,
  putFileBase64,
} from "../../helpers/files/LocalFileStore";
import { fakeStops } from "../../testing/fakeStops";
import { fakeTasksSession } from "../../testing/fakeTasksSession";
import { simulatedFiles } from "../../testing/simulatedFiles";
import { answers, iPhone, SimulatedPhone } from "../../testing/simulatedPhone";
import { PicturesController } from "./PicturesController";
import { UploadType } from "./UploadType";

test("on an iPhone pictures are kept in the file store, and what belongs to none of them goes", async () => {
  const files = simulatedFiles();
  const phone = new SimulatedPhone({ device: iPhone(), files, camera: { takePicture: answers("") } });
  onTestFinished(() => phone.remove());
  // The browser has what other tests have left.
  await DeleteDirectory("/Karvo_Mobile/photos");
  const session = fakeTasksSession();
  const stops = fakeStops(session);
  const OnStarted = new Delegate("Session");
  const pictures = new PicturesController(Object.assign(session, { ...stops, OnStarted, CompanyId: "ab" }));
  const photo = await (await files.openRoot(0)).openFile("a.jpg", { create: true });
  await photo.write(new Blob(["a photo"], { type: "image/jpeg" }));
  const stop = { TaskId: 1, Tasks: [{ TaskId: 1 }] };
  const take = () => pictures.processNewPictureFile(stop, UploadType.MISC, "file:///a.jpg");
  // On iOS fetchFromCamera reads a.jpg and leaves it where it is, so the same file can be taken
  // twice.
  const [kept, lost] = [await take(), await take()];
  expect(await getFileBase64(kept.FullPath)).toBe(`data:image/jpeg;base64,${btoa("a photo")}`);

  // The controller still lists this picture, but nothing is stored under its path any more.
  await deleteFileBase64(lost.FullPath);
  // The folder "abc" begins like the session's "ab": a search for "photos/ab" without the closing
  // slash would find this one too, and the clean-up would delete it.
  const ofOtherCompany = "/Karvo_Mobile/photos/abc/ZQT1-20270101080000-1.jpg";
  for (const path of [ofOtherCompany, "/Karvo_Mobile/photos/ab/ZQT1-20270101080000-1.jpg"]) {
    await putFileBase64(path, "");
  }
  await pictures.loadSessionData();
  expect(pictures.Items).toEqual([kept]);
  expect(await listFilesBase64("/Karvo_Mobile/photos/")).toEqual([kept.FullPath, ofOtherCompany]);
});
