import type { PageName } from "../../../pages";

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
export const taskPages = ["unknown", "taskForm", "signature", "colli", "photos", "packaging"] as const;

export type FlowPage = Extract<(typeof taskPages)[number], PageName>;
