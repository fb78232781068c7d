import { html, nothing } from "lit-html";
import { busy, button, errorNotice, progressBar } from "../../helpers/controls";
import { kvoUILib } from "../../kvoUILib";
import { __OnbtnDownloadCertificateClick, certificateInstructions } from "./certificate";
import { textOf } from "./fields";
import { __OnSelectOtherLogin } from "./knownUsers";
import type { LoginPage } from "./LoginPage";
import { panel, textField } from "./panelParts";
import { passwordChangeView } from "./passwordChangeView";

const otherPanels = {
  pnPasswordChange: passwordChangeView,
  pnLoginTutorialMode: tutorialLogin,
  pnConnecting: connecting,
  pnLogoff: logoff,
  pnLogoffTutorialMode: tutorialLogoff,
};

/** The login form stays in the page all the time, with what the driver has typed. */
export const loginView = (page: LoginPage) => html`
  <form id="pnLogin" class="loginPanel onDemand ${page.panel === "pnLogin" ? "visible" : ""}">
    ${loginForm(page)}
  </form>
  ${page.panel === "pnLogin" ? nothing : otherPanels[page.panel](page)}`;

function loginForm(page: LoginPage) {
  const { Txt, form, Session } = page;
  const selectOther = () => __OnSelectOtherLogin(page);
  const offerTutorial = () => page.offerTutorial(true);
  const user = { placeholder: Txt.UserNamePlaceHolder, autocomplete: "username" };
  const password = {
    placeholder: Txt.PasswordPlaceHolder,
    type: "password",
    autocomplete: "current-password",
    enterKey: "go",
  };
  return html`
    <div class="content">
      <h1>${Txt.TxtEnterLoginData1}</h1>
      <p class="quiet">${Txt.TxtEnterLoginData2}</p>
      ${errorNotice("lbAuthenticationInfo", form.failureText)}
      ${textField(page, "edCompanyId", Txt.CompanyIdLabel, { placeholder: Txt.CompanyIdPlaceHolder })}
      ${textField(page, "edUsername", Txt.UserNameLabel, user)}
      ${textField(page, "edPassword", Txt.PasswordLabel, password)}
    </div>
    <div class="actions">
      ${button("btnPerformLogin", "main", Txt.LoginButtonCaption, () => page.__OnLogin())}
      ${
        Session.Users.Count
          ? button("btnSelectOtherLogin", "second", Txt.SelectOtherLoginCaption, selectOther, "fa-users")
          : nothing
      }
      ${button("btnTutorialModeLogin", "quiet", Txt.TutorialModeLoginCaption, offerTutorial, "fa-circle-play")}
    </div>`;
}

function tutorialLogin(page: LoginPage) {
  const { Txt } = page;
  const openMoreInfo = () => kvoUILib.openExternalUrl(Txt.MoreInfoUrl);
  return panel(
    "pnLoginTutorialMode",
    html`
      <h1>${Txt.TxtTutorialMode1}</h1>
      <p>${Txt.TxtTutorialMode3}</p>
      <p class="quiet">${Txt.TxtTutorialMode5}</p>`,
    [
      button("btnPerformLoginTutorialMode", "main", Txt.StartTutorialModeCaption, () =>
        page.__OnLoginTutorialMode(),
      ),
      button("btnNormalModeLogin", "second", Txt.EndTutorialModeCaption, () => page.offerTutorial(false)),
      Txt.MoreInfoUrl ? button("btnLoginMoreInfo", "quiet", Txt.TxtTutorialMode2, openMoreInfo) : nothing,
    ],
  );
}

function identity(caption: string, { Session, isLoggingIn }: LoginPage) {
  // The session may still be that of the driver before him.
  const [userName, companyId] = isLoggingIn
    ? [textOf("edUsername"), textOf("edCompanyId")]
    : [Session.UserName, Session.CompanyId];
  return html`
    <p class="quiet">${caption}</p>
    <h1>${userName}@${companyId}</h1>`;
}

function connecting(page: LoginPage) {
  const { Txt, Session, logoff } = page;
  const downloadCertificate = () => __OnbtnDownloadCertificateClick(page);
  const instructions = () => certificateInstructions(Txt.AndroidCertificateInstructionDetails);
  return panel(
    "pnConnecting",
    html`
      ${identity(Txt.TxtConnecting1, page)}
      ${busy(Txt.TxtConnecting2)}
      <p class="quiet">${Txt.TxtConnecting3} ${Txt.TxtConnecting4}</p>`,
    [
      Session.LogoffPending
        ? nothing
        : button("btnPerformLogoff2", "second", Txt.CancelButtonCaption, () => logoff.request()),
      page.offersCertificate
        ? button("btnDownloadCertificate", "quiet", Txt.TxtConnecting5, downloadCertificate, "fa-lock")
        : nothing,
    ],
    page.showsCertificateInstructions
      ? html`<p id="certificateInstallationInstructions">${instructions()}</p>`
      : nothing,
  );
}

function logoff(page: LoginPage) {
  const { Txt, logoff } = page;
  const { sent, total } = logoff.progress;
  const force = () => logoff.force();
  return panel(
    "pnLogoff",
    html`
      ${identity(Txt.TxtLogoff1, page)}
      ${busy(logoff.isWaiting ? Txt.TxtLogoff3 : Txt.TxtLogoff2)}
      ${logoff.isWaiting ? progressBar(sent, total, Txt.TxtLogoff3) : nothing}`,
    [
      logoff.isUnanswered ? button("btnPerformLogoff", "second", Txt.LogoffButtonCaption, force) : nothing,
      logoff.offersForce
        ? button("btnPerformLogoffForce", "second", Txt.ForceLogoffConfirmationCaption, force)
        : nothing,
    ],
  );
}

function tutorialLogoff({ Txt, logoff }: LoginPage) {
  const heading = html`<h1>${Txt.TxtTutorialLogoff1}</h1>`;
  if (logoff.isRunning) return panel("pnLogoffTutorialMode", [heading, busy(Txt.TxtLogoff2)], nothing);
  const request = () => logoff.request();
  return panel(
    "pnLogoffTutorialMode",
    [heading, html`<p class="quiet">${Txt.TxtTutorialLogoff2}</p>`],
    button("btnPerformLogoffTutorialMode", "main", Txt.LogoffTutorialModeButtonCaption, request),
  );
}
