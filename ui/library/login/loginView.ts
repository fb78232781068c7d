/** The panels of the login page. Each shows the parts of the page that it is given. */
import { html, nothing } from "lit-html";
import { busy, button, errorNotice, progressBar } from "../../helpers/controls";
import { kvoUILib } from "../../kvoUILib";
import type { CertificateOffer } from "./CertificateOffer";
import { certificateInstructions } from "./certificateInstructions";
import type { Field } from "./fields";
import type { LoginForm } from "./LoginForm";
import type { LoginTexts } from "./LoginScreen";
import type { Logoff } from "./Logoff";

/**
 * One look into `marked` decides both the error class and `aria-invalid`, so what is seen and what
 * a screen reader says agree. The input has no value binding, so rendering again leaves what was
 * typed alone. The last argument needs at least an empty object, because only its members have
 * defaults.
 */
export const textField = (
  { marked }: Pick<LoginForm, "marked">,
  id: Field,
  caption: string,
  { type = "text", autocomplete = "off", placeholder = "", enterKey = "next" },
) => html`
  <label class="field ${marked.has(id) ? "error" : ""}">
    ${caption}
    <input
      id=${id}
      type=${type}
      placeholder=${placeholder}
      autocomplete=${autocomplete}
      enterkeyhint=${enterKey}
      autocapitalize="off"
      autocorrect="off"
      spellcheck="false"
      aria-invalid=${marked.has(id)}
    />
  </label>`;

/**
 * `content`, `actions` and `more` take whatever lit-html can render, arrays included. What goes
 * into `more` comes after the actions, outside both boxes; by default nothing is rendered there.
 */
export const panel = (id: string, content: unknown, actions: unknown, more: unknown = nothing) => html`
  <section id=${id} class="loginPanel">
    <div class="content">${content}</div>
    <div class="actions">${actions}</div>
    ${more}
  </section>`;

/**
 * `loginForm` takes these out of their object and hands them to the buttons one by one, so an
 * implementation must not rely on `this`.
 */
interface LoginActions {
  logIn(): void;
  /** Only where the device knows somebody. */
  selectOther: (() => void) | undefined;
  offerTutorial(): void;
}

/**
 * Being shown is only a matter of the class `visible`: the form is rendered either way, so its
 * inputs keep their text while another panel is in front, as long as the caller goes on rendering
 * it.
 */
export function loginForm(
  Txt: LoginTexts,
  form: Pick<LoginForm, "marked" | "failureText">,
  isShown: boolean,
  { logIn, selectOther, offerTutorial }: LoginActions,
) {
  // Without `type` and `enterKey` the field falls back to plain text and a "next" key; the
  // password below, being the last field, asks for "go" instead.
  const user = { placeholder: Txt.UserNamePlaceHolder, autocomplete: "username" };
  const password = {
    placeholder: Txt.PasswordPlaceHolder,
    type: "password",
    autocomplete: "current-password",
    enterKey: "go",
  };
  return html`
    <form id="pnLogin" class="loginPanel onDemand ${isShown ? "visible" : ""}">
      <div class="content">
        <h1>${Txt.TxtEnterLoginData1}</h1>
        <p class="quiet">${Txt.TxtEnterLoginData2}</p>
        ${errorNotice("lbAuthenticationInfo", form.failureText)}
        ${textField(form, "edCompanyId", Txt.CompanyIdLabel, { placeholder: Txt.CompanyIdPlaceHolder })}
        ${textField(form, "edUsername", Txt.UserNameLabel, user)}
        ${textField(form, "edPassword", Txt.PasswordLabel, password)}
      </div>
      <div class="actions">
        ${button("btnPerformLogin", "main", Txt.LoginButtonCaption, logIn)}
        ${
          selectOther
            ? button("btnSelectOtherLogin", "second", Txt.SelectOtherLoginCaption, selectOther, "fa-users")
            : nothing
        }
        ${button("btnTutorialModeLogin", "quiet", Txt.TutorialModeLoginCaption, offerTutorial, "fa-circle-play")}
      </div>
    </form>`;
}

/**
 * The button for more information exists only where `MoreInfoUrl` has text, so `openMoreInfo` is
 * never called with an empty one.
 */
