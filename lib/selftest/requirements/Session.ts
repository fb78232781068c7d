import { settings } from "../../settings";
import { type Preparation, TestRequirementBase } from "../runner/TestRequirementBase";

/** A driver at work, with his data loaded. */
abstract class RunningSession extends TestRequirementBase {
  constructor(
    name: string,
    description: string,
    /** He stays logged in for the next test. */
    private readonly leaveActive: boolean,
  ) {
    super(name, description, [], 30_000, 30_000);
  }

  protected async startAnew(companyId: string, userName: string, password: string, tutorialMode = false) {
    await this.Session.stop();
    // Asked for anew: once this was given up, nobody may be logged in any more.
    const session = this.Session;
    const dataLoaded = session.OnSessionDataLoaded.next();
    await session.start(companyId, userName, password, tutorialMode);
    await dataLoaded;
    await this.delayMilliseconds(1000);
  }

  override async cleanup(): Promise<void> {
    if (!this.leaveActive) await this.Session.stop();
  }
}

export class Session extends RunningSession {
  constructor(
    private readonly companyId: string,
    private readonly userName: string,
    private readonly password = settings.testDriver.password,
    /** Logs him in anew also when he is logged in already. */
    private readonly alwaysCloseActiveSession = false,
    leaveActive = false,
  ) {
    super("New session", "Starts a new session", leaveActive);
  }

  override async prepare(): Promise<Preparation> {
    const { Started, CompanyId, UserName, Password } = this.Session;
    const isLoggedIn =
      Started && CompanyId === this.companyId && UserName === this.userName && Password === this.password;
    if (!isLoggedIn || this.alwaysCloseActiveSession) {
      await this.startAnew(this.companyId, this.userName, this.password);
    }
    return undefined;
  }
}

/** He practises, without a server. */
export class NewTutorialModeSession extends RunningSession {
  constructor(leaveActive = false) {
    super("New tutorialmode session", "Starts a new tutorialmode session", leaveActive);
  }

  override async prepare(): Promise<Preparation> {
    await this.startAnew("company", "user", settings.testDriver.password, true);
    return undefined;
  }
}
