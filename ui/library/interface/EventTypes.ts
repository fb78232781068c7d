import { Delegate } from "../../../lib/base/events";
import type { PageName } from "../../pages";

/** Another page is current from now on but not yet visible: it prepares itself. */
export class OnBeforePageChangeEvent extends Delegate<[currentPage: PageName, newPage: PageName]> {}

/** The new page is visible: the old one cleans up. */
export class OnAfterPageChangedEvent extends Delegate<[oldPage: PageName, newPage: PageName]> {}
