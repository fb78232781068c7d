import type { PartsAfterLogin } from "./library/interface/partsAfterLogin";
import type { UILibrary } from "./library/interface/UILibrary";

export type Shell = UILibrary & PartsAfterLogin;

/**
 * The interface's shell, through which its parts find one another. It exists from the app's start on, but not
 * yet while modules load and constructors run: read it where something happens.
 */
export let kvoUILib: Shell;

/** Called once, by the app's entry; tests put a shell of their own here. */
export function setShell(shell: UILibrary) {
  // It gets them while it starts.
  kvoUILib = shell as Shell;
}
