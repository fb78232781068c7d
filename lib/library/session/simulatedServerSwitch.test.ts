import { afterEach, expect, test, vi } from "vitest";
import { globalObject } from "../../helpers/context";
import { settings } from "../../settings";
import type { MockWebsocket } from "../quorva/demonstration/MockWebsocket";
import { simulatedSocket } from "../quorva/simulatedServer";
import { switchSimulatedServer } from "./simulatedServerSwitch";

const { companyId, demoUser } = settings.simulatedServer;
const login = (CompanyId = companyId, UserName = demoUser) => ({ CompanyId, UserName, IsOver: false });

afterEach(async () => {
  await switchSimulatedServer(login("any"));
  globalObject.demoDict = undefined;
});

test("each login to the simulated company finds a new server, and a broken line the same", async () => {
  vi.setSystemTime(new Date(2027, 0, 1, 12));
  const daysOfRides = () => {
    const server = simulatedSocket() as MockWebsocket | undefined;
    return JSON.stringify(server?.getResponse({ type: "RequestTasks" }))
      .match(/2027-01-\d\d/g)
      ?.toSorted()[0];
  };
  const first = login();
  await switchSimulatedServer(first);
  const server = simulatedSocket();
  await switchSimulatedServer(first);
  expect(simulatedSocket()).toBe(server);
  const before = daysOfRides();
  vi.setSystemTime(new Date(2027, 0, 6, 12));
  await switchSimulatedServer(login());
  expect(simulatedSocket()).not.toBe(server);
  expect(daysOfRides()).not.toBe(before);
  vi.useRealTimers();
});

const plan = () =>
  JSON.stringify((simulatedSocket() as MockWebsocket).getResponse({ type: "RequestTasks" })).match(
    /"TaskId":\d+/g,
  );

test("a server that somebody has prepared before the login stays, and has the plan of the demonstration for its user", async () => {
  await switchSimulatedServer(login());
  const demonstration = plan();
  await switchSimulatedServer(login("any"));

  const create = globalObject.createMockWebsocket as () => Promise<MockWebsocket>;
  const prepared = await create();
  await prepared.askQuestions();
  const questions = prepared.getResponse({ type: "RequestQuestionnaires" });
  for (let i = 0; i < 2; i++) await switchSimulatedServer(login());
  expect(simulatedSocket()).toBe(prepared);
  expect(prepared.intervals.size).toBe(1);
  expect(plan()).toEqual(demonstration);
  expect(prepared.getResponse({ type: "RequestQuestionnaires" })).toEqual(questions);
  await switchSimulatedServer(login("any"));
  expect(simulatedSocket()).toBeUndefined();
});

test("whoever comes after a demonstration has the company's usual plan", async () => {
  await switchSimulatedServer(login(companyId, "driver"));
  const usual = plan();
  await switchSimulatedServer(login());
  expect(plan()).not.toEqual(usual);
  await switchSimulatedServer(login(companyId, "driver"));
  expect(plan()).toEqual(usual);
});
