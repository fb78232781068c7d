/**
 * Drivers who do anything that a finger can, while the network, the phone and the office do what they like. Nobody
 * knows beforehand what should show, only what must never be: see `RandomWalk`.
 *
 *     SEEDS=1-50 WALK_STEPS=200 npx vitest run test/randomWalk.test.ts   many long walks
 *     WALK_FILE=steps.json npx vitest run test/randomWalk.test.ts             the steps that a failure has printed
 *     WALK_SHRINK=1 ...                          leaves out of a failure's steps all that it doesn't need
 */
import { readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { expect, test } from "vitest";
import type { ZQDataSet } from "../lib/selftest/backEnd/ZQDataSet";
import { Chance } from "../lib/testing/randomPlan";
import { seededRandom, seedsUpTo } from "../lib/testing/seededRandom";
import { CompanyServer } from "../tools/companyServer";
import { useKeptChromium } from "./chromium";
import { connectTo } from "./company/driversApp";
import { recordMessages } from "./company/driversDevice";
import { planDay } from "./company/plannedDay";
import { trustAll, useWebServer } from "./company/webServer";
import { chooseStep } from "./walk/chooseStep";
import { ledgerOfCompany } from "./walk/driversLedger";
import { RandomWalk, type Step } from "./walk/RandomWalk";
import { shrink } from "./walk/shrink";

const { SCREENSHOTS, WALK_FILE, WALK_SHRINK, WALK_STEPS = "32" } = process.env;
const seeds = WALK_FILE ? [0] : seedsUpTo(1);

const web = useWebServer();
const phone = useKeptChromium({ args: trustAll, ignoreHTTPSErrors: true });

test.each(seeds)(
  "nothing goes wrong on the random walk with seed %i",
  { timeout: 3_600_000 },
  async (seed) => {
    const { steps, fault } = await (WALK_FILE
      ? repeat(JSON.parse(readFileSync(WALK_FILE, "utf8")) as Step[])
      : walkByChance(seed));
    if (!fault) return;
    const fails = async (fewer: Step[]) => (await repeat(fewer)).fault !== undefined;
    const needed = WALK_SHRINK ? await shrink(steps, fails) : steps;
    const story = needed.map((step) => JSON.stringify(step)).join(",\n");
    throw new Error(`Seed ${seed}:\n[${story}]\n${fault}`);
  },
);

function walkByChance(seed: number) {
  const chance = new Chance(seededRandom(seed));
  return walk(Number(WALK_STEPS), (_, { screen, isOnline }, company) =>
    chooseStep(chance, screen, company, isOnline),
  );
}

const repeat = (steps: Step[]) => walk(steps.length, (i) => steps[i] as Step);

/** A day of a new driver. Answers which steps he took, and what was wrong after the last one. */
async function walk(
  length: number,
  choose: (i: number, walk: RandomWalk, company: CompanyServer) => Step,
): Promise<{ steps: Step[]; fault?: unknown }> {
  const company = await new CompanyServer().start();
  planStops(company.data);
  const received = recordMessages(company);
  const open = async () => {
    const page = await (await phone.start()).newPage();
    await connectTo(company)(page);
    await page.addInitScript(callNobody);
    await page.goto(web.address);
    return page;
  };
  const driver = new RandomWalk({ company, web, open, kill: phone.kill });
  const steps: Step[] = [];
  try {
    await driver.begin();
    while (steps.length < length) {
      const step = choose(steps.length, driver, company);
      steps.push(step);
      await driver.take(step);
    }
    await driver.end();
    const told = ledgerOfCompany(received, company.data._PhotoUploads, driver.openTasks);
    const difference = `The company has ${JSON.stringify(told)}, the driver did ${JSON.stringify(driver.done)}`;
    expect(told, difference).toEqual(driver.done);
    return { steps };
  } catch (fault) {
    if (SCREENSHOTS) await driver.picture(`${SCREENSHOTS}/walk.png`);
    return { steps, fault };
  } finally {
    // The next one begins with a new phone. What belonged to the killed browser may still write for a moment.
    await phone.kill();
    await rm(phone.folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    web.lost = undefined;
    await company.stop();
  }
}

/** Runs in the page. A computer asks in front of it what to do with a number, and takes no tap until somebody answers. */
function callNobody() {
  const open = window.open.bind(window);
  window.open = (address, ...details) =>
    String(address).startsWith("tel:") ? null : open(address, ...details);
}

/** Of every kind, and each can be begun at once: nobody gets through the questions before a ride by chance. */
function planStops(data: ZQDataSet) {
  planDay(data);
  for (const operator of data.Operators) operator.ActivitiesEnabled = false;
  for (const task of data.Tasks.Tasks.Items) task.RideId = 0;
}
