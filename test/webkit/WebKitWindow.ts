import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { setTimeout as delay } from "node:timers/promises";
import WebSocket from "ws";
import { findWebKit } from "../../tools/webkit.js";

const common = [
  ...["+FileSystem", "+StorageAPI", "+StorageAPIEstimate", "+ScreenOrientationAPI"],
  // A sound that nobody has asked for by a tap stays silent.
  "+RequiresUserGestureForAudioPlayback",
  // Nobody would answer the question whether the page may know the place.
  "-GeolocationAPI",
];

/** What pages can use there. Those of iOS 18 can't write into the browser's private file system. */
const features = {
  "iOS 18": common,
  "iOS 26": [...common, "+AccessHandle", "+FileSystemWritableStream"],
};

export type System = keyof typeof features;

/** One about the page holds another one, from or to its own inspector. */
interface InspectorMessage {
  id?: number;
  method?: string;
  params?: { message?: string; targetInfo?: { targetId: string } };
  error?: { message: string };
  result?: { wasThrown?: boolean; result?: { value?: unknown; description?: string } };
}

/** A window of WebKit, the engine of all browsers on iPhones, on a screen that nobody sees. */
export class WebKitWindow {
  #page = "";
  #lastId = 0;
  readonly #answers = new Map<number | undefined, (answer: InspectorMessage) => void>();

  private constructor(
    private readonly pid: number | undefined,
    private readonly inspector: WebSocket,
    readonly close: () => void,
  ) {
    inspector.on("message", (message) => this.#hear(JSON.parse(String(message))));
  }

  static async open(address: string, system: System = "iOS 26"): Promise<WebKitWindow> {
    const screen = spawn("Xvfb", ["-displayfd", "1"], { stdio: ["ignore", "pipe", "ignore"] });
    const [display] = await once(createInterface(screen.stdout), "line");
    const inspector = `127.0.0.1:${await freePort()}`;
    const profile = mkdtempSync(join(tmpdir(), "webkit-"));
    const env = {
      ...process.env,
      DISPLAY: `:${display}`,
      WEBKIT_INSPECTOR_HTTP_SERVER: inspector,
      ...{ XDG_CACHE_HOME: profile, XDG_CONFIG_HOME: profile, XDG_DATA_HOME: profile },
    };
    const options = [`--features=${features[system]}`, address];
    const browser = spawn(findWebKit() ?? "", options, { env, stdio: "ignore" });
    const close = () => {
      browser.kill("SIGKILL");
      screen.kill();
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    };
    process.once("exit", close);
    const window = new WebKitWindow(browser.pid, new WebSocket(await addressOfPage(inspector)), close);
    while (!window.#page) await delay(50);
    return window;
  }

  /** Runs a function in the page. */
  run<Given extends unknown[], Result>(work: (...given: Given) => Result, ...given: Given): Promise<Result> {
    return this.#evaluate(work, given);
  }

  async #evaluate<Given extends unknown[], Result>(
    work: (...given: Given) => Result,
    given: Given,
    byFinger = false,
  ): Promise<Result> {
    const expression = `(${work})(...${JSON.stringify(given)})`;
    const options = { expression, returnByValue: true, emulateUserGesture: byFinger };
    const answer = await this.#ask("Runtime.evaluate", options);
    if (answer?.wasThrown) throw new Error(answer.result?.description);
    return answer?.result?.value as Result;
  }

  /** Settles once the page answers with something. It may be loaded anew meanwhile. */
  until<Given extends unknown[], Result>(
    work: (...given: Given) => Result,
    ...given: Given
  ): Promise<NonNullable<Result>> {
    return this.#until(work, given);
  }

  async #until<Given extends unknown[], Result>(
    work: (...given: Given) => Result,
    given: Given,
    byFinger = false,
  ): Promise<NonNullable<Result>> {
    for (;;) {
      const result = await this.#evaluate(work, given, byFinger).catch(() => undefined);
      if (result) return result;
      await delay(100);
    }
  }

  /** Loads the page anew. From now on this runs ahead of its own scripts. */
  async prepare(work: () => void) {
    await this.#ask("Page.enable");
    await this.#ask("Page.setBootstrapScript", { source: `(${work})(); globalThis.isPrepared = true;` });
    await this.run(() => location.reload());
    await this.until(() => "isPrepared" in globalThis);
  }

  /** Once it shows and can be tapped; with a text, once it says that. */
  async tap(selector: string, text = "") {
    const tap = (css: string, caption: string) => {
      const canBeMeant = (element: HTMLElement) =>
        element.checkVisibility() && element.textContent?.includes(caption);
      const found = [...document.querySelectorAll<HTMLElement>(`${css}:not(.disabled)`)].find(canBeMeant);
      found?.click();
      return found !== undefined;
    };
    await this.#until(tap, [selector, text], true);
    // The button would take the next one for a part of this.
    await delay(250);
  }

  async type(selector: string, text: string) {
    const type = (css: string, value: string) => {
      const field = document.querySelector<HTMLInputElement>(css);
      if (!field?.checkVisibility()) return false;
      field.focus();
      field.value = value;
      return field.dispatchEvent(new Event("input", { bubbles: true }));
    };
    await this.#until(type, [selector, text], true);
  }

  /** As iOS does while another app is in front. */
  endDatabaseProcess() {
    const children = readFileSync(`/proc/${this.pid}/task/${this.pid}/children`, "utf8").split(" ");
    const nameOf = (process: string) => process && readFileSync(`/proc/${process}/comm`, "utf8");
    const found = children.find((child) => nameOf(child).startsWith("WebKitNetwork"));
    if (!found) throw new Error("WebKit's process for databases was not found.");
    process.kill(Number(found), "SIGKILL");
  }

  async #ask(method: string, params = {}) {
    const id = ++this.#lastId;
    const answer = new Promise<InspectorMessage>((resolve) => this.#answers.set(id, resolve));
    const message = JSON.stringify({ id, method, params });
    const forPage = { id, method: "Target.sendMessageToTarget", params: { targetId: this.#page, message } };
    this.inspector.send(JSON.stringify(forPage));
    const { error, result } = await answer;
    if (error) throw new Error(error.message);
    return result;
  }

  #hear({ id, method, params, error }: InspectorMessage) {
    if (method === "Target.targetCreated") this.#page = params?.targetInfo?.targetId ?? "";
    // That a message has reached the page is no answer yet.
    const answer = error ? { id, error } : params?.message && JSON.parse(params.message);
    if (!answer) return;
    this.#answers.get(answer.id)?.(answer);
    this.#answers.delete(answer.id);
  }
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as { port: number };
  server.close();
  return port;
}

/** The browser lists its pages as soon as it has one. */
async function addressOfPage(inspector: string): Promise<string> {
  for (;;) {
    const answer = await fetch(`http://${inspector}`).catch(() => undefined);
    const [path] = /socket\/[^'"]+/.exec((await answer?.text()) ?? "") ?? [];
    if (path) return `ws://${inspector}/${path}`;
    await delay(100);
  }
}
