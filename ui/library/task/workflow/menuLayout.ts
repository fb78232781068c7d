import { type PageName, UIPagesTask } from "../../../pages";
import { readFlow, taskPages } from "./taskFlow";
import type { ITaskStateInfo } from "./taskStateInfo";

export interface MenuNeeds {
  readonly page: PageName;
  /** Null while the driver looks at no stop. */
  readonly info: ITaskStateInfo | null;
  readonly tracksGoods: boolean;
  readonly canTakePictures: boolean;
  readonly canRecordPackaging: boolean;
  readonly canSignFreightNote: boolean;
  /** The pictures page shows what is still to be sent, whatever stop it belongs to. */
  readonly showsAllPictures: boolean;
}

/** Whether the frame is that of a stop, and which buttons it offers there. */
export interface MenuLayout {
  readonly isOfStop: boolean;
  readonly form: boolean;
  readonly signature: boolean;
  readonly goods: boolean;
  readonly packaging: boolean;
  readonly pictures: boolean;
  readonly freightNote: boolean;
}

export function layOutMenu(needs: MenuNeeds): MenuLayout {
  const { page, info } = needs;
  const isWork = info !== null && !info.consolidatedTask.isSimpleTask();
  const isStarted = isWork && info.isStarted && page !== "taskDetails";
  return {
    isOfStop: isPageOfStop(needs),
    // It opens only where the driver works.
    form: info?.isStarted === true,
    signature: isStarted,
    goods: isWork,
    packaging: isWork && needs.canRecordPackaging,
    pictures: isStarted && needs.canTakePictures,
    freightNote: isWork && page === "signature" && needs.canSignFreightNote,
  };
}

function isPageOfStop({ page, info, showsAllPictures }: MenuNeeds): boolean {
  if (page === "photos") return info?.isStarted === true && !showsAllPictures;
  return UIPagesTask.includes(page);
}

/** The place of each page's button, from 1; 0 for the pages that the office hasn't put in order. */
export function orderOfPages({ info, tracksGoods }: MenuNeeds): ReadonlyMap<string, number> {
  const flow = readFlow(info?.task.Details.Flow ?? "", tracksGoods);
  return new Map(taskPages.map((page, number) => [page, flow.indexOf(number) + 1]));
}
