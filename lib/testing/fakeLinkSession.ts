/*
 * Extends the in-memory session with the device data, picture events and long-running task calls
 * that a server link uses. The pictures exist only as names: a test adds a name to `toSend`, and
 * any file entry asked for is answered with a made-up record.
 */
import { Delegate } from "../base/events";
import type { LinkPictures } from "../library/quorva/LinkPictures";
import type { LinkSession } from "../library/quorva/LinkSession";
import { EoGlobalSettings } from "../library/session/globalSettings/EoGlobalSettings";
import { FakeSession } from "./fakeSession";

/** Pictures whose events the test can follow; none is to be sent until it says so. */
class FakePictures implements LinkPictures {
  readonly toSend = new Set<string>();
  readonly OnStartingPictureSendProcess: LinkPictures["OnStartingPictureSendProcess"] = new Delegate(this);
  readonly OnGotPictureContent: LinkPictures["OnGotPictureContent"] = new Delegate(this);
  readonly OnPictureSendStart: LinkPictures["OnPictureSendStart"] = new Delegate(this);
  readonly OnPictureSendProgress: LinkPictures["OnPictureSendProgress"] = new Delegate(this);
  readonly OnPictureSent: LinkPictures["OnPictureSent"] = new Delegate(this);
  readonly OnPictureSendError: LinkPictures["OnPictureSendError"] = new Delegate(this);
  readonly OnAllPicturesSent = new Delegate(this);

  /**
   * Compares the bare file name exactly, so the folder makes no difference.
   */
  isToBeSend({ name }: { name: string }) {
    return this.toSend.has(name);
  }

  getPictureByFileEntry({ name, fullPath }: { name: string; fullPath: string }) {
    // A function and not a text, and it gives the same list whichever picture was asked for.
    const TaskIdsOfConsolidatedTasksAsCsv = () => "12,-13";
    return {
      FileName: name,
      FullPath: fullPath,
      RideId: 5,
      QuestionnaireKey: null,
      TaskIdsOfConsolidatedTasksAsCsv,
    };
  }

  async deletePicture() {}
}

/** The session that a server link and a company lookup need, in memory. */
export class FakeLinkSession extends FakeSession implements LinkSession {
  CompanyId = "1001";
  UserName = "driver";
  LongRunningTasksAllowed = true;
  readonly requestBlacklist: string[] = [];
  /**
   * Narrows the type only. Where class fields are defined on the instance, a redeclaration without
   * `declare` would overwrite the value set by `FakeSession` with undefined.
   */
  declare FeatureFlags: LinkSession["FeatureFlags"];
  readonly GlobalSettings = {
    HardwareCode: "123456789012347",
    PushRegistrationToken: "token",
    Item: new EoGlobalSettings(),
    async persistSessionData() {},
    setPushRegistrationToken() {},
  };
  readonly Pictures = new FakePictures();
  readonly OnLongProcessEnd = new Delegate(this);

  startLongRunningTask() {}

  /**
   * Each call raises the event, even without a start before it, because starts are not counted.
   */
  stopLongRunningTask() {
    this.OnLongProcessEnd.triggerEvent();
  }
}
