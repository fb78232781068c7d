import { randomBytes } from "node:crypto";
import type { Page } from "playwright-core";
import { splitUploadFileName } from "../../lib/library/quorva/pictureAddress";
import type { EoTaskDetails } from "../../lib/library/tasks/records/EoTaskDetails";
import type { CompanyServer } from "../../tools/companyServer";
import { atStop } from "../company/atStop";
import { scanAsKeyboard } from "../company/barcodeScanner";
import { driverAt } from "../company/driversApp";
import { replan } from "../company/office";
import { appIsKept } from "../company/webServer";
import {
  byGood,
  entriesAtStops,
  followWork,
  isFirst,
  type Ledger,
  picturesOfOpenStops,
} from "./driversLedger";
import { countChanges, hasChanged, look, pointOf, type Screen, wasHit } from "./screen";

/** One thing that the driver, the office or the network does, in words that can be printed and read in again. */
export type Step = readonly [action: string, ...details: (string | number)[]];

export interface World {
  readonly company: CompanyServer;
  readonly web: { lost: string | undefined };
  /** Opens the app, as after a start of the phone. */
  open(): Promise<Page>;
  kill(): Promise<void>;
}

type Entries = Awaited<ReturnType<typeof entriesAtStops>>;

const settleMs = 350;
const patienceMs = 30_000;
/** What the browser itself says of a network that is gone. */
const ofNetwork = /^(Failed to load resource|WebSocket connection to)/;
/** All other steps leave what the driver has entered alone. */
const entering = ["tap", "tapTwice", "type", "enter", "scan", "sign"];

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** A driver who does what he is told, step by step, and complains as soon as anything is wrong. */
export class RandomWalk {
  readonly done: Ledger = { completed: [], scans: [], messages: [], pictures: [] };
  /** In the end; some of them he had completed before. */
  openTasks: string[] = [];
  screen!: Screen;
  isOnline = true;
  #page!: Page;
  readonly #faults: string[] = [];
  readonly #undone = new Set<string>();
  readonly #driver: ReturnType<typeof driverAt>;
  readonly #stop: ReturnType<typeof atStop>;
  readonly #withdrawn: EoTaskDetails[] = [];
  #entries: Entries = [];
  /** What a tap did outside the page: it opened a window, or the phone's pictures. */
  #opened = 0;
  #stepsInDialog = 0;
  /** Ends once the page tells of his work. */
  #following: Promise<void> | undefined;

