import type { HasCompanySettings, HasLongTasks, Session } from "../../base/Session";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import type { LinkPictures } from "./LinkPictures";

/** What the link needs of the session. Each part of the link names the members that it uses. */
export type LinkSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasGlobalSettings &
  HasLongTasks & {
    readonly CompanyId: string;
    readonly FeatureFlags: FeatureFlags;
    readonly Pictures: LinkPictures;
    /** References of requests that are answered at once with an empty answer. */
    readonly requestBlacklist: readonly string[];
  };
