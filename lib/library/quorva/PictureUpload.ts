/*
 * A pass lists the picture folder of the company, skips files that need not go or are paused, and
 * sends the others in turn. For each one it asks the server how many bytes it holds, posts the
 * rest and reports through the session's pictures. The running pass doubles as a lock against a
 * second one. Failures and refusals are remembered by path across passes and decide order, removal
 * and pauses. A failed pass sets the timer for the next; abort ends both pass and timer.
 */
import type { ControllerBase } from "../../base/ControllerBase";
import { EndedError, KVOError } from "../../base/KVOError";
import type { HasLife, HasLongTasks } from "../../base/Session";
import { cancelJsonRequest, PostArrayBuffer, postJsonRequest } from "../../helpers/ajax";
import { debugLog, errorToString } from "../../helpers/debugLog";
import {
  type FileEntry,
  type FolderEntry,
  GetDirectoryContent,
  isNotFound,
  readPicture,
} from "../../helpers/files";
import { canMakeAndSendBinaryPhotos } from "../../helpers/platform";
import { delayMilliseconds } from "../../helpers/timers";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { LinkPictures } from "./LinkPictures";
import type { LinkState } from "./LinkState";
import { pictureFolder, pictureNames, pictureQuery } from "./pictureAddress";
import { EoQVResumeInfo } from "./redirectMessages";
import { type Address, readAddress } from "./route";
import { mockPostArrayBuffer, mockPostJsonRequest, simulatedSocket } from "./simulatedServer";

const resumeRequestId = "PictureResumeInfo";
const timerName = "SendPictures";

const minuteMs = 60_000;
/**
 * 18,000 ms, the pause after the first refusal; each further one doubles it up to an hour.
 */
const firstPauseMs = 0.3 * minuteMs;
const longestPauseMs = 60 * minuteMs;

/** A picture that the server has taken in and not kept. Its disk may be full, and each attempt costs the whole file. */
interface Refusal {
  readonly moment: number;
  readonly pauseMs: number;
}

/** What an upload needs of the link. */
interface UploadingLink
  extends Pick<ControllerBase, "rescheduleTimerInSession" | "cancelTimer" | "debugLogException"> {
  readonly Session: Pick<HasLife, "LogoffPending"> &
    Pick<HasLongTasks, "LongRunningTasksAllowed"> & {
      readonly FeatureFlags: FeatureFlags;
      readonly Pictures: LinkPictures;
    };
  noteServerActivity(): void;
  followRedirect(to: Address): void;
  moveToTls(to: Address): void;
}

/**
 * Uploads the driver's pictures one after another, each from where its last attempt stopped. A pass ends with
 * the connection; the next login begins another.
 */
export class PictureUpload {
  /** The pass that runs; its signal tells every step that the connection has ended. */
  #pass?: AbortController;
  /** How often each file failed in this page's life; those that failed least go first. */
  readonly #failures = new Map<string, number>();
  readonly #refusals = new Map<string, Refusal>();
  /**
   * Path of the picture under way, so that a failure caught outside #sendPicture can still be
   * charged to it.
   */
  #lastStarted = "";

  constructor(
    private readonly state: LinkState,
    private readonly link: UploadingLink,
  ) {}

  get isRunning(): boolean {
    return this.#pass !== undefined;
  }

