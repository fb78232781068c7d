/** Runs in the page: a driver's scans go through the send queue into the device's store; there is no connection. */

import { CompanyBasedQVRetryableEntity } from "../../lib/base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../lib/base/entityRegistry";
import { PersistedEntityBase } from "../../lib/base/PersistedEntityBase";
import { QuorvaRetryableMsgDefinitionBase } from "../../lib/base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "../../lib/base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../lib/base/SessionMultipleCompanyBasedQVRetryable";
import { field, type RecordClass } from "../../lib/helpers/fieldRegistry";
import { make } from "../../lib/helpers/make";
import { DataStoreController } from "../../lib/library/dataStore/DataStoreController";
import { FakeSession } from "../../lib/testing/fakeSession";
import { LocalObjectStore } from "../../ui/library/dataStore/LocalObjectStore";

class QVMsgScan extends QuorvaRetryableMsgDefinitionBase {
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Traces";
  }
}

@persisted
class EoScan extends CompanyBasedQVRetryableEntity {
  @field("string") Code = "";
  /**
   * Gets the scan itself, so that the message and its record belong together; its dirty mark tells
   * whether the scan still has to be sent.
   */
  @field() readonly RM_Scan = new QVMsgScan(this);

  constructor() {
    super([["CompanyId", "UserId", "Id"]]);
  }
}

/**
 * This and the two types below add no fields: they are there to give writeToAllTables several
 * tables.
 */
@persisted
class EoScansState extends PersistedEntityBase {}

@persisted
class EoNote extends PersistedEntityBase {}

@persisted
class EoRemark extends PersistedEntityBase {}

class ScansController extends SessionMultipleCompanyBasedQVRetryable<EoScan> {}

const session = new FakeSession();
session.Quorva.IsAuthenticated = false;
const store = new DataStoreController(session.LoggingTransportHandler, session);
// The store needs the session and the session needs the store, so it is put in afterwards, but
// before the queue, which is given only the session.
Object.assign(session, { DataStore: store });
await store.initialize("Karvo_Mobile", undefined, (name) => new LocalObjectStore(name, session));
const queue = new ScansController(EoScansState, session, EoScan);
await queue.initialize();
// Brings back the scans of an earlier start, so it has to follow the set-up of both store and
// queue.
await queue.loadSessionData();

const page = {
  unsentCodes: () => queue.Items.filter((scan) => scan.RM_Scan.IsDirty).map((scan) => scan.Code),
  /** Settles when the device has stored the scan. */
  async scan(Code: string) {
    const scan = make(EoScan, { Code });
    // The scan is in memory before it is stored, and stays there if storing fails. Only a new
    // start shows what the device really has.
    queue.Items.push(scan);
    await queue.flagDirtyAndScheduleSending(scan.RM_Scan);
  },
  /** Writes to each table as soon as the write before is done, without end. */
  async writeToAllTables() {
    const writeTo = async (type: RecordClass<PersistedEntityBase>) => {
      for (;;) await store.persistObject(Object.assign(new type(), { Id: 1 }));
    };
    // The three loops take turns at their awaits, so a kill can hit writes to several tables. This
    // settles only if one of them fails.
    await Promise.all([EoScansState, EoNote, EoRemark].map(writeTo));
  },
};

export type ScansPage = typeof page;
Object.assign(globalThis, { page });
