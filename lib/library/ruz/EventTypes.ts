import { Delegate } from "../../base/events";
import type { EoQuorvaHost } from "./EoQuorvaHost";

/** The lookup found the hosts of the company. */
export class OnRuzCompanyLookupEvent extends Delegate<[companyId: string, hosts: EoQuorvaHost[]]> {}

/** The lookup does not know the company. */
export class OnRuzCompanyUnknownEvent extends Delegate<[companyId: string]> {}

/** Neither lookup server gave a usable answer. */
export class OnRuzConnectionFailureEvent extends Delegate<[isServerFault: boolean, errorMessage: string]> {}

/** An answer arrived and is about to be read. */
export class OnRuzRawReceiveEvent extends Delegate<[answer: string]> {}

/** A newer version of the app exists; raised once in a page's life. */
export class OnUpdateAvailableEvent extends Delegate {}
