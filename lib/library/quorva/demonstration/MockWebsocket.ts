import { globalObject } from "../../../helpers/context";
import { delayMilliseconds } from "../../../helpers/timers";
import { localStore } from "../../../platform/storage";
import { redactFrame } from "../frames";
// Its classes say which fields are secret.
import "../loginMessages";
import { driversLanguage } from "../../session/tutorialData/loadTutorialRecords";
import type { SimulatedSocket } from "../simulatedServer";
import { createDefaultResponse, requestTypes } from "./defaultAnswers";

type Answer = Readonly<Record<string, unknown>>;
/** A message with its type, or a control text such as "!". */
type Request = string | { readonly type?: string; readonly Id?: number };

/** What the server gives for one type of request in place of its own answer. */
export interface AnswerOverride {
  readonly requestKey: string;
  readonly response: Answer;
}

interface Entry {
  response?: Answer;
  /** The last request of the type, as JSON and without its secrets. */
  actualRequest?: string;
}

const storageKey = "mockWebsocketRequestResponseDictionary";
const answerMs = 10;

/**
 * A company's server inside the app, for demonstrations without a network. It lets everybody in, confirms all that it
 * gets and keeps nothing. Whoever drives the app from outside finds it in the global slot `mockWebsocket`, and can
 * change its answers, send messages and take it offline there.
 */
export class MockWebsocket implements SimulatedSocket {
  onmessage?: (frame: string) => void;
  onerror?: () => void;
  onopen?: () => void;
  onclose?: () => void;
  readonly readyState = 1;
  url = "";
  protocolName = "";
  /** While it is true, the app hears nothing. */
  offline = false;
  requestResponseDictionary: Record<string, Entry> = {};
  /** The answers with which every server begins, by their keys. */
  readonly #usualResponses = new Map<string, Answer | undefined>();
  readonly sendHistory: Request[] = [];
  readonly intervals = new Map<string, ReturnType<typeof setInterval>>();

  constructor(overrides: readonly AnswerOverride[] = []) {
    if (this.restoreRequestResponseDictionary()) return;
    this.resetRequestResponseDictionary();
    for (const { requestKey, response } of overrides) this.setRequestResponse(requestKey, response);
  }

  // As the link uses it

  send(frame: string) {
    const content: unknown = JSON.parse(redactFrame(frame));
    const requests = (Array.isArray(content) ? content : [content]).map(controlTextOr);
    this.sendHistory.push(...requests);
    for (const request of requests) this.#answer(request);
  }

  /** The app goes; the server stays for the next connection. */
  close(code?: number, reason?: string) {
    console.warn("MOCK: closing websocket, code:", code, "reason:", reason);
  }

