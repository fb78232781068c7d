import { type IDelegate, onAny } from "../../base/events";
import { KVOError } from "../../base/KVOError";
import type { Session } from "../../base/Session";
import { SessionMultipleCompanyBasedEntity } from "../../base/SessionMultipleCompanyBasedEntity";
import { isOfCompany } from "../../base/sessionRows";
import { orLater } from "../../base/UnstoredRecords";
import { debugLog, errorToString } from "../../helpers/debugLog";
import { DeleteDirectory, DeleteFile, type FileEntry, isNotFound, writeFile } from "../../helpers/files";
import { change } from "../../helpers/make";
import { canMakeAndSendBinaryPhotos, isIOS, usePictureUploadUsingFileReader } from "../../helpers/platform";
import { within } from "../../helpers/timers";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { LinkPictures } from "../quorva/LinkPictures";
import { pictureFolder, practiceFolder, splitUploadFileName } from "../quorva/pictureAddress";
import type { HasStops } from "../tasks/stops/HasStops";
import type { TasksController } from "../tasks/TasksController";
import { EoPicture } from "./EoPicture";
import { EoPicturesState } from "./EoPicturesState";
import * as events from "./EventTypes";
import type { IEoPicture, IPictureMeta, PictureStop } from "./HasPictures";
import { isLeft, noteLostStops } from "./leftPictures";
import {
  fetchFromCamera,
  listPictureFiles,
  momentOfPicture,
  pictureName,
  requireContent,
} from "./pictureFiles";
import { companyKeyOf } from "./pictureOwner";
import { picturesOfStop } from "./picturesOfStop";
import { UploadType } from "./UploadType";

type PicturesSession = Session & {
  readonly CompanyId: string;
  readonly OnStarted: IDelegate;
  readonly OnStopRequested: IDelegate;
  readonly Quorva: Pick<HasQuorva["Quorva"], "sendPictures">;
  readonly Tasks: Pick<TasksController, "byTaskId" | "Items" | "storeTogether">;
  readonly ConsolidatedTasks: Pick<
    HasStops["ConsolidatedTasks"],
    "byTaskId" | "Current" | "Items" | "OnTaskCompleted" | "OnTasksChanged"
  >;
};

const checkMs = 15_000;
/** Long enough for a large picture on a slow phone. */
const patienceMs = 60_000;
const tutorialUploadMs = 1500;

const nameOnServer = ({ FileName }: EoPicture) => splitUploadFileName(FileName).fn;
const taskIdsOf = ({ TaskId = 0, TaskIdsOfConsolidatedTasks }: EoPicture) => [
  TaskId,
  ...TaskIdsOfConsolidatedTasks,
];

/**
 * Keeps the pictures that a company's drivers have taken on this device, each until the server has it. The link asks
 * here what may go out, and tells how far it has come.
 */
export class PicturesController extends SessionMultipleCompanyBasedEntity<EoPicture> implements LinkPictures {
  declare readonly Session: PicturesSession;

  readonly OnStartingPictureSendProcess = new events.OnStartingPictureSendProcessEvent(this, this);
  readonly OnGotPictureContent = new events.OnGotPictureContentEvent(this, this);
  readonly OnGotPictureResumeInfo = new events.OnGotPictureResumeInfoEvent(this, this);
  readonly OnPictureSendStart = new events.OnPictureSendStartEvent(this, this);
  readonly OnPictureSendProgress = new events.OnPictureSendProgressEvent(this, this);
  readonly OnPictureSent = new events.OnPictureSentEvent(this, this);
  readonly OnAllPicturesSent = new events.OnAllPicturesSentEvent(this, this);
  readonly OnPictureSendError = new events.OnPictureSendErrorEvent(this, this);
  readonly OnPictureAdded = new events.OnPictureAddedEvent(this, this);
  readonly OnPictureDeleted = new events.OnPictureDeletedEvent(this, this);
  readonly OnPictureList = new events.OnPictureListEvent(this, this);

  /** In the name of the last picture; it may be ahead of the clock. */
  #lastSecond = 0;
  /** The names of those that are being stored. They may have a row and no file, or a file and no row. */
  readonly #arriving = new Set<string>();

