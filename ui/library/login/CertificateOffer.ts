import { androidMajorVersion } from "../../../lib/helpers/platform";
import type { QuorvaController } from "../../../lib/library/quorva/QuorvaController";
import { kvoUILib } from "../../kvoUILib";
import type { LoginScreen } from "./LoginScreen";

const timer = "downloadCertificate";
const patienceMs = 15_000;

/** Older phones install the file by themselves once it is opened. */
const mustInstallByHand = () => androidMajorVersion() >= 11;

/** A server whose certificate the phone doesn't know can't be reached, however long the driver waits. */
export class CertificateOffer {
  isMade = false;
  showsInstructions = false;

  constructor(
    private readonly page: LoginScreen,
    private readonly link: Pick<QuorvaController, "TransportStarted" | "CertificateAddress">,
  ) {}

  /** The driver begins to wait for a connection, or no longer does. */
  setWaiting(isWaiting: boolean) {
    this.isMade = false;
    this.showsInstructions = false;
    this.page.cancelTimer(timer);
    if (isWaiting) this.#makeLater();
  }

  #makeLater() {
    this.page.rescheduleTimer(timer, patienceMs, () => {
      // Until the company lookup has answered, nobody knows where to get one.
      if (!this.link.TransportStarted) return this.#makeLater();
      this.isMade = true;
      this.page.__setupPanels();
    });
  }

  __OnbtnDownloadCertificateClick() {
    const { Txt } = this.page;
    const content = [Txt.AndroidCertificateInstructionExclusive];
    if (mustInstallByHand()) content.push(Txt.AndroidCertificateInstructionMessage);
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.AndroidCertificateInstructionTitle,
      content: content.join("\n\n"),
      OKCaption: "Download",
      cancelCaption: Txt.CancelButtonCaption,
    }).confirmed(() => {
      kvoUILib.openExternalUrl(this.link.CertificateAddress);
      this.showsInstructions = mustInstallByHand();
      this.page.__setupPanels();
    });
  }
}
