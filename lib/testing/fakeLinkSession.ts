import { Delegate } from "../base/events";
import type { LinkPictures, LinkSession } from "../library/quorva/LinkSession";
import { FakeSession } from "./fakeSession";

/** Pictures whose events the test can follow; none is to be sent until it says so. */
export class FakePictures implements LinkPictures {
  readonly toSend = new Set<string>();
  readonly OnStartingPictureSendProcess: LinkPictures["OnStartingPictureSendProcess"] = new Delegate(this);
  readonly OnGotPictureContent: LinkPictures["OnGotPictureContent"] = new Delegate(this);
  readonly OnPictureSendStart: LinkPictures["OnPictureSendStart"] = new Delegate(this);
  readonly OnPictureSendProgress: LinkPictures["OnPictureSendProgress"] = new Delegate(this);
  readonly OnPictureSent: LinkPictures["OnPictureSent"] = new Delegate(this);
  readonly OnPictureSendError: LinkPictures["OnPictureSendError"] = new Delegate(this);
  readonly OnAllPicturesSent = new Delegate(this);

  isToBeSend({ name }: { name: string }) {
    return this.toSend.has(name);
  }

  getPictureByFileEntry() {
    return { RideId: 5, QuestionnaireKey: null, TaskIdsOfConsolidatedTasksAsCsv: () => "12,-13" };
  }

  async deletePicture() {}
}

/** The session that a server link and a company lookup need, in memory. */
export class FakeLinkSession extends FakeSession implements LinkSession {
  CompanyId = "1001";
  UserName = "driver";
  LongRunningTasksAllowed = true;
  readonly requestBlacklist: string[] = [];
  declare FeatureFlags: LinkSession["FeatureFlags"];
  declare readonly CompanySettings: FakeSession["CompanySettings"] & LinkSession["CompanySettings"];
  readonly GlobalSettings = {
    HardwareCode: "123456789012347",
    PushRegistrationToken: "token",
    Item: { InstallDate: "2026-01-02T03:04:05+01:00" },
  };
  readonly Pictures = new FakePictures();
  readonly OnLongProcessEnd = new Delegate(this);

  startLongRunningTask() {}

  stopLongRunningTask() {
    this.OnLongProcessEnd.triggerEvent();
  }
}