  constructor(session: PicturesSession) {
    super(EoPicturesState, session, EoPicture);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { OnStarted, OnStopRequested, ConsolidatedTasks } = this.Session;
    OnStarted.subscribeToEvent(this, this.#sendRegularly);
    OnStopRequested.subscribeToEvent(this, () => this.startSendingPictures());
    ConsolidatedTasks.OnTaskCompleted.subscribeToEvent(this, (stop) =>
      this.#release(this.getTaskPictures(stop), stop),
    );
    ConsolidatedTasks.OnTasksChanged.subscribeToEvent(this, () => this.#releaseForgotten());
    this.OnPictureSendStart.subscribeToEvent(this, ({ name }) => this.#markUploading(name));
    this.OnPictureSent.subscribeToEvent(this, (name) => this.#removeSent(name));
    onAny([this.OnPictureSendError, this.OnAllPicturesSent], this, () => this.#recount());
    // The app may have ended in the middle of a practice.
    void DeleteDirectory(practiceFolder).catch(() => {});
  }

  /** Also for crash reports, if the company wants that: whoever misses a picture has to find out where it stayed. */
  override log(title: string, data?: unknown) {
    super.log(title, data);
    debugLog("PICTURE", title);
  }

  override get UnsentSince(): number | undefined {
    const unsent = this.Items.filter(({ State }) => State !== "Send" && State !== "Deleted");
    return unsent.map(({ FileName }) => momentOfPicture(FileName)).sort((one, other) => one - other)[0];
  }

  override async loadSessionData(): Promise<void> {
    if (!canMakeAndSendBinaryPhotos() || this.Session.InTutorialMode) return;
    await super.loadSessionData();
    await this.#checkFiles().catch((error) => this.debugLogException("DataStorage", error, "#checkFiles"));
    this.#releaseForgotten();
    this.#recount();
    this.startSendingPictures();
  }

  override async clearSession(): Promise<void> {
    // Those taken for practice have no rows by which they could be found again.
    if (this.Session.InTutorialMode) for (const picture of [...this.Items]) await this.#remove(picture);
    await super.clearSession();
  }

  // What others ask of the list

  /** The pictures that go out with the stop, wherever the office has put its tasks since they were taken. */
  getTaskPictures(stop: PictureStop): EoPicture[] {
    return picturesOfStop(this.Items, stop, this.Session.ConsolidatedTasks);
  }

  /** Whether the stop of the task has a picture of this visit, on the device or at the company. */
  HasPicturesForTaskId(taskId: number): boolean {
    const stop = this.Session.ConsolidatedTasks.byTaskId(taskId);
    if (!stop) return false;
    // One that is on its way by now may be of an earlier visit.
    const isWaiting = this.getTaskPictures(stop).some(({ State }) => State === "Waiting");
    return isWaiting || stop.Tasks.some((task) => task.HasPicture);
  }

  getPictureByFileEntry({ name }: { readonly name: string }): EoPicture | undefined {
    return this.Items.find(({ FileName }) => FileName === name);
  }

  /**
   * The driver took it for this question before its dialog ended with the app, or before he gave up what it is about.
   * Those among the `answers` of this time are taken.
   */
  getLeftAnswer(meta: IPictureMeta, answers: readonly unknown[] = []): EoPicture | undefined {
    if (!meta.questionnaireKey) return undefined;
    const wanted = EoPicture.new(UploadType.QUESTIONNAIRE, this.Session.ConsolidatedTasks.Current, meta);
    const names = ["QuestionnaireKey", "RideId", "TaskId"] as const;
    return this.Items.findLast(
      (picture) =>
        picture.State === "Waiting" &&
        names.every((name) => picture[name] === wanted[name]) &&
        !answers.includes(nameOnServer(picture)),
    );
  }

  isToBeSend(file: { readonly name: string }): boolean {
    return this.Session.Started && this.getPictureByFileEntry(file)?.isToBeSend === true;
  }

  // New pictures

  /**
   * Takes in the file of a camera or scanner. Rejects unless the picture is stored. It belongs to the company whose
   * driver took it, also when he has logged off or the app has started anew since.
   */
  async processNewPictureFile(
    stop: PictureStop | null | undefined,
    uploadType: UploadType,
    fileAddress: string,
    meta?: IPictureMeta,
    companyId = this.Session.CompanyId,
  ): Promise<EoPicture> {
    const picture = EoPicture.new(uploadType, stop, meta);
    return this.#take(picture, companyId, async () => {
      // Whatever ends the app from here on, the next load finds the picture and fetches its file.
      picture.Source = fileAddress;
      await this.storeItems([picture]);
      await fetchFromCamera(fileAddress, picture.FullPath);
      this.log("Photo or document scan successful");
      picture.Source = null;
      void orLater(this.storeItems([picture]));
    });
  }

  /**
   * Takes in a JPEG file. Rejects unless the picture is stored. Whoever takes in several names the stop: the driver may
   * look at another one before the last is stored.
   */
  async addPicture(
    uploadType: UploadType,
    content: Blob,
    meta?: IPictureMeta,
    stop: PictureStop | null = this.Session.ConsolidatedTasks.Current,
  ): Promise<EoPicture> {
    const { Started, CompanyId } = this.Session;
    debugLog("PICTURE", `addPicture ${Started} ${content.size} ${uploadType} ${JSON.stringify(meta)}`);
    if (!Started) throw new KVOError("No active session");
    const isAnswer = uploadType === UploadType.QUESTIONNAIRE && meta?.questionnaireKey;
    if (!stop && !isAnswer) throw new KVOError("No current task or questionnaireKey");
    if (!usePictureUploadUsingFileReader()) {
      const advice = "use PlatformHelper.usePictureUploadUsingFileReader()";
      throw new KVOError(`Not supported on this platform, ${advice}`);
    }
    requireContent(content);
    const picture = EoPicture.new(uploadType, stop, meta);
    return this.#take(picture, CompanyId, async () => {
      await writeFile(picture.FullPath, content);
      await this.storeItems([picture]);
    });
  }

  async #take(picture: EoPicture, companyId: string, store: () => Promise<void>): Promise<EoPicture> {
    const { SessionDataLoaded, CompanyId, User } = this.Session;
    if (SessionDataLoaded && companyId === CompanyId) picture.TakenBy = User.Item.Id;
    picture.CompanyId = await companyKeyOf(companyId, this.Session);
    this.#name(picture, companyId);
    this.log(`Taken: ${picture.FullPath}`);
    this.#arriving.add(picture.FileName);
    try {
      await within(patienceMs, "Storing the picture", store());
    } catch (error) {
      this.debugLogException("DataStorage", error, `storing ${picture.FullPath}`);
      await this.#remove(picture);
      throw error;
    } finally {
      this.#arriving.delete(picture.FileName);
    }
    this.log(`Stored ${picture.FullPath}`);
    // The key alone may also be that of the practice company.
    if (companyId !== this.Session.CompanyId || !isOfCompany(picture, this.Session)) return picture;
    this.replaceCollection([...this.#without(picture), picture]);
    this.OnPictureAdded.triggerEvent(picture);
    this.#releaseForgotten();
    return picture;
  }

  /**
   * A new name each time, also after a restart: the server would take it for the picture that has the name already. One
   * without a stop is named after any of his orders, or it would have the name of a colleague's of the same second. When
   * his ride ends, the office may no longer list any.
   */
  #name(picture: EoPicture, companyId: string) {
    const others = new Set(this.Items.map(nameOnServer));
    const anyOrder = this.Session.Tasks.Items.find((task) => task.TaskId > 0)?.TaskId;
    const TaskId = picture.TaskId ?? anyOrder ?? picture.RideId;
    do {
      this.#lastSecond = Math.max(Math.round(Date.now() / 1000), this.#lastSecond + 1);
      picture.FileName = pictureName({ TaskId, UploadType: picture.UploadType }, this.#lastSecond);
    } while (others.has(nameOnServer(picture)));
    const { InTutorialMode, CompanyId } = this.Session;
    const isForPractice = InTutorialMode && companyId === CompanyId;
    picture.FullPath = `${isForPractice ? practiceFolder : pictureFolder(companyId)}/${picture.FileName}`;
  }

  // Their way to the server

  /** These answers count. A picture is one by the name under which it reaches the server. */
  sendAnswers(answers: readonly unknown[]) {
    const pictures = this.Items.filter(
      (picture) => picture.State === "Waiting" && answers.includes(nameOnServer(picture)),
    );
    if (pictures.length) this.#makeReady(pictures);
  }

  /** The stop is done. Tasks may have joined or left it since the pictures were taken. */
  #release(pictures: readonly EoPicture[], { Tasks }: PictureStop) {
    const waiting = pictures.filter(({ State }) => State === "Waiting" || State === "SendReady");
    for (const picture of waiting) picture.TaskIdsOfConsolidatedTasks = Tasks.map(({ TaskId }) => TaskId);
    if (waiting.length) this.#makeReady(waiting);
  }

  /**
   * The stop was done before its picture was stored, or the app ended right then. An answer to a question waits on: only
   * the driver can say whether it counts.
   */
  #releaseForgotten() {
    const { ConsolidatedTasks } = this.Session;
    const waiting = this.Items.filter((one) => one.State === "Waiting" && !one.QuestionnaireKey);
    const done = waiting.length ? ConsolidatedTasks.Items.filter((stop) => stop.IsCompleted) : [];
    for (const stop of done) this.#release(picturesOfStop(waiting, stop, ConsolidatedTasks), stop);
  }

