import { createHash, randomUUID } from "node:crypto";

/** How a scripted server behaves. Without a script it serves everybody whose password is "secret". */
export interface Script {
  /** The answer to a package of this type, without its id; others are confirmed. */
  answers?: Record<string, Record<string, unknown>>;
  /** The answer to a wrong password. */
  refusal?: { ErrorMessage: string; Data?: string; Success?: string };
  /** Takes everything in and says nothing. */
  isSilent?: boolean;
  /** How long it takes to answer packages of these types. */
  delaysMs?: Record<string, number>;
  /** Its answers to packages of this type get lost. */
  losesAnswersTo?: string;
  /** Closes the line right behind its answer to a package of this type. */
  hangsUpAfter?: string;
  /** Sent as it stands, instead of any answer. */
  rubbish?: string;
  /** Where TLS is served; without TLS nobody may talk here. */
  tlsAt?: { host: string; port: number };
  /** Messages come on a request of their own, where they come over HTTP. */
  offersDuplex?: boolean;
  /** The first upload of each picture breaks off once the server holds so many bytes. */
  cutUploadsAt?: number;
}

export interface Package {
  readonly type: string;
  readonly Id?: number;
  readonly [name: string]: unknown;
}

const md5 = (text: string) => createHash("md5").update(text).digest("hex");

/** What the server and one client have said to each other under one session id. */
export class ScriptedConversation {
  isAuthenticated = false;
  readonly #challenge = randomUUID();

  constructor(
    private readonly script: Script,
    private readonly deliver: (message: unknown) => void,
  ) {}

  receive(frame: Package | Package[]) {
    if (this.script.isSilent) return;
    for (const message of Array.isArray(frame) ? frame : [frame]) {
      const answer = this.#answer(message);
      const delayMs = this.script.delaysMs?.[message.type];
      if (!answer) continue;
      if (delayMs) setTimeout(() => this.deliver(answer), delayMs);
      else this.deliver(answer);
    }
  }

  #answer(message: Package): object | undefined {
    if (message.type === "Login") return { type: "Challenge", Challenge: this.#challenge };
    if (message.type === "Response") return this.#checkPassword(message);
    if (message.type === this.script.losesAnswersTo) return undefined;
    if (message.Id === undefined || message.type === "Result") return undefined;
    return { type: "Result", Success: "irSuccess", ...this.script.answers?.[message.type], Id: message.Id };
  }

  #checkPassword({ Id, Response }: Package) {
    this.isAuthenticated = Response === md5(md5("secret") + this.#challenge);
    const outcome = this.isAuthenticated ? {} : { ErrorMessage: "Wrong password", ...this.script.refusal };
    return { type: "Result", Id, Success: this.isAuthenticated ? "irSuccess" : "irFailure", ...outcome };
  }
}
