/**
 * The last lines of what happened, kept in memory for crash reports: the function call log, with the app's
 * important steps and failures, and the activity log, with every input of the activity engine.
 */

const maxLines = 1000;

const functionCallLog: string[] = [];
const activityLog: string[] = [];
let activeTags: readonly string[] = [];

export function setActiveTags(tags: readonly string[]) {
  activeTags = tags;
}

/** Writes only while the tag is switched on; a costly text is best given as a function. */
export function debugLog(tag = "", text: string | (() => string) = "") {
  if (activeTags.includes(tag)) append(functionCallLog, ` [${tag}] ${textOf(text)}`);
}

function textOf(text: string | (() => string)): string {
  try {
    return typeof text === "function" ? text() : text;
  } catch (error) {
    return `debugLog output failed: ${error}`;
  }
}

export function addDebugFunctionCallLog(text: string) {
  append(functionCallLog, ` ${text}`);
}

/** The live list, oldest line first. */
export function getDebugFunctionCallLog(): string[] {
  return functionCallLog;
}

export function addActivityLog(text: string) {
  append(activityLog, ` ${text}`);
}

/** The live list, oldest line first. */
export function getActivityLog(): string[] {
  return activityLog;
}

function append(lines: string[], text: string) {
  lines.push(timeStamp(new Date()) + text);
  if (lines.length > maxLines) lines.shift();
}

function timeStamp(now: Date): string {
  const digits = (value: number, length = 2) => String(value).padStart(length, "0");
  const day = `${digits(now.getMonth() + 1)}-${digits(now.getDate())}`;
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map((part) => digits(part)).join(":");
  return `${day} ${time}.${digits(now.getMilliseconds(), 3)}`;
}

export function errorToString(error: unknown): string {
  if (!(error instanceof Error)) return `ErrorString: ${toJson(error)}`;
  return `ErrorString: [${error.name}] "${error.message}" ${JSON.stringify(error.stack ?? "")}`;
}

function toJson(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}
