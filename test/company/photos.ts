import { createHash } from "node:crypto";

/** Two pictures have the same only when each byte and the tasks are the same. */
export const printOf = (content: Uint8Array, taskIds: string) =>
  `${taskIds} ${createHash("sha256").update(content).digest("hex")}`;