export function tutorialLogin(Txt: LoginTexts, { logIn, goBack }: { logIn(): void; goBack(): void }) {
  const openMoreInfo = () => kvoUILib.openExternalUrl(Txt.MoreInfoUrl);
  return panel(
    "pnLoginTutorialMode",
    html`
      <h1>${Txt.TxtTutorialMode1}</h1>
      <p>${Txt.TxtTutorialMode3}</p>
      <p class="quiet">${Txt.TxtTutorialMode5}</p>`,
    [
      button("btnPerformLoginTutorialMode", "main", Txt.StartTutorialModeCaption, logIn),
      button("btnNormalModeLogin", "second", Txt.EndTutorialModeCaption, goBack),
      Txt.MoreInfoUrl ? button("btnLoginMoreInfo", "quiet", Txt.TxtTutorialMode2, openMoreInfo) : nothing,
    ],
  );
}

/**
 * Shared by the panels for connecting and logging off, so that the identity stands in the same
 * place while one follows the other.
 */
const identified = (caption: string, identity: string) => html`
  <p class="quiet">${caption}</p>
  <h1>${identity}</h1>`;

/** Without a way to cancel while a logoff runs already. */
export function connecting(
  Txt: LoginTexts,
  identity: string,
  certificate: CertificateOffer,
  cancel: (() => void) | undefined,
) {
  // The arrow keeps `certificate` as the receiver; the bare method, handed to the button, would
  // lose its `this`.
  const download = () => certificate.__OnbtnDownloadCertificateClick();
  // A function, so that the instructions are built only when `showsInstructions` asks for them.
  const instructions = () => certificateInstructions(Txt.AndroidCertificateInstructionDetails);
  return panel(
    "pnConnecting",
    html`
      ${identified(Txt.TxtConnecting1, identity)}
      ${busy(Txt.TxtConnecting2)}
      <p class="quiet">${Txt.TxtConnecting3} ${Txt.TxtConnecting4}</p>`,
    [
      cancel ? button("btnPerformLogoff2", "second", Txt.CancelButtonCaption, cancel) : nothing,
      certificate.isMade
        ? button("btnDownloadCertificate", "quiet", Txt.TxtConnecting5, download, "fa-lock")
        : nothing,
    ],
    certificate.showsInstructions
      ? html`<p id="certificateInstallationInstructions">${instructions()}</p>`
      : nothing,
  );
}

/**
 * Each part of the panel hangs on its own flag of `logoff`, read at this rendering; a later change
 * is seen only after rendering again. Both buttons call the same `force`, with different captions:
 * one when the logoff is unanswered, the other when forcing it is offered.
 */
export function loggingOff(Txt: LoginTexts, identity: string, logoff: Logoff) {
  const { sent, total } = logoff.progress;
  const force = () => logoff.force();
  return panel(
    "pnLogoff",
    html`
      ${identified(Txt.TxtLogoff1, identity)}
      ${busy(logoff.isWaiting ? Txt.TxtLogoff3 : Txt.TxtLogoff2)}
      ${logoff.isWaiting ? progressBar(sent, total, Txt.TxtLogoff3) : nothing}
      ${logoff.isOffline ? html`<p>${Txt.TxtLogoffOffline}</p>` : nothing}
      ${logoff.offersForce ? html`<p class="quiet">${logoff.unsent}</p>` : nothing}`,
    [
      logoff.isUnanswered ? button("btnPerformLogoff", "second", Txt.LogoffButtonCaption, force) : nothing,
      logoff.offersForce
        ? button("btnPerformLogoffForce", "second", Txt.ForceLogoffConfirmationCaption, force)
        : nothing,
    ],
  );
}

/**
 * While the logoff runs, the panel has no actions at all, so the driver can't request it a second
 * time from here.
 */
export function tutorialLogoff(Txt: LoginTexts, logoff: Pick<Logoff, "isRunning" | "request">) {
  const heading = html`<h1>${Txt.TxtTutorialLogoff1}</h1>`;
  if (logoff.isRunning) return panel("pnLogoffTutorialMode", [heading, busy(Txt.TxtLogoff2)], nothing);
  const request = () => logoff.request();
  return panel(
    "pnLogoffTutorialMode",
    [heading, html`<p class="quiet">${Txt.TxtTutorialLogoff2}</p>`],
    button("btnPerformLogoffTutorialMode", "main", Txt.LogoffTutorialModeButtonCaption, request),
  );
}
