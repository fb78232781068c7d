/** Fetches the feature flags of a company and driver, and keeps them for a start without a connection. */
import { buildSettings } from "../../base/buildSettings";
import { KVOError } from "../../base/KVOError";
import { postJsonRequestReturnJsonString } from "../../helpers/ajax";
import { globalObject } from "../../helpers/context";
import { setActiveTags } from "../../helpers/debugLog";
import { deviceFacts } from "../../helpers/platform";
import { keepText, localStore } from "../../platform/storage";
import { settings } from "../../settings";
import { defaultFeatureFlags, type FeatureFlags } from "./featureFlagDefaults";

const storageKey = "featureFlags";
/**
 * Holds for each address by itself, so a fetch may take some 20 seconds when neither answers.
 */
const timeoutMs = 10_000;

/**
 * Replaced as a whole and not changed in place, which leaves `defaultFeatureFlags` as it is.
 */
let flagsInForce: FeatureFlags = defaultFeatureFlags;

export const getFeatureFlags = (): FeatureFlags => flagsInForce;

/**
 * Lays the changes over the flags in force. What they don't name keeps its value:
 * `{"sendPictureTimeoutMs":5}` leaves `sendPictureIntervalMs` at 150,000.
 */
function publish(changes: FeatureFlags): FeatureFlags {
  flagsInForce = { ...flagsInForce, ...changes };
  // For code that can't reach the session.
  globalObject.featureFlags = flagsInForce;
  return flagsInForce;
}

/** Never fails: without an answer the flags stay as they are. */
export async function _fetchFeatureFlags(
  onlyFetchIfNeeded = false,
  companyId = "",
  userName = "",
): Promise<FeatureFlags> {
  const kept = readRecord(localStore()?.getItem(storageKey));
  // Published before the service is asked, so the kept flags already hold during the request and
  // remain if it fails.
  publish(kept ?? {});
  // An empty record counts as nothing kept, and the service is asked after all.
  if (onlyFetchIfNeeded && kept && Object.keys(kept).length) return flagsInForce;

  const flags = publish(await fetchRawFeatureFlags(describeApp(companyId, userName)));
  // Stores the merged flags rather than the bare answer; otherwise a short answer would lose the
  // earlier ones at the next start.
  keepText(storageKey, JSON.stringify(flags));
  // The service's values are unchecked, and anything but a list means no tags.
  setActiveTags(Array.isArray(flags.logTags) ? flags.logTags : []);
  return flags;
}

function describeApp(company: string, user: string) {
  const { platform = "", version = "", model = "" } = deviceFacts() ?? {};
  const { kvoVersion, kvoBuild } = buildSettings;
  return { company, user, kvo: kvoVersion, build: kvoBuild, os: platform, osversion: version, device: model };
}

/** The service's answer, or the flags in force when neither of its addresses gives one. */
export async function fetchRawFeatureFlags(request: Record<string, string>): Promise<FeatureFlags> {
  // A test's flags come before both addresses, so no request is sent.
  if (globalObject.mockFeatureFlags) return globalObject.mockFeatureFlags as FeatureFlags;
  const { featureFlagService, featureFlagFallback } = settings;
  const addresses = {
    main: featureFlagService,
    fallback: featureFlagFallback && `${featureFlagFallback}/kvofeatures.php`,
  };
  // The entries come in the order written above, so the fallback is asked only after the main
  // address has failed or is unset.
  for (const [name, address] of Object.entries(addresses)) {
    if (!address) continue;
    try {
      // Without `await` a rejection would leave the function past this `catch`, and the fallback
      // wouldn't be tried.
      return await ask(address, new URLSearchParams(request));
    } catch (error) {
      console.warn(`fetchFeatureFlags ${name} error`, error);
    }
  }
  return flagsInForce;
}

/**
 * Turns the callbacks into a promise. An answer that is no record rejects just like an error or a
 * timeout, which sends the caller on to the next address.
 */
function ask(url: string, form: URLSearchParams): Promise<FeatureFlags> {
  return new Promise((resolve, reject) => {
    const fail = (_request: unknown, status: string) => reject(new KVOError(status));
    postJsonRequestReturnJsonString({
      url,
      data: form.toString(),
      contentType: "application/x-www-form-urlencoded",
      timeout: timeoutMs,
      success(answer) {
        const flags = readRecord(answer);
        if (flags) resolve(flags);
        else reject(new KVOError(`The answer is no record of flags: ${answer.slice(0, 200)}`));
      },
      error: fail,
      ontimeout: fail,
    });
  });
}

/**
 * Gives undefined for whatever isn't a JSON object. A missing text is parsed as an empty one,
 * which throws; `null` and `[1]` do parse, and are sorted out by the condition. The values inside
 * go unchecked.
 */
function readRecord(text: string | null | undefined): FeatureFlags | undefined {
  try {
    const value: unknown = JSON.parse(text ?? "");
    return typeof value === "object" && value !== null && !Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Lets whoever drives the app for a test decide the flags, from the next fetch on. */
export function initGlobalMockFeatureFlags() {
  globalObject.mockFeatureFlags = undefined;
  globalObject.createMockFeatureFlags = (overrides: FeatureFlags) => {
    // A copy of this moment: flags published later don't alter it.
    globalObject.mockFeatureFlags = { ...flagsInForce, ...overrides };
  };
}

initGlobalMockFeatureFlags();
