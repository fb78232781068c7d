import { type Logger, LogLevel } from "../../../lib/base/ILogging";
import { delayMilliseconds } from "../../../lib/helpers/timers";
import type { SessionController } from "../../../lib/library/session/SessionController";
import type { UIControllerBase } from "../../base/UIControllerBase";
import { type PageProperties, type PagesAfterLogin, pages } from "../../pages";

const retryMs = 2000;
const maxTries = 30;

/** Fetches the classes of all pages but the first and makes the pages: of the `ChatPage` the shell's `PageChat`. */
export async function makePages(session: SessionController, logger: Logger): Promise<PageProperties> {
  const classes = await fetchClasses(logger);
  const names = Object.values(pages).map((page) => page.class);
  const made = names
    .filter((name): name is keyof PagesAfterLogin => name in classes)
    .map((name) => [`Page${name.replace(/Page$/, "")}`, new classes[name](session)]);
  return Object.fromEntries(made);
}

/** A line that drops in the middle of a start only delays it. */
async function fetchClasses(logger: Logger, triesLeft = maxTries): Promise<PagesAfterLogin> {
  try {
    return await import("../../pagesAfterLogin");
  } catch (error) {
    if (triesLeft <= 1) throw error;
    logger.debugLogText("CodeFramework", LogLevel.Normal, `The pages can't be fetched yet: ${error}`);
    await delayMilliseconds(retryMs);
    return fetchClasses(logger, triesLeft - 1);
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
