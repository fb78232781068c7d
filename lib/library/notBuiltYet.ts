/**
 * Parts of the driver's work that are NOT BUILT YET, each with just what the rest asks of it, so that the session
 * can already drive all its controllers. They store nothing, find nothing and stand in nobody's way. Whoever
 * builds one takes it out of here.
 */
import type { EoTask } from "./tasks/EoTask";

/** What a driver practises on in tutorial mode. */
export const tutorialData = {
  getTasks: (): EoTask[] => [],
};
