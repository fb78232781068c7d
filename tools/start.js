import { provideDependencies } from "./setup.js";

try {
  provideDependencies();
  // Loaded only now, since they need the dependencies.
  const { runnerImport } = await import("vite");
  const { serveApp } = await import("./serve.js");
  /** @type {{ module: typeof import("./companyServer.ts") }} */
  const { module } = await runnerImport("./tools/companyServer.ts");
  const company = await module.startForApp();
  const { address } = await serveApp("dist", Number(process.env.PORT ?? 4173));
  console.log(`Open ${address}\n${company.describeLogin()}\nCtrl+C stops both.`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
