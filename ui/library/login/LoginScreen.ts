import type { ControllerBase } from "../../../lib/base/ControllerBase";
import type { Logger } from "../../../lib/base/ILogging";
import type { TextTable } from "../../translations/textTable";

export type LoginTexts = TextTable["controllers"]["LoginPage"];

/** The login page as its parts see it. */
export interface LoginScreen
  extends Logger,
    Pick<ControllerBase, "rescheduleTimer" | "cancelTimer" | "runAsync"> {
  /** Read at every use: the driver may change the language. */
  readonly Txt: LoginTexts;
  /** Shows what a part has changed. */
  __setupPanels(): void;
}
