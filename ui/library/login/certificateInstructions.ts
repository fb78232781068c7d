/*
 * Fills the placeholders of an instruction text with the names that the phone's settings use,
 * chosen by the phone's language and not by that of the text.
 */
import { webRuntime } from "../../../lib/platform/webRuntime";
import { fillText } from "../../helpers/fillText";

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
  // "de-AT" becomes "de": region and case don't count.
  const key = phoneLanguage.slice(0, 2).toLowerCase();
  // "fr" has no entry of its own, so it gets the Dutch names, as does an empty language.
  const names = Object.hasOwn(settingNames, key) ? settingNames[key] : settingNames.nl;
  // Both branches above find an entry; the empty object only serves a type that allows undefined.
  return fillText(text, names ?? {});
}
