import { bytesToHex } from "@noble/hashes/utils.js";
import { md5 } from "../../helpers/md5";
import type { SecurityLevel } from "./EventTypes";

/** Proves that the password is known; the server computes the same from its own copy. */
export function loginResponse(password: string, challenge: string): string {
  return md5(md5(password) + challenge);
}

/** A refusal may say in one of two languages that the password is too weak. */
export function securityLevel(data: unknown): SecurityLevel {
  return typeof data === "string" && /security(low|laag)/i.test(data) ? "low" : "standard";
}

/** 12 hexadecimal characters that nobody can guess. */
export function newSessionId(): string {
  return bytesToHex(crypto.getRandomValues(new Uint8Array(6)));
}
