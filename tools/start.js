import { provideDependencies, useNoCompany } from "./setup.js";

try {
  const port = Number(process.env.PORT ?? 4173);
  if (!(port > 0 && port < 65536)) throw new Error(`PORT can't be "${process.env.PORT}".`);
  provideDependencies();
  useNoCompany();
  // Loaded only now, since they need the dependencies.
  const { runnerImport } = await import("vite");
  const { serveApp } = await import("./serve.js");
  /** @type {{ module: typeof import("./companyServer.ts") }} */
  const { module } = await runnerImport("./tools/companyServer.ts", { envDir: false });
  const company = await module.startForApp();
  const { address } = await serveApp(port);
  // Without these the process ends before it can clear up.
  for (const end of ["SIGINT", "SIGTERM", "SIGHUP"]) process.once(end, () => process.exit());
  console.log(`Open ${address}\n${company.describeLogin()}\nCtrl+C stops both.`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
