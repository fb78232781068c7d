import { provideDependencies } from "./setup.js";

try {
  provideDependencies();
  // Loaded only now, since it needs the dependencies.
  const { serveApp } = await import("./serve.js");
  const { address } = await serveApp("dist", Number(process.env.PORT ?? 4173));
  console.log(
    `Open ${address}\nThe app has no screens yet, so there is nothing to log in to. Ctrl+C stops it.`,
  );
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
