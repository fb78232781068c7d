import { settings } from "../../settings";
import { type Preparation, TestRequirementBase } from "../runner/TestRequirementBase";

/** A driver who has logged in, with his data loaded. */
export class Session extends TestRequirementBase {
  constructor(
    private readonly companyId: string,
    private readonly userName: string,
    private readonly password = settings.testDriver.password,
    /** Logs him in anew also when he is logged in already. */
    private readonly alwaysCloseActiveSession = false,
    /** He stays logged in for the next test. */
    private readonly leaveActive = false,
  ) {
    super("New session", "Starts a new session", [], 30_000, 30_000);
  }

  override async prepare(): Promise<Preparation> {
    const { Started, CompanyId, UserName, Password } = this.Session;
    const isLoggedIn =
      Started && CompanyId === this.companyId && UserName === this.userName && Password === this.password;
    if (isLoggedIn && !this.alwaysCloseActiveSession) return undefined;
    await this.Session.stop();
    // Asked for anew: once this was given up, nobody may be logged in any more.
    const session = this.Session;
    const dataLoaded = session.OnSessionDataLoaded.next();
    await session.start(this.companyId, this.userName, this.password);
    await dataLoaded;
    await this.delayMilliseconds(1000);
    return undefined;
  }

  override async cleanup(): Promise<void> {
    if (!this.leaveActive) await this.Session.stop();
  }
}
