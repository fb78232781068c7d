/*
 * Checks the decision about the one button for the next step, with tables of stops and the
 * expected label. The cases for a stop in progress pass through next, which builds the situation,
 * and shown, which condenses the answer into a short text such as "colli! refuse". Separate tables
 * cover stops with a flow, stops without one and stops on which nobody works yet.
 */
import { expect, test } from "vitest";
import type { PageName } from "../../../pages";
import {
  determineActionStarted,
  determineActionsNotStarted,
  type NextStep,
  offersProblem,
  type Step,
} from "./nextStep";
import type { ITaskStateInfo } from "./taskStateInfo";

/**
 * The flow ends up in the task's details and flowIndex in the situation; the other facts are laid
 * over the stop itself.
 */
type Facts = Partial<ITaskStateInfo> & { flow?: string; flowIndex?: number };

/** A stop on which nothing is missing, but for what a case is about. */
const infoOn = (currentPage: PageName, { flow = "", ...facts }: Facts = {}) =>
  ({
    currentPage,
    task: { Details: { Flow: flow } },
    haveScans: !facts.missingScans && !facts.scanWarning,
    haveAllData: true,
    ...facts,
  }) as ITaskStateInfo;

/**
 * What is given as device comes last, so it can switch off goods tracking or the camera.
 */
const next = (page: PageName, { flowIndex = 0, ...facts }: Facts, device = {}) =>
  determineActionStarted({
    info: infoOn(page, facts),
    tracksGoods: true,
    canTakePictures: true,
    flowIndex,
    ...device,
  });

/** What the button says, and "!" where it waits for the driver to do something first. */
const shown = ({ says, does, unscannedGoods }: NextStep) =>
  `${says}${does ? "" : "!"}${unscannedGoods ? ` ${unscannedGoods}` : ""}`;

// On photos in "1,4,3" the search goes on at index 2: with unscanned goods that is colli,
// otherwise it is passed and the flow is at its end. A mandatory page outside the flow has index
// -1 there, which is why it comes before any page that follows, as photos does in "1,5".
test.each<[flow: string, page: PageName, Facts, expected: string]>([
  ["1,4,3", "taskDetails", {}, "taskForm"],
  ["1,4,3", "taskForm", {}, "photos"],
  ["1,4,3", "photos", { haveScans: false }, "colli"],
  ["1,4,3", "photos", {}, "finish"],
  ["1,4,3", "colli", {}, "finish"],
  // The form is behind the driver, also when he looks at something else meanwhile.
  ["1,4", "packaging", { flowIndex: 1 }, "photos"],
  ["1,4", "taskDetails", { flowIndex: 2 }, "taskForm"],
  // Mandatory on a page of the flow: when the driver is there.
  ["2,1", "signature", { missingSignature: true }, "taskForm!"],
  ["2,1", "taskForm", { missingSignature: true }, "signature"],
  ["1,2", "taskDetails", { missingSignature: true }, "taskForm"],
  ["1", "taskForm", { missingName: true }, "finish!"],
  // Mandatory elsewhere: before the next page of the flow.
  ["1", "taskForm", { missingSignature: true }, "signature"],
  ["1,5", "taskForm", { missingPicture: true }, "photos"],
  ["4,1", "photos", { missingPicture: true }, "taskForm!"],
  // Unscanned goods
  ["1,2,3", "colli", { missingScans: true }, "colli! refuse"],
  ["1,3", "colli", { scanWarning: true }, "finish! ask"],
  ["1", "taskForm", { scanWarning: true }, "colli"],
])("in the flow %s, on %s with %o, the button offers %s", (flow, page, facts, expected) => {
  expect(shown(next(page, { flow, ...facts }))).toBe(expected);
});

// Several lacks are dealt with in a fixed order: picture, scans, name, signature. So the packaging
// page with both name and signature missing leads to the form first. A mere scan warning doesn't
// block the goods page; it keeps "finish" and adds the question.
test.each<[page: PageName, Facts, expected: string]>([
  ["taskDetails", {}, "taskForm"],
  ["taskDetails", { missingPicture: true }, "taskForm"],
  ["taskDetails", { missingSignature: true }, "signature"],
  ["taskForm", {}, "finish"],
  ["taskForm", { missingName: true }, "taskForm!"],
  ["packaging", { missingName: true, missingSignature: true }, "taskForm"],
  ["taskForm", { missingPicture: true, missingScans: true }, "photos"],
  ["photos", { missingPicture: true }, "photos!"],
  ["taskForm", { missingScans: true }, "colli"],
  ["taskForm", { scanWarning: true }, "colli"],
  ["colli", { missingScans: true, missingName: true }, "colli! refuse"],
  ["colli", { scanWarning: true }, "finish ask"],
])("without a flow, on %s with %o, the button offers %s", (page, facts, expected) => {
  expect(shown(next(page, facts))).toBe(expected);
});

test("a page on which nothing can be done is passed for good", () => {
  // After the form at index 0, photos at 1 falls away without a camera and colli at 2 because all
  // is scanned, which leaves the signature at 3. The returned index lets the caller go on from
  // there.
  const withoutCamera = next("taskForm", { flow: "1,4,3,2", haveScans: true }, { canTakePictures: false });
  expect(withoutCamera).toMatchObject({ says: "signature", flowIndex: 3 });
  const withoutTracking = { tracksGoods: false };
  expect(shown(next("taskForm", { flow: "1,3", scanWarning: true }, withoutTracking))).toBe("finish");
  // Without tracking, even the goods page itself asks nothing about unscanned goods.
  expect(shown(next("colli", { scanWarning: true }, withoutTracking))).toBe("finish");
});

// A preview is decided before anything else, so a stop that isn't accepted yet offers no "accept"
// there.
test.each<[state: object, outlook: object, Step]>([
  [{}, {}, "accept"],
  [{ IsAccepted: true }, {}, "start"],
  [{ IsAccepted: true, IsCompleted: true }, {}, "change"],
  [{}, { isPreview: true, hasNextStop: true }, "nextStop"],
  [{ IsAccepted: true }, { isPreview: true }, "taskList"],
])("at a stop %o, with %o, on which nobody works now, the button offers %s", (state, outlook, step) => {
  const info = { task: state } as ITaskStateInfo;
  const all = { isPreview: false, hasNextStop: false, canStart: true, ...outlook };
  expect(determineActionsNotStarted(info, all)).toEqual({ says: step, does: step });
});

test("a stop whose turn has not come says so", () => {
  const info = { task: { IsAccepted: true } } as ITaskStateInfo;
  const outlook = { isPreview: false, hasNextStop: true, canStart: false };
  // The label stays "start" but does nothing; that there is a next stop counts only in a preview.
  expect(determineActionsNotStarted(info, outlook)).toEqual({ says: "start", does: null });
});

// Each refused case differs from the first one in a single fact, so each condition is tested by
// itself.
test.each<[page: PageName, isSimple: boolean, isFake: boolean, offered: boolean]>([
  ["taskForm", false, false, true],
  ["taskForm", true, false, false],
  ["taskForm", false, true, false],
  ["signature", false, false, false],
  ["photos", false, false, false],
])("on %s (break: %s, made by the app: %s) a problem can be reported: %s", (page, simple, fake, offered) => {
  const stop = { isSimpleTask: () => simple, isFakeTask: () => fake };
  expect(offersProblem({ currentPage: page, consolidatedTask: stop } as ITaskStateInfo)).toBe(offered);
});