  get #pictures() {
    return this.link.Session.Pictures;
  }

  /** After a login the messages come first, unless the driver waits for the end of his logoff. */
  startLater() {
    const { LogoffPending, FeatureFlags } = this.link.Session;
    // An interval of 0 counts as not set and gives 150 seconds.
    this.#schedule(LogoffPending ? 5000 : FeatureFlags.sendPictureIntervalMs || 150_000);
  }

  #schedule(delayMs: number) {
    this.link.rescheduleTimerInSession(timerName, delayMs, () => this.sendPictures());
  }

  /**
   * The signal is aborted before the field is cleared. A new login can then start its own pass at
   * once, while the old one still runs up to its next check and stops there. The question for the
   * offset does not listen to the signal and is cancelled by its id.
   */
  abort() {
    this.link.cancelTimer(timerName);
    this.#pass?.abort(new EndedError("The connection"));
    this.#pass = undefined;
    cancelJsonRequest(resumeRequestId);
  }

  /**
   * The checks for login, permission and platform are made here; sendAllPictures itself does not
   * repeat them.
   */
  async sendPictures(): Promise<void> {
    const isAllowed = this.state.IsAuthenticated && this.link.Session.LongRunningTasksAllowed;
    if (isAllowed && canMakeAndSendBinaryPhotos()) await this.sendAllPictures();
  }

  async sendAllPictures(): Promise<void> {
    // A second caller returns at once and does not wait for the pass that runs.
    if (this.#pass) return;
    const pass = new AbortController();
    this.#pass = pass;
    let sentCount = 0;
    let pausedCount = 0;
    try {
      for (const file of await this.#filesToSend()) {
        pass.signal.throwIfAborted();
        // Asked anew at each turn, since the uploads before it take time and the answer may have
        // changed since the folder was listed.
        if (!this.#pictures.isToBeSend(file)) continue;
        if (this.#isPaused(file)) {
          pausedCount++;
          continue;
        }
        await this.#sendPicture(file, pass.signal);
        sentCount++;
      }
      // An abort during the listing or the last file must not reach the lines below: they would
      // report success and clear #pass, which may by then belong to the next connection.
      pass.signal.throwIfAborted();
    } catch (failure) {
      // A lost connection is no fault of the picture.
      pass.signal.throwIfAborted();
      return this.#endFailedPass(failure, sentCount);
    }
    this.#pass = undefined;
    // Paused pictures are still unsent, so they hold the event back. It is triggered once per
    // pass: after a pass that sent two files, another looks again, finds nothing and triggers it a
    // second time.
    if (!pausedCount) this.#pictures.OnAllPicturesSent.triggerEvent();
    // Others may have become ready meanwhile.
    if (sentCount) await this.sendAllPictures();
  }

  #endFailedPass(failure: unknown, sentCount: number) {
    debugLog("PICTURE", () => `sendAllPictures ${errorToString(failure)}`);
    const { LogoffPending, FeatureFlags } = this.link.Session;
    this.#pass = undefined;
    // With this flag the caller gets the failure, and neither a count nor a new timer follows.
    if (FeatureFlags.useLegacyPictureErrorHandling) throw failure;

    this.#countFailure();
    this.#schedule(LogoffPending ? 1000 : 5000);
    // Listeners hear of a failure only if the pass sent nothing. When two pictures went through
    // and the third fails, the next pass simply follows after five seconds, or one second during a
    // logoff.
    if (!sentCount) this.#pictures.OnPictureSendError.triggerEvent(failure);
  }

  /** Each failure counts once, against the picture that was under way. */
  #countFailure() {
    const path = this.#lastStarted;
    // Cleared so that a later failure outside a picture, such as in the listing, is not charged to
    // this path again.
    this.#lastStarted = "";
    if (path) this.#failures.set(path, (this.#failures.get(path) ?? 0) + 1);
  }

  #noteRefusal({ fullPath }: FileEntry) {
    // Half the first pause is the starting value because it is doubled below: 9,000 becomes 18,000
    // ms, then 36,000 and 72,000, until the ninth refusal would give 4,608,000 and is held at
    // 3,600,000.
    const { pauseMs = firstPauseMs / 2 } = this.#refusals.get(fullPath) ?? {};
    this.#refusals.set(fullPath, { moment: Date.now(), pauseMs: Math.min(longestPauseMs, 2 * pauseMs) });
  }

  /** The driver who logs off waits for it. */
  #isPaused({ fullPath }: FileEntry): boolean {
    const refusal = this.#refusals.get(fullPath);
    if (!refusal) return false;
    // During a logoff a pause of 72,000 ms counts as 60,000, while one of 18,000 stays as it is.
    const pauseMs = this.link.Session.LogoffPending ? Math.min(minuteMs, refusal.pauseMs) : refusal.pauseMs;
    // The distance is taken without its sign, since the device clock may be set back. A refusal
    // that then seems to lie hours ahead does not block the picture for those hours.
    return Math.abs(Date.now() - refusal.moment) < pauseMs;
  }

  async #filesToSend(): Promise<FileEntry[]> {
    const files = (await this.#listFolder()).filter((entry): entry is FileEntry => entry.isFile);
    const { FeatureFlags } = this.link.Session;
    if (FeatureFlags.useLegacyPictureErrorHandling) return files;

    const failures = (file: FileEntry) => this.#failures.get(file.fullPath) ?? 0;
    // A limit of 0 is kept by ?? and turns removal off. With a limit of 3 a file goes at its
    // fourth failure, and only if the flag is exactly true.
    const limit = FeatureFlags.dangerouslyRemoveBrokenPicturesCount ?? 1000;
    const isBroken = (file: FileEntry) =>
      FeatureFlags.dangerouslyRemoveBrokenPictures === true && limit > 0 && failures(file) > limit;
    await Promise.all(files.filter(isBroken).map((file) => this.#remove(file)));
    // Broken files are left out even if their removal failed. The sort is stable, so files with
    // equally many failures keep the order of the listing.
    return files.filter((file) => !isBroken(file)).sort((a, b) => failures(a) - failures(b));
  }

  async #listFolder(): Promise<(FileEntry | FolderEntry)[]> {
    const folder = pictureFolder(this.state.CompanyId);
    try {
      return await GetDirectoryContent(folder, pictureNames, true);
    } catch (error) {
      // Until the driver takes his first picture there is no folder.
      if (!isNotFound(error)) this.link.debugLogException("DataStorage", error, `listing ${folder}`);
      return [];
    }
  }

  async #remove(file: FileEntry) {
    const picture = this.#pictures.getPictureByFileEntry(file);
    // A picture that the session knows is deleted through it, otherwise the bare file is removed.
    // A rejection is logged and swallowed, so one stubborn file does not stop the pass.
    await (picture ? this.#pictures.deletePicture(picture) : file.remove()).catch((error) =>
      debugLog("PICTURE", () => `dangerouslyRemoveBrokenPictures ${file.name} ${errorToString(error)}`),
    );
  }

  async #sendPicture(file: FileEntry, signal: AbortSignal) {
    if (!this.link.Session.LongRunningTasksAllowed) {
      // Thrown before #lastStarted takes this path, so the refusal to interrupt the driver is not
      // counted against this file.
      throw new KVOError("stopping sending, due to disabled UI interruptions", true);
    }
    this.#lastStarted = file.fullPath;
    this.#pictures.OnStartingPictureSendProcess.triggerEvent(file, file.name);
    await delayMilliseconds(20);
    const content = await readPicture(file);
    signal.throwIfAborted();
    // An empty file is not transferred, yet it is reported as sent like the others.
    if (content.size) await this.#transfer(file, content, signal);
    signal.throwIfAborted();
    this.#failures.delete(file.fullPath);
    this.#refusals.delete(file.fullPath);
    this.#lastStarted = "";
    this.#pictures.OnPictureSent.triggerEvent(file.name, file);
  }

  async #transfer(file: FileEntry, content: Blob, signal: AbortSignal) {
    const { size } = content;
    this.#pictures.OnGotPictureContent.triggerEvent(file, file.name, size);
    const offset = await this.#askOffset(file, size);
    // The server already holds everything, for instance when the last attempt arrived but its
    // answer was lost. Nothing is posted, and the picture counts as sent.
    if (offset >= size) return;
    signal.throwIfAborted();
    // A part has no type, and without one every server takes it.
    await this.#put(file, size, offset, content.slice(offset), signal);
  }

  /** How many bytes of the picture the server already holds. */
  async #askOffset(file: FileEntry, size: number): Promise<number> {
    const { Success, Resume, x_redirect } = await (simulatedSocket()
      ? mockPostJsonRequest(EoQVResumeInfo)
      : postJsonRequest(resumeRequestId, this.#address(file, size), null, 15_000, EoQVResumeInfo));
    this.link.noteServerActivity();
    // Whatever the server names becomes a usable start: 40000 stays, while a negative, missing or
    // unreadable number becomes 0 and the whole file is sent.
    if (Success || Resume !== null) return Math.max(0, Number(Resume) || 0);

    const target = readAddress(x_redirect);
    if (!target) throw new KVOError("Session expired");
    if (this.state.route.usingTls) this.link.followRedirect(target);
    else this.link.moveToTls(target);
    // Thrown after either move, so that no bytes go to the old address; a later pass asks again at
    // the new one.
    throw new KVOError("TLS Required");
  }

  #put(file: FileEntry, size: number, offset: number, content: Blob, signal: AbortSignal) {
    const { name } = file;
    const pictures = this.#pictures;
    // An upload that is given up while the server takes in its end would be made twice.
    const patienceMs = this.link.Session.FeatureFlags.sendPictureTimeoutMs || 600_000;
    pictures.OnGotPictureContent.triggerEvent(file, name, size);
    pictures.OnPictureSendStart.triggerEvent(file, name, size, offset);
    const reportProgress = (bytesSent: number) =>
      pictures.OnPictureSendProgress.triggerEvent(name, size, offset, bytesSent);
    // Listeners get a zero before the first bytes are reported, which resets what they showed of
    // the file before.
    reportProgress(0);
    return new Promise<void>((resolve, reject) => {
      const upload = simulatedSocket()
        ? mockPostArrayBuffer()
        : PostArrayBuffer(this.#address(file, size, offset), content, patienceMs);
      // A listener is not called for a signal that was aborted earlier, which is why #transfer
      // checks it right before this upload. Rejecting here frees the waiting pass at once, whether
      // or not the aborted request still reports anything.
      signal.addEventListener("abort", () => {
        upload.abort();
        reject(signal.reason);
      });
      upload
        .onProgress(reportProgress)
        .onSuccess((answer) => {
          // Being answered is not enough: Success must be the boolean true, and anything else is a
          // refusal that pauses this picture.
          if ((answer as { Success?: unknown } | undefined)?.Success === true) return resolve();
          this.#noteRefusal(file);
          reject(new KVOError("Incomplete file transfer"));
        })
        .onError((_message, wasAnswered) => {
          // Without an answer the fault may lie with the line, so the picture gets no pause and
          // the next pass may try it again.
          if (wasAnswered) this.#noteRefusal(file);
          reject(new KVOError("An error occurred while transferring the file."));
        });
    });
  }

  /**
   * Left out, the offset marks the question for what the server holds; the upload itself passes
   * it, even when it is 0.
   */
  #address(file: FileEntry, size: number, offset?: number): string {
    const picture = this.#pictures.getPictureByFileEntry(file);
    return this.state.address("http", "photo") + pictureQuery(file.name, size, picture, offset);
  }
}