  #answer(request: Request) {
    console.warn("MOCK: Send request:", describe(request));
    const key = keyOf(request);
    const actualRequest = typeof request === "string" ? request : JSON.stringify(request);
    this.requestResponseDictionary[key] = { ...this.requestResponseDictionary[key], actualRequest };
    const answer = typeof request === "string" ? undefined : this.getResponse(request);
    if (!answer) return;
    console.warn("MOCK: Reply:", describe(answer));
    void this.receiveMessage(JSON.stringify(answer));
  }

  // As the server would act by itself

  receiveOpen() {
    this.onopen?.();
  }

  receiveError() {
    this.onerror?.();
  }

  receiveClose() {
    console.warn("MOCK: closing websocket, from server side");
    this.onclose?.();
  }

  async receiveMessage(frame: string) {
    await delayMilliseconds(answerMs);
    this.#deliver(frame);
  }

  receiveMessageAtInterval(frame: string, intervalMs: number) {
    this.stopInterval(frame);
    this.intervals.set(
      frame,
      setInterval(() => this.#deliver(frame), intervalMs),
    );
  }

  stopInterval(frame: string) {
    clearInterval(this.intervals.get(frame));
    this.intervals.delete(frame);
  }

  stopIntervals() {
    for (const frame of [...this.intervals.keys()]) this.stopInterval(frame);
  }

  #deliver(frame: string) {
    if (!this.offline) this.onmessage?.(frame);
  }

  // Its answers

  /** With the id of the request, so that the link finds who asked. */
  getResponse(request: Exclude<Request, string>): Answer | undefined {
    const answer = this.requestResponseDictionary[keyOf(request)]?.response ?? createDefaultResponse(request);
    if (!answer) return undefined;
    const { Id: _, ...content } = answer;
    // A login request has none, or 0.
    return request.Id ? { ...content, Id: request.Id } : content;
  }

  getActualRequest(request: Request): string | undefined {
    return this.requestResponseDictionary[keyOf(request)]?.actualRequest;
  }

  setRequestResponse(request: Request, response?: Answer) {
    this.requestResponseDictionary[keyOf(request)] = { response };
  }

  /** What somebody has chosen himself stays. */
  replaceUsualResponses(overrides: readonly AnswerOverride[]) {
    for (const { requestKey, response } of overrides) {
      const key = keyOf(requestKey);
      const isUsual = this.requestResponseDictionary[key]?.response === this.#usualResponses.get(key);
      if (isUsual) this.setRequestResponse(requestKey, response);
    }
  }

  /** As an office does: at the start and the end of a ride, at the end of a stop and of a good that can't be delivered. */
  async askQuestions() {
    const { questionResponse } = await import("../../session/tutorialData/questions");
    this.setRequestResponse("RequestQuestionnaires", questionResponse(driversLanguage()));
  }

  changeRequestResponse(request: Request, update: Answer) {
    const entry = this.requestResponseDictionary[keyOf(request)];
    if (!entry) throw new Error(`There is no answer to "${keyOf(request)}" that could be changed`);
    this.setRequestResponse(request, entry.response ? merge(entry.response, update) : update);
  }

  clearRequestResponse(request: Request) {
    delete this.requestResponseDictionary[keyOf(request)];
  }

  clearAllRequestResponses() {
    this.requestResponseDictionary = {};
  }

  persistRequestResponseDictionary() {
    localStore()?.setItem(storageKey, JSON.stringify(this.requestResponseDictionary));
  }

  /** Answers whether there was one. */
  restoreRequestResponseDictionary(): boolean {
    const stored = localStore()?.getItem(storageKey);
    if (!stored) return false;
    try {
      this.requestResponseDictionary = JSON.parse(stored);
      return true;
    } catch {
      // It would keep everybody out, at each login.
      localStore()?.removeItem(storageKey);
      return false;
    }
  }

  resetRequestResponseDictionary() {
    this.clearAllRequestResponses();
    for (const type of requestTypes) {
      const response = createDefaultResponse(type);
      this.#usualResponses.set(keyOf(type), response);
      this.setRequestResponse(type, response);
    }
    localStore()?.removeItem(storageKey);
  }
}

/** In a list the app writes its "!" as a list of one. */
const controlTextOr = (message: unknown): Request =>
  (Array.isArray(message) ? message[0] : message) as Request;

const keyOf = (request: Request) => `type:${typeof request === "string" ? request : request.type}`;

const describe = (message: Request) =>
  typeof message === "string" ? message : `${message.type} ${message.Id ?? ""}`;

/** Records inside of records are merged too; anything else is replaced. */
function merge(record: Answer, update: Answer): Answer {
  const isRecord = (value: unknown): value is Answer =>
    typeof value === "object" && value !== null && !Array.isArray(value);
  const members = Object.entries(update).map(([name, value]) => {
    const before = record[name];
    return [name, isRecord(before) && isRecord(value) ? merge(before, value) : value];
  });
  return { ...record, ...Object.fromEntries(members) };
}

export function createMockWebsocket(overrides?: readonly AnswerOverride[]): MockWebsocket {
  const socket = new MockWebsocket(overrides);
  globalObject.mockWebsocket = socket;
  return socket;
}
