import type { UIControllerBase } from "../../base/UIControllerBase";
import { type PagesAfterLogin, pages } from "../../pages";
import type { UILibrary } from "./UILibrary";

const retryMs = 2000;
const maxTries = 30;

/** Makes and starts all pages but the first, and puts them into the shell. */
export async function openPages(shell: UILibrary) {
  const classes = await fetchClasses(shell);
  const names = Object.values(pages).map((page) => page.class);
  const opened = names
    .filter((name): name is keyof PagesAfterLogin => name in classes)
    .map((name) => new classes[name](shell.Session));
  for (const page of opened)
    Object.assign(shell, { [`Page${page.ControllerName.replace(/Page$/, "")}`]: page });
  await initializeAll(opened);
}

/** A line that drops in the middle of a start only delays it. */
async function fetchClasses(shell: UILibrary, triesLeft = maxTries): Promise<PagesAfterLogin> {
  try {
    return await import("../../pagesAfterLogin");
  } catch (error) {
    if (triesLeft <= 1) throw error;
    shell.log(`The pages can't be fetched yet: ${error}`);
    await shell.delayMilliseconds(retryMs);
    return fetchClasses(shell, triesLeft - 1);
  }
}

/** All at once; of an event each hears before those behind it. */
export async function initializeAll(controllers: readonly UIControllerBase[]) {
  await Promise.all(controllers.map(initializeOne));
}

async function initializeOne(controller: UIControllerBase) {
  try {
    await controller.initialize();
  } catch (error) {
    controller.debugLogException("CodeFramework", error, "initialize");
    throw error;
  }
}
