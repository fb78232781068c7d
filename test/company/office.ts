import { make } from "../../lib/helpers/make";
import { EoQVResponsePackagesBalance } from "../../lib/library/lookupTables/EoPackageBalances";
import { EoQVNotifyTasksChanged } from "../../lib/library/tasks/records/EoQVNotifyTasksChanged";
import type { EoTaskDetails } from "../../lib/library/tasks/records/EoTaskDetails";
import type { CompanyServer } from "../../tools/companyServer";

/** The office gives its drivers another plan; who is connected hears of it. */
export function replan({ backEnd, data }: CompanyServer, tasks: EoTaskDetails[] = data.Tasks.Tasks.Items) {
  data.Tasks.Tasks.Items = tasks;
  const notice = make(EoQVNotifyTasksChanged, { Id: 1000 });
  for (const { SendBuffer } of backEnd?.Sessions ?? []) SendBuffer.push(notice);
}

/** From now on the company keeps account of its packaging, and tells whoever asks what its customers have. */
export function keepBalances(server: CompanyServer, balances: object) {
  const { serve } = server;
  server.data.CompanySettings.assign({ VersionKarvo: "2020.2.7.#0" });
  server.serve = (url, body) => {
    const requests = url.includes("/qv/json/") && body ? [JSON.parse(String(body))].flat() : [];
    for (const { type, Id } of requests) {
      if (type !== "RequestPackagesBalance") continue;
      const answer = new EoQVResponsePackagesBalance();
      answer.assign({ ...balances, Id });
      for (const { SendBuffer } of server.backEnd?.Sessions ?? []) SendBuffer.push(answer);
    }
    return serve(url, body);
  };
}
