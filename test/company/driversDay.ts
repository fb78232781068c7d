import { afterEach, beforeEach } from "vitest";
import type { EoTaskDetails } from "../../lib/library/tasks/records/EoTaskDetails";
import { CompanyServer } from "../../tools/companyServer";
import { useKeptChromium } from "../chromium";
import { dayAtCompany, taskAtCompany } from "./dayRecord";
import { DriverByTouch } from "./driverByTouch";
import { connectTo } from "./driversApp";
import { crashAfter } from "./driversDevice";
import { replan } from "./office";
import { planDay } from "./plannedDay";
import { trustAll, useWebServer } from "./webServer";

/** A driver with the installed web app, his company, and all that can get in their way. */
export function useDriversDay() {
  const web = useWebServer();
  const chromium = useKeptChromium({ args: trustAll, ignoreHTTPSErrors: true });
  let company: CompanyServer;
  let driver: DriverByTouch;

  beforeEach(async () => {
    company = await new CompanyServer().start();
    planDay(company.data);
    driver = new DriverByTouch(company.data, openApp);
  });
  afterEach(() => company.stop());

  async function openApp(time: number) {
    const page = await (await chromium.start()).newPage();
    page.setDefaultTimeout(60_000);
    await page.clock.install({ time });
    await connectTo(company)(page);
    await page.goto(web.address);
    return page;
  }

  /** The server was there all the time, and still knows who is logged in. */
  const breakLines = async (breaking: () => Promise<unknown>) => {
    const { backEnd } = company;
    await breaking();
    web.lost = "";
    reconnect = async () => {
      await company.start();
      company.backEnd = backEnd;
      web.lost = undefined;
    };
  };
  let reconnect: () => Promise<void>;

  const network = {
    goes: () => breakLines(() => company.stop()),
    /** As soon as the company has a message that holds this text, and before the app knows that. */
    goesAfter: (text: string) => breakLines(() => crashAfter(company, text)),
    returns: () => reconnect(),
  };

  const phone = {
    async dies() {
      await driver.hasDoneHisLast();
      await chromium.kill();
      await driver.takesUpWork();
    },
  };

  const server = {
    async restarts() {
      await company.stop();
      await company.start();
    },
  };

  const office = {
    writes: (text: string) => company.backEnd?.sendChatMessage(1, text),

    changes(taskId: number, change: Partial<EoTaskDetails>) {
      Object.assign(company.data.lookupTask(taskId) as EoTaskDetails, change);
      replan(company);
    },

    /** Another stop like this one takes its place. */
    replaces(taskId: number, newTaskId: number) {
      const { Items } = company.data.Tasks.Tasks;
      const former = Items.find((task) => task.TaskId === taskId) as EoTaskDetails;
      const task = Object.assign(former.clone(), { TaskId: newTaskId });
      delete driver.record.tasks[taskId];
      driver.record.tasks[newTaskId] = taskAtCompany(task);
      replan(company, Items.with(Items.indexOf(former), task));
    },
  };

  return {
    get driver() {
      return driver;
    },
    network,
    phone,
    server,
    office,
    barcodesOf: (taskId: number) =>
      company.data.lookupTask(taskId)?.Goods.Items.map(({ Barcode }) => Barcode) ?? [],
    /** As the company has it. */
    atCompany: () => dayAtCompany(company.data),
  };
}
