import { LogLevel } from "../../../lib/base/ILogging";
import type { EoUser } from "../../../lib/library/session/user/EoUser";
import { $ } from "../../helpers/elements";
import { onKeyBoardEnterInput } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import { type Field, fill, focus, hasFocus, type LoginField, loginFields, textOf } from "./fields";
import type { LoginScreen } from "./LoginScreen";
import { TypedPassword } from "./TypedPassword";

const emptyTexts = {
  edCompanyId: "TxtCompanyIdEmpty",
  edUsername: "TxtUserNameEmpty",
  edPassword: "TxtPasswordEmpty",
} as const satisfies Record<LoginField, string>;

/** What a driver types to log in, and what he is told about it. */
export class LoginForm {
  /** Why the last login failed. */
  failureText = "";
  /** The fields in which something has to be put right, until the driver types in them. */
  readonly marked = new Set<Field>();
  readonly typedPassword = new TypedPassword();
  /** The driver types there, and nothing stood there before: what follows is no other company's or driver's. */
  #begun: LoginField | undefined;

  constructor(private readonly page: LoginScreen & { __OnLogin(): void }) {}

  /** To be called once the fields are there. */
  followInput() {
    for (const field of loginFields) {
      const $field = $(`#${field}`);
      onKeyBoardEnterInput($field, true, () => this.__nextInput());
      $field
        .on("beforeinput", () => {
          if (!textOf(field)) this.#begun = field;
        })
        .on("input", (event) => this.#emptyFollowing(field, event as InputEvent))
        .on("blur", () => {
          this.#begun = undefined;
        });
    }
    $("#edPassword").on("keyup", (event) => this.typedPassword.noteKey(event));
    $("#login").on("keydown", ({ target }) => this.#unmark(target));
    $("#login").on("focusin", ({ target }) => this.#scrollIntoView(target));
  }

  /** Another company has other drivers, and another driver has another password. */
  #emptyFollowing(field: LoginField, { inputType }: InputEvent) {
    // A password manager fills several fields at once, and names no way of typing.
    if (!inputType || field === this.#begun) return;
    for (const following of loginFields.slice(loginFields.indexOf(field) + 1)) fill(following, "");
  }

  #unmark(target: EventTarget | null) {
    const isMarked = target instanceof HTMLInputElement && this.marked.delete(target.id as Field);
    if (isMarked) this.page.__setupPanels();
  }

  /** The keyboard may have come up over it. */
  #scrollIntoView(target: EventTarget | null) {
    if (!(target instanceof HTMLInputElement)) return;
    const scroll = () => target.scrollIntoView({ block: "nearest" });
    this.page.rescheduleTimer("scrollIntoView", 500, scroll);
  }

  /** Goes to the first empty field, or logs in. Answers whether the Enter key may do what it always does. */
  __nextInput(onlyFocus = false): boolean {
    const empty = loginFields.find((field) => !textOf(field));
    if (empty && hasFocus(empty)) return true;
    if (empty) {
      focus(empty);
      return false;
    }
    kvoUILib.Keyboard.removeFocusFromInputControl();
    if (!onlyFocus) this.page.__OnLogin();
    return false;
  }

  /** The credentials, or nothing after telling the driver which one is missing. */
  read() {
    this.forgetFailure();
    const [companyId, userName, password] = loginFields.map(textOf) as [string, string, string];
    this.typedPassword.text = password;
    const empty = loginFields.find((field) => !textOf(field));
    if (!empty) return { companyId, userName, password };
    this.refuse(this.page.Txt[emptyTexts[empty]], empty);
    this.__nextInput();
    return undefined;
  }

  forgetFailure() {
    this.failureText = "";
    for (const field of loginFields) this.marked.delete(field);
  }

  /** Who wants to log in. */
  get identity(): string {
    return `${textOf("edUsername")}@${textOf("edCompanyId")}`;
  }

  refuse(text: string, field?: LoginField) {
    this.failureText = text;
    if (field) this.marked.add(field);
    this.page.__setupPanels();
  }

  fill(companyId: string, userName: string, password: string) {
    fill("edCompanyId", companyId);
    fill("edUsername", userName);
    fill("edPassword", password);
  }

  /** His password must not outlast him. */
  forgetUser({ CompanyLoginId, Username }: EoUser) {
    const isFilledIn = textOf("edCompanyId") === CompanyLoginId && textOf("edUsername") === Username;
    if (isFilledIn) this.fill("", "", "");
  }

  /** All else is known. A dialog that closes gives the focus back first. */
  askForPassword() {
    const focusPassword = () => focus("edPassword");
    this.page.runAsync("Asking for the password", "FlowLogic", LogLevel.Normal, focusPassword);
  }

  /** The driver has a new password. */
  forgetPassword() {
    this.forgetFailure();
    fill("edPassword", "");
  }
}