  #releaseLeft() {
    const { ConsolidatedTasks, SessionDataLoaded, User } = this.Session;
    if (!SessionDataLoaded) return;
    const waiting = this.Items.filter(({ State }) => State === "Waiting");
    const changed = noteLostStops(waiting, ConsolidatedTasks);
    if (changed.length) void orLater(this.storeItems(changed));
    const left = waiting.filter((picture) => isLeft(picture, User.Item.Id));
    if (left.length) this.#makeReady(left);
  }

  #makeReady(pictures: readonly EoPicture[]) {
    const leaving = pictures.filter(({ State }) => State === "Waiting");
    for (const picture of leaving) picture.IsSpare = this.#isVisitShown(picture);
    this.#noteAtTasks(pictures, true);
    for (const picture of pictures) picture.State = "SendReady";
    void orLater(this.storeItems(pictures));
    this.#recount();
    this.startSendingPictures();
  }

  readonly #sendRegularly = () => {
    this.rescheduleTimerInSession("SendCheckTimer", checkMs, this.#sendRegularly);
    this.inBackground(this.completeList());
    this.#releaseLeft();
    this.startSendingPictures();
  };

  /** Does nothing unless something may go out. */
  startSendingPictures() {
    const { InTutorialMode, SessionDataLoaded, Quorva } = this.Session;
    const isDue = this.Items.some(({ isToBeSend }) => isToBeSend);
    if (!isDue || !SessionDataLoaded || !Quorva.IsAuthenticated) return;
    if (InTutorialMode) this.#sendToNobody();
    // The link reports its failures itself, and tries again.
    else this.inBackground(Quorva.sendPictures(), "sending pictures");
  }

  /** Whoever practises sees his pictures leave the device as they would. */
  #sendToNobody() {
    this.rescheduleTimerInSession("TutorialUpload", tutorialUploadMs, () => {
      const due = this.Items.filter(({ isToBeSend }) => isToBeSend);
      for (const { FileName } of due) this.#removeSent(FileName);
    });
  }

  #markUploading(name: string) {
    const picture = this.getPictureByFileEntry({ name });
    this.log(`Sending ${picture?.FullPath}`);
    if (picture?.State !== "SendReady") return;
    picture.State = "Uploading";
    void orLater(this.storeItems([picture]));
    this.#recount();
  }

  #removeSent(name: string) {
    const picture = this.getPictureByFileEntry({ name });
    if (!picture) return;
    this.log(`The server has ${picture.FullPath}`);
    picture.State = "Send";
    const spare = this.#onTheirWay(picture);
    for (const other of spare) other.IsSpare = true;
    void orLater(this.storeItems(spare));
    void this.#remove(picture);
    this.#recount();
  }

  /** The others of its stop. */
  #onTheirWay(picture: EoPicture): EoPicture[] {
    return this.#without(picture).filter(({ TaskId, isToBeSend }) => isToBeSend && TaskId === picture.TaskId);
  }

  /** Once the office wants him there again, they no longer count. */
  #noteAtTasks(pictures: readonly EoPicture[], HasPicture: boolean) {
    const { Tasks } = this.Session;
    const tasks = [...new Set(pictures.flatMap(taskIdsOf))].flatMap((id) => Tasks.byTaskId(id, true) ?? []);
    for (const task of tasks) task.HasPicture = HasPicture;
    void orLater(Tasks.storeTogether(tasks));
  }

  /** Whether the company has another picture of that visit by now. */
  #isVisitShown(picture: EoPicture): boolean {
    const others = this.#onTheirWay(picture);
    const task = this.Session.Tasks.byTaskId(picture.TaskId ?? 0, true);
    return others.length ? others.some(({ IsSpare }) => IsSpare) : task?.HasPicture === true;
  }

  #recount() {
    const due = this.Items.filter(({ isToBeSend }) => isToBeSend);
    const count = (state: EoPicture["State"]) => due.filter(({ State }) => State === state).length;
    const counters = { CountSendReady: count("SendReady"), CountUnacknowledged: count("Uploading") };
    change(this.Session.DirtyObjectInfo.Pictures, counters);
    this.Session.scheduleDirtyObjectsInfoEvent();
    this.OnPictureList.triggerEvent(this.Items);
  }

  // Their end

  /** One that the server has by now, or that is deleted already, is no failure. */
  async deletePicture({ FileName }: IEoPicture): Promise<void> {
    debugLog("PICTURE", `deletePicture ${FileName}`);
    if (!this.Session.Started) throw new KVOError("No active session");
    const picture = this.getPictureByFileEntry({ name: FileName });
    if (!picture) return;
    await this.#remove(picture);
    // The office has got none of this visit: a correction needs another one.
    const isLast = picture.isToBeSend && !picture.IsSpare && !this.#onTheirWay(picture).length;
    if (isLast) this.#noteAtTasks([picture], false);
    picture.State = "Deleted";
    this.log(`Successfully removed picture: ${picture.FullPath}`);
    this.OnPictureDeleted.triggerEvent(picture);
  }

  async deleteCompanyPictureDir(companyId: string): Promise<void> {
    await DeleteDirectory(pictureFolder(companyId)).catch(() => {});
  }

  /** The file goes first: a row without one is dropped at the next load, but nobody would miss a file without a row. */
  async #remove(picture: EoPicture) {
    try {
      await DeleteFile(picture.FullPath);
    } catch (error) {
      if (!isNotFound(error)) this.log(`${picture.FullPath} stays: ${errorToString(error)}`);
    }
    this.replaceCollection(this.#without(picture));
    this.#recount();
    await orLater(this.deleteItems([picture]));
  }

  #without({ FileName }: EoPicture): EoPicture[] {
    return this.Items.filter((other) => other.FileName !== FileName);
  }

  /** A picture without a file can't be sent and would hold up every logoff. */
  async #checkFiles() {
    const pictures = this.Items.filter(({ FileName }) => !this.#arriving.has(FileName));
    // The driver waits for his stops meanwhile. Only iOS leaves files behind of which nobody knows.
    if (!pictures.length && !isIOS()) return;
    for (const picture of pictures) await this.#finishTaking(picture);
    const files = await listPictureFiles(pictureFolder(this.Session.CompanyId));
    const names = new Set(files.map(({ name }) => name));
    const isLost = ({ FileName, Source }: EoPicture) => Source === null && !names.has(FileName);
    for (const picture of pictures.filter(isLost)) {
      this.log(`${picture.FullPath} has no file any more`);
      await this.#remove(picture);
    }
    // Without the company's record its pictures can't be found.
    if (!isIOS() || !this.Session.CompanySettings.Item.IsPersisted) return;
    const isKnown = ({ name }: FileEntry) => this.#arriving.has(name) || this.getPictureByFileEntry({ name });
    await Promise.all(files.filter((file) => !isKnown(file)).map((file) => file.remove()));
  }

  /** The app ended while the picture was on its way from the camera. */
  async #finishTaking(picture: EoPicture) {
    if (picture.Source === null) return;
    try {
      await fetchFromCamera(picture.Source, picture.FullPath);
    } catch (error) {
      this.log(errorToString(error));
      // On a full device it stays with the camera until the next login. Otherwise it has arrived already, or is lost.
      if (!isNotFound(error)) return;
    }
    picture.Source = null;
    await orLater(this.storeItems([picture]));
  }
}
