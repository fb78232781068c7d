/*
 * Checks which buttons the menu offers on a page, and in which place the pages stand. Both tests
 * start from a stop in progress for which the company allows everything, and change only what a
 * case is about.
 */
import { expect, test } from "vitest";
import type { PageName } from "../../../pages";
import { layOutMenu, type MenuNeeds, orderOfPages } from "./menuLayout";
import type { ITaskStateInfo } from "./taskStateInfo";

/**
 * The cast hides that only these few fields of the stop exist; whatever else the layout comes to
 * read must be added here.
 */
const needsOn = (page: PageName, { isStarted = true, isBreak = false, flow = "" } = {}): MenuNeeds => ({
  page,
  info: {
    isStarted,
    consolidatedTask: { isSimpleTask: () => isBreak },
    task: { Details: { Flow: flow } },
  } as ITaskStateInfo,
  tracksGoods: true,
  canTakePictures: true,
  canRecordPackaging: true,
  canSignFreightNote: true,
  showsAllPictures: false,
});

/**
 * The names come in the order in which layOutMenu builds its result, so the expected texts depend
 * on that order too.
 */
const shownOn = (needs: MenuNeeds) =>
  Object.entries(layOutMenu(needs))
    .filter(([, isShown]) => isShown)
    .map(([name]) => name)
    .join(" ");

test.each<[MenuNeeds, shown: string]>([
  [needsOn("taskForm"), "isOfStop form signature goods packaging pictures"],
  [needsOn("signature"), "isOfStop form signature goods packaging pictures freightNote"],
  [needsOn("taskDetails"), "isOfStop form goods packaging"],
  [needsOn("colli", { isStarted: false }), "isOfStop goods packaging"],
  [needsOn("taskForm", { isBreak: true }), "isOfStop form"],
  [
    { ...needsOn("taskForm"), canTakePictures: false, canRecordPackaging: false },
    "isOfStop form signature goods",
  ],
  [{ ...needsOn("photos"), info: null, showsAllPictures: true }, ""],
  [{ ...needsOn("tasks"), info: null }, ""],
])("a page offers what its stop and the company want: %#", (needs, shown) => {
  expect(shownOn(needs)).toBe(shown);
});

test("the pages stand in the order in which the office wants them", () => {
  // Without goods tracking the 3 drops out of the flow, so colli falls from place 3 to 0 while
  // photos keeps place 2.
  const order = (tracksGoods: boolean) =>
    Object.fromEntries(orderOfPages({ ...needsOn("taskForm", { flow: "1,4,3" }), tracksGoods }));
  expect(order(true)).toMatchObject({ taskForm: 1, photos: 2, colli: 3, signature: 0, packaging: 0 });
  expect(order(false)).toMatchObject({ taskForm: 1, photos: 2, colli: 0 });
});
