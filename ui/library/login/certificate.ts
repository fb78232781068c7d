/** A company that signs its own server certificate has its drivers install it, when the office tells them to. */
import { androidMajorVersion } from "../../../lib/helpers/platform";
import { webRuntime } from "../../../lib/platform/webRuntime";
import { fillText } from "../../helpers/fillText";
import { kvoUILib } from "../../kvoUILib";
import type { LoginPage } from "./LoginPage";

/** What the phone's own settings call each step. */
const settingNames: Record<string, Record<string, string>> = {
  en: {
    security: "Security",
    encryption: "Encryption & credentials",
    installCertificate: "Install a certificate",
    caCertificate: "CA certificate",
    installAnyway: "Install anyway",
  },
  nl: {
    security: "Beveiliging",
    encryption: "Versleuteling en gegevens",
    installCertificate: "Een certificaat installeren",
    caCertificate: "CA-certificaat",
    installAnyway: "Toch installeren",
  },
  de: {
    security: "Sicherheit",
    encryption: "Verschlüsselung und Anmeldedaten",
    installCertificate: "Ein Zertifikat installieren",
    caCertificate: "CA-Zertifikat",
    installAnyway: "Trotzdem installieren",
  },
  cs: {
    security: "Zabezpečení",
    encryption: "Šifrování a pověření",
    installCertificate: "Instalace certifikátu",
    caCertificate: "Certifikát CA",
    installAnyway: "Přesto nainstalovat",
  },
};

/** In the app's language, with the names of the phone's: the two may differ. */
export function certificateInstructions(text: string, phoneLanguage = webRuntime().language): string {
  const key = phoneLanguage.slice(0, 2).toLowerCase();
  const names = Object.hasOwn(settingNames, key) ? settingNames[key] : settingNames.nl;
  return fillText(text, names ?? {});
}

/** Older phones install the file by themselves once it is opened. */
const mustInstallByHand = () => androidMajorVersion() >= 11;

export function __OnbtnDownloadCertificateClick(page: LoginPage) {
  const { Txt, Session } = page;
  const content = [Txt.AndroidCertificateInstructionExclusive];
  if (mustInstallByHand()) content.push(Txt.AndroidCertificateInstructionMessage);
  kvoUILib.Notifications.askForConfirmation({
    headerTitle: Txt.AndroidCertificateInstructionTitle,
    content: content.join("\n\n"),
    OKCaption: "Download",
    cancelCaption: Txt.CancelButtonCaption,
  }).confirmed(() => {
    kvoUILib.openExternalUrl(Session.Quorva.CertificateAddress);
    page.showsCertificateInstructions = mustInstallByHand();
    page.__setupPanels();
  });
}
