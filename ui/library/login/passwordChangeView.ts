/*
 * Renders the panel for changing a password from the state of a `PasswordChange`. While that is
 * busy, a busy notice and a cancel button replace the form and its button. Typing in a field lets
 * `PasswordChange` look at the passwords again, and the list of requirements is drawn from its
 * findings at the next rendering.
 */
import { html } from "lit-html";
import { busy, button, errorNotice } from "../../helpers/controls";
import { fillText } from "../../helpers/fillText";
import { textOf } from "./fields";
import type { LoginForm } from "./LoginForm";
import type { LoginTexts } from "./LoginScreen";
import { panel, textField } from "./loginView";
import type { PasswordChange } from "./PasswordChange";
import { allCharacterTypes, requirementsOf } from "./passwordRules";

type Marks = Pick<LoginForm, "marked">;

export function passwordChangeView(Txt: LoginTexts, passwordChange: PasswordChange, marks: Marks) {
  // Read from the login fields at each rendering, so the heading names whoever is entered there.
  const names = { username: textOf("edUsername"), company: textOf("edCompanyId") };
  const heading = html`<h1>${fillText(Txt.TxtChangePassword1, names)}</h1>`;
  const change = () => passwordChange.onPressChangePassword();
  const cancel = () => passwordChange.onPressChangePasswordCancel();
  return panel(
    "pnPasswordChange",
    [heading, passwordChange.isBusy ? busy(Txt.TxtChangePasswordBusy) : form(Txt, passwordChange, marks)],
    [
      passwordChange.isBusy
        ? button("btnChangePasswordCancel", "second", Txt.CancelButtonCaption, cancel)
        : button("btnChangePassword", "main", Txt.ChangePasswordCaption, change),
      button(
        "btnChangePasswordOtherLogin",
        "quiet",
        Txt.SelectOtherLoginCaption,
        () => passwordChange.close(),
        "fa-users",
      ),
    ],
  );
}

function form(Txt: LoginTexts, passwordChange: PasswordChange, marks: Marks) {
  const oldPassword = { type: "password", autocomplete: "one-time-code" };
  const newPassword = { type: "password", autocomplete: "new-password" };
  // Input events bubble, so one listener on the form serves all its password fields.
  return html`
    <form id="passwordChangeForm" @input=${() => passwordChange.updatePasswordRequirements()}>
      <!-- Tells a password manager whose password it is. -->
      <input autocomplete="username" .value=${textOf("edUsername")} hidden />
      <div>
        <h2>${Txt.PasswordRequirementsHeader}</h2>
        ${requirements(Txt, passwordChange)}
      </div>
      <div class="content">
        ${errorNotice("lbPasswordChangeError", passwordChange.errorText)}
        ${textField(marks, "edPasswordOld", passwordChange.oldPasswordLabel, oldPassword)}
        ${textField(marks, "edPasswordNew", Txt.PasswordNewLabel, newPassword)}
        ${textField(marks, "edPasswordNewConfirm", Txt.PasswordNewConfirmLabel, newPassword)}
      </div>
    </form>`;
}

/**
 * The findings mean opposite things: a character type is listed when it is present, a requirement
 * when it is not met. For "truck007" at the standard level, `validatePassword` lists lower case,
 * digit and the character types requirement: two checks, two quiet crosses and an error cross
 * above them.
 */
function requirements(Txt: LoginTexts, { findings, securityLevel }: PasswordChange) {
  const types = allCharacterTypes.map(
    (type) => html`<li>${mark(findings.includes(type), "quiet")}${Txt[type]}</li>`,
  );
  // The character types appear only beneath their requirement, so the low level doesn't show them.
  return html`
    <ul id="passwordRequirementsList">
      ${requirementsOf[securityLevel].map(
        (requirement) => html`
          <li>
            ${mark(!findings.includes(requirement), "error")}${Txt[requirement]}
            ${requirement === "PasswordRequirementCharacterTypes" ? html`<ul>${types}</ul>` : ""}
          </li>`,
      )}
    </ul>`;
}

/**
 * `otherwise` styles the cross only; a check has the class `ok` in either case.
 */
const mark = (isMet: boolean, otherwise: "quiet" | "error") =>
  html`<i class="fas ${isMet ? "fa-check ok" : `fa-xmark ${otherwise}`}"></i>`;
