import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";

/** The pages that a driver goes through to complete a stop, as the office numbers them in a task's flow. */
export enum PAGES {
  UNKNOWN = 0,
  TASKFORM = 1,
  SIGNATURE = 2,
  COLLI = 3,
  PHOTOS = 4,
  PACKAGING = 5,
  /** No page is left: the stop can be finished. */
  DONE = 6,
}

/** The page that belongs to each number. */
export const taskPages: readonly string[] = [
  "unknown",
  "taskForm",
  "signature",
  "colli",
  "photos",
  "packaging",
];

/** All that can be in a flow. */
export const RELEVANT_PAGES: readonly PAGES[] = [
  PAGES.TASKFORM,
  PAGES.SIGNATURE,
  PAGES.COLLI,
  PAGES.PHOTOS,
  PAGES.PACKAGING,
];

export const hasFlow = (flow: string) => !isNullEmptyOrWhiteSpace(flow);

/** The pages of a flow such as "1,4,3". A company that doesn't track its goods has no page for them. */
export function readFlow(flow: string, tracksGoods: boolean): PAGES[] {
  const pages = hasFlow(flow) ? flow.split(",").map(Number) : [];
  return pages.filter((page) => tracksGoods || page !== PAGES.COLLI);
}