  constructor(private readonly world: World) {
    const getPage = () => this.#page;
    this.#driver = driverAt(getPage);
    this.#stop = atStop({
      get page() {
        return getPage();
      },
    });
  }

  async begin() {
    await this.#open();
    await this.#driver.logIn();
    await this.#driver.tasksShow();
    await this.#check();
  }

  async take(step: Step) {
    const [action, ...details] = step;
    const act = this.#actions[action];
    if (!act) throw new Error(`Nobody knows how to "${action}".`);
    const { dialog } = this.screen;
    await act(...(details as never[]));
    await pause(settleMs);
    await this.#check();
    await this.#compareEntries(entering.includes(action));
    this.#stepsInDialog = dialog && dialog === this.screen.dialog ? this.#stepsInDialog + 1 : 0;
    if (this.#stepsInDialog > 12) await this.#leaveDialog();
  }

  /** With the network on, the driver sends everything and logs off. */
  async end() {
    await this.take(["findNetwork"]);
    for (let i = 0; i < 20 && this.screen.dialog; i++) await this.#leaveDialog();
    if (!this.screen.isLoggedIn) await this.take(["logIn"]);
    await this.#page.waitForFunction(
      () => m.Session.SessionDataLoaded && !m.Session.DirtyObjectInfo.HaveUnsentItems(true),
      undefined,
      { timeout: 90_000 },
    );
    this.done.completed = this.done.completed.filter(isFirst).sort();
    this.openTasks = [...this.#undone].filter((taskId) => !this.done.completed.includes(taskId));
    const waiting = await this.#page.evaluate(picturesOfOpenStops);
    const sent = this.done.pictures.filter((name) => !waiting.includes(name));
    this.done.pictures = sent.map((name) => splitUploadFileName(name).fn).sort();
    await this.#driver.askForLogoff();
    await this.#page.locator("#pnLogin.visible").waitFor({ timeout: 60_000 });
    await this.#check();
    // The last scan is settled by the logoff, and one that was under way at a kill is told of again afterwards.
    this.done.scans = byGood(this.done.scans.filter(isFirst));
  }

  /** For somebody who wants to see where it went wrong. */
  picture = (path: string) => this.#page.screenshot({ path, timeout: 5000 }).catch(() => {});

  async #open() {
    const page = await this.world.open();
    this.#page = page;
    page.setDefaultTimeout(patienceMs);
    page.on("pageerror", (error) => this.#faults.push(`uncaught: ${error.stack}`));
    // The app's log of exceptions ends there as well.
    page.on("console", (message) => {
      const text = message.text();
      if (message.type() === "error" && !ofNetwork.test(text)) this.#faults.push(`in the console: ${text}`);
    });
    page.on("popup", () => {
      this.#opened += 1;
    });
    page.on("filechooser", (chooser) => {
      this.#opened += 1;
      chooser
        .setFiles({ name: "a.jpg", mimeType: "image/jpeg", buffer: randomBytes(20_000) })
        .catch(() => {});
    });
    await page.exposeFunction("noteWork", (kind: keyof Ledger, entry: string, isUndone: boolean) => {
      if (isUndone) {
        this.done[kind] = this.done[kind].filter((other) => other !== entry);
        this.#undone.add(entry);
      } else this.done[kind].push(entry);
    });
    page.on("load", () => {
      this.#following = this.#follow();
    });
    await this.#follow();
  }

  async #follow() {
    const page = this.#page;
    await page
      .waitForFunction(() => "m" in globalThis && m.Session?.Initialized)
      .then(() => page.evaluate(followWork))
      // It has been loaded anew meanwhile.
      .catch(() => {});
  }

  // Steps

  readonly #actions: Record<string, (...details: never[]) => unknown> = {
    // The driver
    tap: (name: string) => this.#tap(name),
    tapTwice: async (name: string, gapMs: number) => {
      const point = await this.#page.evaluate(pointOf, name);
      if (!point) return;
      await this.#page.touchscreen.tap(point.x, point.y);
      await pause(gapMs);
      await this.#page.touchscreen.tap(point.x, point.y);
    },
    type: async (name: string, text: string) => {
      const point = await this.#page.evaluate(pointOf, name);
      if (!point) return;
      await this.#page.touchscreen.tap(point.x, point.y);
      await this.#page.keyboard.press("Control+A");
      // A scanner types faster.
      await this.#page.keyboard.type(text, { delay: 60 });
    },
    enter: () => this.#page.keyboard.press("Enter"),
    scan: (barcode: string) => scanAsKeyboard(this.#page, barcode),
    sign: async () => {
      const paper = this.#page.locator("#signatureCanvas");
      if (!this.screen.dialog && (await paper.isVisible())) await this.#stop.sign();
    },
    turn: () => {
      const { width = 0, height = 0 } = this.#page.viewportSize() ?? {};
      return this.#page.setViewportSize({ width: height, height: width });
    },
    logIn: async () => {
      const form = this.#page.locator("#pnLogin.visible");
      // A session that the app takes up again by itself needs no login, and would be asked for its logoff.
      if (!(await form.isVisible())) await this.#waitForTasks();
      if (await this.#page.evaluate(() => m.Session.Started)) return;
      await this.#page.evaluate(() => Object.assign(m, { CurrentPage: "login" }) && undefined);
      await form.waitFor();
      await this.#driver.logIn();
    },

    // His phone
    reload: async (isPatient: number) => {
      await this.#page.reload();
      if (isPatient) await this.#waitForTasks();
    },
    die: async (isPatient: number) => {
      await this.world.kill();
      await this.#open();
      if (isPatient) await this.#waitForTasks();
    },
    loseNetwork: async () => {
      await appIsKept(this.#page);
      this.isOnline = false;
      this.world.web.lost = "";
      await this.world.company.stop();
    },
    findNetwork: async () => {
      if (this.isOnline) return;
      this.isOnline = true;
      this.world.web.lost = undefined;
      await this.world.company.start();
    },

    // The office
    officeWrites: (text: string) => this.world.company.backEnd?.sendChatMessage(1, text),
    officeChanges: (taskId: number, Instructions: string) =>
      this.#replan(taskId, (tasks, task) => {
        Object.assign(task, { Instructions });
        return tasks;
      }),
    officeMoves: (taskId: number, place: number) =>
      this.#replan(taskId, (tasks, task) => without(tasks, task).toSpliced(place, 0, task)),
    officeWithdraws: (taskId: number) =>
      this.#replan(taskId, (tasks, task) => {
        this.#withdrawn.push(task);
        return without(tasks, task);
      }),
    officeGivesBack: () => {
      const { company } = this.world;
      replan(company, [...company.data.Tasks.Tasks.Items, ...this.#withdrawn.splice(-1)]);
    },
    officeAdds: (newId: number, modelId: number) =>
      this.#replan(modelId, (tasks, model) => {
        if (tasks.some(({ TaskId }) => TaskId === newId)) return tasks;
        const task = Object.assign(model.clone(), { TaskId: newId, StatusAccepted: 0 });
        task.Completion.assign({ DateTimeBegin: "", DateTimeEnd: "", Name: "", ProblemstatusId: -1 });
        return tasks.toSpliced(tasks.indexOf(model), 0, task);
      }),
  };

  /** A tap on a button has to show something, soon also on a slow phone. */
  async #tap(name: string) {
    // A button may have changed under his finger and taken no tap; a person taps again.
    for (let attempt = 0; attempt < 2; attempt++) {
      const point = await this.#page.evaluate(pointOf, name);
      if (!point || (await this.#showsAnything(point))) return;
      if (await this.#page.evaluate(wasHit, name)) break;
    }
    this.#faults.push(`the button "${name}" does nothing`);
  }

  async #showsAnything({ x, y, isIdle }: { x: number; y: number; isIdle: boolean }) {
    const [page, opened] = [this.#page, this.#opened];
    await page.evaluate(countChanges);
    await page.touchscreen.tap(x, y);
    if (isIdle) return true;
    for (let waited = 0; waited < 5000; waited += 100) {
      if (opened !== this.#opened || (await page.evaluate(hasChanged).catch(() => true))) return true;
      await pause(100);
    }
    return false;
  }

  async #waitForTasks() {
    const button = this.#page.locator(".btnTasks:not(.hidden)");
    await button.waitFor({ state: "attached", timeout: 8000 }).catch(() => {});
  }

  #replan(taskId: number, change: (tasks: EoTaskDetails[], task: EoTaskDetails) => EoTaskDetails[]) {
    const { company } = this.world;
    const task = company.data.lookupTask(taskId);
    if (task) replan(company, change([...company.data.Tasks.Tasks.Items], task));
  }

  // What has to be true after each step

  async #check() {
    const isUsable = async () => {
      // While the page loads there is none to look at.
      const screen = await this.#page.evaluate(look).catch(() => undefined);
      if (screen) this.screen = screen;
      return (
        screen !== undefined && screen.controls.length > 0 && !screen.isWaiting && screen.page !== "init"
      );
    };
    const end = Date.now() + patienceMs;
    while (!(await isUsable())) {
      if (Date.now() > end) {
        this.#faults.push(`nothing can be done: ${JSON.stringify(this.screen)}`);
        break;
      }
      await pause(100);
    }
    await this.#following;
    this.#faults.push(...this.screen.technicalTexts.map((text) => `technical text: ${text}`));
    this.#complain();
  }

  #complain() {
    if (this.#faults.length) throw new Error(this.#faults.join("\n"));
  }

  /** While a driver's data load there are no stops, and what he entered before has to be there afterwards. */
  async #compareEntries(mayDiffer: boolean) {
    const entries = await this.#page.evaluate(entriesAtStops).catch(() => undefined);
    if (!entries) return;
    for (const { taskIds, entered } of mayDiffer ? [] : this.#entries) {
      const heirs = entries.filter((stop) => stop.taskIds.some((id) => taskIds.includes(id)));
      if (heirs.length && !heirs.some((stop) => stop.entered === entered)) {
        this.#faults.push(`at the stop of ${taskIds} stood ${entered}, now ${JSON.stringify(heirs)}`);
      }
    }
    this.#entries = entries;
    this.#complain();
  }

  /** As somebody does who tries everything that the dialog offers. */
  async #leaveDialog() {
    const { dialog } = this.screen;
    const ways = [
      /^notificationClose/,
      /^btnNotification1/,
      /^btnNotification2/,
      /entryRow/,
      /^btnNotification2/,
    ];
    for (const way of ways) {
      const name = this.screen.controls.find((control) => way.test(control));
      if (name) await this.#tap(name);
      await pause(settleMs);
      await this.#check();
      if (this.screen.dialog !== dialog) return;
    }
    this.#faults.push(`the dialog "${dialog}" can't be left: ${this.screen.controls}`);
    this.#complain();
  }
}

const without = (tasks: EoTaskDetails[], task: EoTaskDetails) => tasks.filter((other) => other !== task);
