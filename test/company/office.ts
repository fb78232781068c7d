import { EoQVNotifyTasksChanged } from "../../lib/library/tasks/EoQVNotifyTasksChanged";
import type { EoTaskDetails } from "../../lib/library/tasks/EoTaskDetails";
import type { CompanyServer } from "../../tools/companyServer";

/** The office gives its drivers another plan; who is connected hears of it. */
export function replan({ backEnd, data }: CompanyServer, tasks: EoTaskDetails[] = data.Tasks.Tasks.Items) {
  data.Tasks.Tasks.Items = tasks;
  const notice = Object.assign(new EoQVNotifyTasksChanged(), { Id: 1000 });
  for (const { SendBuffer } of backEnd?.Sessions ?? []) SendBuffer.push(notice);
}
