import { vi } from "vitest";
import { DeviceFullError } from "../base/KVOError";
import { ReadTextFileContent } from "../helpers/files";
import { delayMilliseconds } from "../helpers/timers";
import { EoPicture } from "../library/pictures/EoPicture";
import type { IPictureMeta } from "../library/pictures/HasPictures";
import { UploadType } from "../library/pictures/UploadType";
import type { SessionController } from "../library/session/SessionController";
import type { FileSystem } from "../platform/files";
import type { ZQDataSet } from "../selftest/backEnd/ZQDataSet";
import { DriverOnTheRoad } from "./driverOnTheRoad";
import { settle } from "./memorySession";
import { simulatedFiles } from "./simulatedFiles";
import { androidPhone, answers } from "./simulatedPhone";

/** A driver who takes pictures with his phone. Their files outlive the app, as its store does. */
export class Photographer extends DriverOnTheRoad {
  protected override readonly device = androidPhone();
  readonly #files = simulatedFiles();
  /** How long the phone needs until the app has the camera's file. */
  slownessMs = 0;
  /** Otherwise the camera's files stay where they are. */
  hasRoomForFiles = true;

  constructor(changeCompany?: (data: ZQDataSet) => void, prepare?: (session: SessionController) => void) {
    super(changeCompany, (session) => {
      Object.assign(globalThis.nativeShell ?? {}, this.#phone());
      prepare?.(session);
    });
    vi.stubGlobal(
      "XMLHttpRequest",
      class {
        get responseType() {
          return "";
        }
      },
    );
  }

  #phone() {
    const files: FileSystem = {
      ...this.#files,
      openAddress: async (address) => {
        if (this.slownessMs) await delayMilliseconds(this.slownessMs);
        if (!this.hasRoomForFiles) throw new DeviceFullError();
        return this.#files.openAddress?.(address) as never;
      },
    };
    return { camera: { takePicture: answers("") }, files };
  }

  get pictures() {
    return this.session.Pictures;
  }

  async begin(taskId: number) {
    const { ConsolidatedTasks } = this.session;
    await ConsolidatedTasks.acceptConsolidatedTask(taskId);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
  }

  /** Completes the stop at which he looks. */
  async complete() {
    const completed = this.session.ConsolidatedTasks.completeCurrentConsolidatedTask();
    await settle(5000);
    await completed;
  }

  /** Takes a picture that shows this text, for the stop at which he looks. */
  async photograph(text: string, type = UploadType.DAMAGE, meta?: IPictureMeta) {
    const stop = this.session.ConsolidatedTasks.Current;
    return this.pictures.processNewPictureFile(stop, type, await this.leaveFile(text), meta);
  }

  /** As the camera does. */
  async leaveFile(text: string): Promise<string> {
    const file = await (await this.#files.openRoot(0)).openFile(`${text}.jpg`, { create: true });
    await file.write(new Blob([text]));
    return file.address();
  }

  /** What the pictures show that the device has. */
  stored(): Promise<string[]> {
    const pictures = this.store.rows(EoPicture);
    return Promise.all(pictures.map(({ FullPath }) => ReadTextFileContent(FullPath)));
  }

  /** What the pictures show that the company has, and for which tasks. */
  get received(): [text: string, taskIds: string][] {
    return this.company._PhotoUploads.map(({ Content, TaskIds }) => [
      new TextDecoder().decode(Content),
      TaskIds,
    ]);
  }
}
