/*
 * Gives tests a session whose user and settings controllers are real while its store and tables
 * are fakes. The controllers receive the session itself, and login runs them in a fixed order.
 * Folder deletions and long-running tasks are merely recorded, for a test to read afterwards.
 */
import { EoOperator } from "../library/lookupTables/EoOperator";
import { CompanySettingsController } from "../library/session/companySettings/CompanySettingsController";
import { GlobalSettingsController } from "../library/session/globalSettings/GlobalSettingsController";
import { UserController } from "../library/session/user/UserController";
import { UsersController } from "../library/session/user/UsersController";
import { FakeDataStore } from "./fakeDataStore";
import { FakeSession } from "./fakeSession";
import { fakeTables } from "./fakeTables";

// The fake parts give way to the real ones.
const Bare = FakeSession as unknown as new (
  store: FakeDataStore,
) => Omit<FakeSession, "CompanySettings" | "User">;

/** A session in memory with the real users and settings of the device. "anna" of company "1001" logs in. */
export class DeviceSession extends Bare {
  CompanyId = "1001";
  UserName = "anna";
  Password = "secret";
  /**
   * Fields are filled from top to bottom once super returns, so this must precede the two tables
   * taken from it, as the controllers must precede AllControllers.
   */
  readonly #tables = fakeTables();
  readonly OperatorSettings = this.#tables.OperatorSettings;
  readonly Operators = this.#tables.Operators;
  /**
   * One line per call, in order: deleting the pictures of "1001" adds "photos 1001".
   */
  readonly deletedFolders: string[] = [];
  readonly Pictures = {
    deleteCompanyPictureDir: async (id: string) => this.deletedFolders.push(`photos ${id}`),
  };
  readonly Logos = { deleteCompanyLogoDir: async (id: string) => this.deletedFolders.push(`logos ${id}`) };
  longRunningTasks = 0;

  readonly User = new UserController(this);
  readonly Users = new UsersController(this);
  readonly CompanySettings = new CompanySettingsController(this);
  readonly GlobalSettings = new GlobalSettingsController(this);

  readonly AllControllers = [this.User, this.Users, this.CompanySettings, this.GlobalSettings];

  constructor(store = new FakeDataStore()) {
    super(store);
    this.Operators.Items.push(EoOperator.new({ Cypher: "", LoginName: "anna", OperatorId: 12 }));
  }

  /** As the real session does it once the server has accepted a user; his data are stored then. */
  async login() {
    for (const controller of this.AllControllers) await controller.initialize();
    await this.User.loadSessionData();
    // A user who is already persisted stays as loaded; only a new one is updated and written,
    // before the company settings load.
    if (!this.User.Item.IsPersisted) {
      this.User.updateAuthenticationProperties(true);
      await this.DataStore.persistObject(this.User.Item);
    }
    await this.CompanySettings.loadSessionData();
    await this.CompanySettings.persistSessionData();
    await this.Users.loadSessionData();
    this.OperatorSettings.Item.UserId = this.User.Item.Id;
    return this;
  }

  startLongRunningTask() {
    this.longRunningTasks += 1;
  }

  /**
   * Nothing stops the count at zero: one start and two stops leave -1.
   */
  stopLongRunningTask() {
    this.longRunningTasks -= 1;
  }
}
