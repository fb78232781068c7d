import type { EoChatMessage } from "./EoChatMessage";

const secondOf = ({ MomentSent }: EoChatMessage) => Math.floor(MomentSent / 1000);
/** The store counts them; what it doesn't have yet is the latest. */
const placeOf = ({ Id }: EoChatMessage) => Id || Number.MAX_SAFE_INTEGER;

/** Oldest first: as they were sent and, since the office counts in seconds, those of one second as they came. */
export const inOrder = (messages: readonly EoChatMessage[]) =>
  messages.toSorted((one, other) => secondOf(one) - secondOf(other) || placeOf(one) - placeOf(other));
