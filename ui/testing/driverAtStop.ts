import { type MemoryStore, settle } from "../../lib/testing/memorySession";
import { $ } from "../helpers/elements";
import type { PageName } from "../pages";
import { openAtWork } from "./openShell";

const next = ".ui-page.visible .btnTaskNext";

/** A driver who handles his stops by what he sees. Needs `useFakeTime`. */
export async function driverAtStop(store?: MemoryStore) {
  const work = await openAtWork(store);
  const { shell, stops } = work;

  async function tap(selector: string) {
    const [button] = $(selector).all;
    if (!button) throw new Error(`There is no ${selector}`);
    button.click();
    await settle(400);
  }
  const textOf = (selector: string) => $(selector).all[0]?.textContent?.trim() ?? "";

  return {
    ...work,
    tap,

    /** He opens the stop from his list. */
    async open(taskId: number, page: PageName = "taskDetails") {
      stops.Current = stops.byTaskId(taskId);
      shell.CurrentPage = page;
      await settle(400);
    },

    /** The page, and what its button for the next step says; "!" when that waits for him. */
    sees: () =>
      `${shell.CurrentPage}: ${textOf(`${next} .lbTaskNext`)}${$(`${next}.disabled`).length ? "!" : ""}`,
    goOn: () => tap(next),

    /** The title of the question or message before him. */
    reads: () => (shell.Notifications.Showing ? textOf("#notificationHeaderTitle") : ""),
    confirm: () => tap("#btnNotification2"),
    refuse: () => tap("#btnNotification1"),
    async choose(row: string) {
      const rows = $(".entryRow").all;
      rows.find((entry) => entry.textContent?.includes(row))?.click();
      await tap("#btnNotification2");
    },

    async enter(entries: { Name?: string; Signature?: string }) {
      const stop = stops.Current;
      Object.assign(stop?.Storage.Completion ?? {}, entries);
      await stop?.persist();
      await settle(200);
    },
  };
}

export type DriverAtStop = Awaited<ReturnType<typeof driverAtStop>>;
