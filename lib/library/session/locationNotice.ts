/** Explains to the driver why the app wants his location all the time, and where he can allow it. */
import { kvouiProxy } from "../../base/kvouiProxy";
import { androidMajorVersion } from "../../helpers/platform";
import type { LocationPermissionStatus } from "../../platform/permissions";
import { keepText, localStore } from "../../platform/storage";
import { webRuntime } from "../../platform/webRuntime";

const shownKey = "backgroundLocationMessageShown";

interface Reactions {
  openSettings(): void;
  requestAlways(): void;
}

interface Notice {
  headerTitle: string;
  content: string;
  /** He may also refuse. */
  choice?: { OKCaption?: string; cancelCaption?: string };
  onOK(): void;
}

export function explainAlwaysLocation(
  allGranted: boolean,
  inBackground: LocationPermissionStatus | undefined,
  reactions: Reactions,
) {
  const notice =
    androidMajorVersion() >= 11
      ? noticeOfNewerSystems(inBackground, reactions)
      : noticeOfOlderSystems(allGranted, reactions);
  if (notice) show(notice);
}

/** Newer systems let the driver allow it only in their settings, to which the request leads him. */
function noticeOfNewerSystems(
  status: LocationPermissionStatus | undefined,
  { openSettings, requestAlways }: Reactions,
): Notice | undefined {
  if (status === "granted") return undefined;
  const headerTitle = text("AllowLocationAlwaysPermissionTitle");
  const explain = (how: string) => `${text("BackgroundLocationRequiredExplanation")}\n\n${text(how)}`;
  if (status !== "deniedForGood") {
    return { headerTitle, content: explain("AllowLocationAlwaysPermissionDescription"), onOK: requestAlways };
  }
  return {
    headerTitle,
    content: explain("AllowLocationAlwaysPermissionDeniedDescription"),
    choice: {
      OKCaption: text("AllowLocationAlwaysPermissionSettingsButton"),
      cancelCaption: texts("NotificationController").DefaultCancelCaption,
    },
    onOK: openSettings,
  };
}

/** Older systems allow it together with the location itself: the driver is told once what it is used for. */
function noticeOfOlderSystems(allGranted: boolean, { requestAlways }: Reactions): Notice | undefined {
  if (allGranted && localStore()?.getItem(shownKey) === "true") return undefined;
  return {
    headerTitle: "Toestemming locatiegebruik",
    content: text("BackgroundLocationRequiredExplanation"),
    onOK() {
      keepText(shownKey, "true");
      if (!allGranted) requestAlways();
    },
  };
}

let shown: { readonly isOpen: boolean } | undefined;

/** Permissions are asked for again and again; the driver reads one explanation at a time. */
function show({ onOK, choice, ...notice }: Notice) {
  const dialogs = kvouiProxy.kvoUiLib().Notifications;
  if (!dialogs || shown?.isOpen) return;
  shown = choice
    ? dialogs.askForConfirmation({ ...notice, ...choice, onConfirmation: onOK })
    : dialogs.showNotification({ ...notice, onMessageRead: onOK });
}

/** As the system's own settings call them, in its language and not in the app's. */
const systemWords: Record<string, Record<string, string>> = {
  en: {
    allowInSettings: "Allow in settings",
    allowAllTheTime: "Allow all the time",
    permissions: "Permissions",
    location: "Location",
  },
  nl: {
    allowInSettings: "Je kunt dit toestaan via de instellingen",
    allowAllTheTime: "Altijd toestaan",
    permissions: "Rechten",
    location: "Locatie",
  },
  de: {
    allowInSettings: "Du kannst das in den Einstellungen zulassen",
    allowAllTheTime: "Immer zulassen",
    permissions: "Berechtigungen",
    location: "Standort",
  },
  cs: {
    allowInSettings: "Povolit ho můžete v nastavení",
    allowAllTheTime: "Povolit vždy",
    permissions: "Oprávnění",
    location: "Poloha",
  },
};

const texts = (group: string) => kvouiProxy.kvoUiLib().TxtAll?.controllers[group] ?? {};

function text(key: string): string {
  const words = systemWords[webRuntime().language.slice(0, 2)] ?? systemWords.nl;
  const template = texts("SessionController")[key] ?? "";
  return template.replace(/%(\w+)%/g, (placeholder, name) => words?.[name] ?? placeholder);
}
