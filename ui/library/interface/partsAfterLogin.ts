import { type Logger, LogLevel } from "../../../lib/base/ILogging";
import { delayMilliseconds } from "../../../lib/helpers/timers";
import type { SessionController } from "../../../lib/library/session/SessionController";
import type { UIControllerBase } from "../../base/UIControllerBase";
import { type PageAfterLogin, type PageProperties, type PagesAfterLogin, pages } from "../../pages";
import type { ActivityController } from "../activities/ActivityController";
import type { RideController } from "../rides/RideController";
import type { TaskController } from "../task/TaskController";

const retryMs = 2000;
const maxTries = 30;

/** What the shell gets once its first page shows. */
export interface PartsAfterLogin extends PageProperties {
  readonly Activities: ActivityController;
  readonly Task: TaskController;
  readonly Ride: RideController;
}

export const fetchPagesAfterLogin = () => import("../../pagesAfterLogin");

/** The controllers come first, and so hear of events and get taps before the pages that ask them. */
export async function makePartsAfterLogin(
  session: SessionController,
  logger: Logger,
): Promise<PartsAfterLogin> {
  const classes = await fetchClasses(logger);
  return {
    Activities: new classes.ActivityController(session),
    Task: new classes.TaskController(session),
    Ride: new classes.RideController(session),
    ...makePages(classes, session),
  };
}

/** Of the `ChatPage` the shell's `PageChat`. */
function makePages(classes: PagesAfterLogin, session: SessionController): PageProperties {
  const names = Object.values(pages).map((page) => page.class);
  const made = names
    .filter((name): name is PageAfterLogin => name in classes)
    .map((name) => [`Page${name.replace(/Page$/, "")}`, new classes[name](session)]);
  return Object.fromEntries(made);
}

/** A line that drops in the middle of a start only delays it. */
async function fetchClasses(logger: Logger, triesLeft = maxTries): Promise<PagesAfterLogin> {
  try {
    return await fetchPagesAfterLogin();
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
