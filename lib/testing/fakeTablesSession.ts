import type { QuorvaMsgEntityBase } from "../base/QuorvaMsgEntityBase";
import { parseJson } from "../helpers/serialization";
import { referenceAnswers } from "../library/lookupTables/referenceAnswers";
import { TaskTypesController } from "../library/lookupTables/TaskTypesController";
import { FakeActivityEngine } from "./fakeActivityEngine";
import { FakeServerLink } from "./fakeServerLink";
import { FakeSession } from "./fakeSession";
import { fakeStops } from "./fakeStops";

/** Answers each request for reference data with what the test put into `content`, and the others never. */
class FakeTablesLink extends FakeServerLink {
  /** The messages as they travel, by the type of their requests. */
  content: Record<string, object> = {};

  override answer = async ({ type }: QuorvaMsgEntityBase): Promise<QuorvaMsgEntityBase> => {
    const answerType = referenceAnswers.get(`EoQV${type.replace("Request", "Response")}`);
    const message = this.content[type];
    if (!message || !answerType) return new Promise(() => {});
    return parseJson(JSON.stringify(message), answerType) as QuorvaMsgEntityBase;
  };

  /** The types of the requests since the last call. */
  takeRequests(): string[] {
    return this.sent.splice(0).map(({ message }) => message.type);
  }
}

/** A running session of a company (`Id` 3) with a current server. Pass an earlier session's store to test a restart. */
export function fakeTablesSession(store?: FakeSession["DataStore"]) {
  const session = new FakeSession(store);
  return Object.assign(session, fakeStops(), {
    ActivityEngine: new FakeActivityEngine(),
    CompanyId: "1001",
    Quorva: new FakeTablesLink(),
    CompanySettings: Object.assign(session.CompanySettings, {
      async SetLogoSequence(sequence: number) {
        session.CompanySettings.Item.LogoSequence = sequence;
      },
      setRegistrationEmballage(mayAddPackings: boolean) {
        session.CompanySettings.Item.RegistrationEmballage = mayAddPackings;
      },
    }),
    TaskTypes: new TaskTypesController(session),
  });
}

export type FakeTablesSession = ReturnType<typeof fakeTablesSession>;
