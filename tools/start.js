import { provideDependencies, useNoCompany } from "./setup.js";

try {
  provideDependencies();
  useNoCompany();
  // Loaded only now, since they need the dependencies.
  const { runnerImport } = await import("vite");
  const { serveApp } = await import("./serve.js");
  /** @type {{ module: typeof import("./companyServer.ts") }} */
  const { module } = await runnerImport("./tools/companyServer.ts", { envDir: false });
  const company = await module.startForApp();
  const { address } = await serveApp(Number(process.env.PORT ?? 4173));
  // Without this the process ends before it can clear up.
  process.once("SIGINT", () => process.exit());
  console.log(`Open ${address}\n${company.describeLogin()}\nCtrl+C stops both.`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
