import { EoQVResult } from "../EoQVResult";
import type { Session } from "../Session";
import type { Message } from "./messages";

/** The way to the server, as a send queue sees it. */
export interface QueueLink {
  readonly isOpen: boolean;
  isUnderWay(message: Message): boolean;
  /** Rejects when the message can't be built, or when no answer can come any more. */
  send(message: Message): Promise<EoQVResult | undefined>;
}

/** The session may get its link only after the queue. */
export function serverLink(session: Session): QueueLink {
  return {
    get isOpen() {
      return session.Quorva.IsAuthenticated;
    },
    isUnderWay: ({ SendReference }) => session.Quorva.isQueuedForTransmission(SendReference),
    async send(message) {
      const request = message.getQuorvaMessage(session);
      // Without a retry of its own: the queue knows better whether the message is still up to date.
      return session.Quorva.send(request, message.SendReference, false, true, true, EoQVResult);
    },
  };
}

/** In tutorial mode nobody is at the other end, but the signs of life are those of a real message. */
export function tutorialLink(session: Session, nextStep: (name: string) => Promise<void>): QueueLink {
  return {
    isOpen: true,
    isUnderWay: () => false,
    async send() {
      const { Quorva } = session;
      await nextStep("sendItemToQuorva1");
      Quorva.OnRawSend.triggerEvent("");
      await nextStep("sendItemToQuorva2");
      Quorva.OnRawReceive.triggerEvent("");
      await nextStep("sendItemToQuorva3");
      return EoQVResult.new(1, true);
    },
  };
}
