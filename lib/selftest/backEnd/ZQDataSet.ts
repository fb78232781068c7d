import { currentUnixTimestamp, isoDateIsValid, isoDateToUnixTimestamp } from "../../helpers/dates";
import type { EoQVActivityChanged } from "../../library/activityEngine/EoQVActivityChanged";
import type { EoChatMessage } from "../../library/chat/EoChatMessage";
import type { EoQVPos } from "../../library/location/EoQVPos";
import type { EoActivity } from "../../library/lookupTables/EoActivity";
import type { EoQVResponseColorProfile } from "../../library/lookupTables/EoColorProfile";
import type { EoDialNumber } from "../../library/lookupTables/EoDialNumber";
import type { EoQVResponseLogo } from "../../library/lookupTables/EoLogo";
import type { EoPacking } from "../../library/lookupTables/EoPacking";
import type { EoProblemState } from "../../library/lookupTables/EoProblemState";
import type { EoTaskTypeEx } from "../../library/lookupTables/EoTaskTypeEx";
import type { EoTraceType } from "../../library/lookupTables/EoTraceType";
import type { EoVehicle } from "../../library/lookupTables/EoVehicle";
import { EoQVResponseQuestionnaires } from "../../library/questionnaires/EoQVResponseQuestionnaires";
import type { EoQVStoreQuestionnaireAnswer } from "../../library/questionnaires/EoQVStoreQuestionnaireAnswer";
import type { EoQVRefuellingStop } from "../../library/refuellingStop/EoQVRefuellingStop";
import type { EoQVChangeOfRide } from "../../library/rides/EoQVChangeOfRide";
import type { EoQuorvaHost } from "../../library/ruz/EoQuorvaHost";
import type { EoQVResponseSettingsCompany } from "../../library/session/companySettings/EoQVResponseSettingsCompany";
import type { EoQVResponseTasks } from "../../library/tasks/records/EoQVResponseTasks";
import type { EoTaskDetails } from "../../library/tasks/records/EoTaskDetails";
import type { EoTaskGoods } from "../../library/tasks/records/EoTaskGoods";
import type { EoQVTraces } from "../../library/traces/EoQVTraces";
import { defaultCompanySettings } from "./defaultCompanySettings";
import { newGoods } from "./defaultGoods";
import { defaultTasks } from "./defaultTasks";
import * as tables from "./referenceData";
import type { ZQSimulationSettings } from "./ZQSimulationSettings";

/** Decides what the app believes the server can do. */
export const SimulatedZQVersion = "2018.2.3.#67315";

/** A driver as the company knows him. */
export interface ZQOperatorRecord {
  LoginName: string;
  Password: string;
  Name: string;
  OperatorId: number;
  UserId: number;
  VehicleId: number;
  ActivitiesEnabled: boolean;
  CameraEnabled: boolean;
  PackagingEnabled: boolean;
  ScannerEnabled: boolean;
}

/** A picture of a driver. */
export interface ZQPhotoUpload {
  readonly Filename: string;
  readonly Filesize: number;
  readonly UploadType: number;
  /** Of the stop that it shows, with commas between them. */
  TaskIds: string;
  /** What has arrived of it. */
  Content: Uint8Array;
}

/** What a test may bring of its own. */
export interface ZQData {
  Operators: ZQOperatorRecord[];
  /** All tasks of all drivers, and the planned rides. */
  Tasks: EoQVResponseTasks;
  TaskTypes: EoTaskTypeEx[];
  CompanySettings: EoQVResponseSettingsCompany;
  Activities: EoActivity[];
  ColorProfile: EoQVResponseColorProfile;
  DialNumbers: EoDialNumber[];
  Logos: EoQVResponseLogo[];
  PackingList: EoPacking[];
  ProblemStates: EoProblemState[];
  Vehicles: EoVehicle[];
  /** The hosts that the company lookup names. */
  RuzEntries: EoQuorvaHost[];
}

/** The company's data: what the virtual back-end answers with, and what it has received from the drivers. */
export class ZQDataSet implements ZQData {
  Operators: ZQOperatorRecord[];
  Tasks: EoQVResponseTasks;
  TaskTypes: EoTaskTypeEx[];
  CompanySettings: EoQVResponseSettingsCompany;
  Activities: EoActivity[];
  ColorProfile: EoQVResponseColorProfile;
  DialNumbers: EoDialNumber[];
  Logos: EoQVResponseLogo[];
  PackingList: EoPacking[];
  ProblemStates: EoProblemState[];
  Vehicles: EoVehicle[];
  RuzEntries: EoQuorvaHost[];

  /** The app asks for them when the company settings name another set than it has. */
  readonly Questionnaires = new EoQVResponseQuestionnaires();
  /** Each one received, also when it came twice. */
  QuestionnaireAnswers: EoQVStoreQuestionnaireAnswer[] = [];
  /** Here `Inbound` is seen from the office: a driver wrote the text. */
  ChatMessages: EoChatMessage[] = [];
  /** Each one received, also when it came twice. */
  ChangeOfRides: EoQVChangeOfRide[] = [];
  /** Each one received, also when it came twice. */
  Positions: EoQVPos[] = [];
  /** Each one received, also when it came twice. */
  RefuellingStops: EoQVRefuellingStop[] = [];
  /** What the drivers did from when. Each one received, also when it came twice. */
  ActivityChanges: EoQVActivityChanged[] = [];
  /** The scans. Each one received, also when it came twice. */
  Traces: EoQVTraces[] = [];
  /** What a scan can say of a good. */
  TraceTypes: EoTraceType[] = [];
  readonly _PhotoUploads: ZQPhotoUpload[] = [];
  /** The ids that goods have here which drivers added, each by what its device calls it. */
  readonly addedGoods = new Map<string, number>();

  /** The last id given to a good. */
  private nextGoodId?: number;

  /** `callback` may change the finished data, except for the version of the server. */
  constructor(
    private readonly settings: ZQSimulationSettings,
    data: Partial<ZQData> = {},
    callback?: (dataSet: ZQDataSet) => void,
  ) {
    this.Operators = data.Operators ?? tables.defaultOperators();
    this.Tasks = data.Tasks ?? defaultTasks((count) => this.createGoods(count));
    this.TaskTypes = data.TaskTypes ?? tables.defaultTaskTypes();
    this.CompanySettings = data.CompanySettings ?? defaultCompanySettings();
    this.Activities = data.Activities ?? tables.defaultActivities();
    this.ColorProfile = data.ColorProfile ?? tables.defaultColorProfile();
    this.DialNumbers = data.DialNumbers ?? tables.defaultDialNumbers();
    this.Logos = data.Logos ?? tables.defaultLogos();
    this.PackingList = data.PackingList ?? tables.defaultPackingList();
    this.ProblemStates = data.ProblemStates ?? tables.defaultProblemStates();
    this.Vehicles = data.Vehicles ?? tables.defaultVehicles();
    this.RuzEntries = data.RuzEntries ?? tables.defaultRuzEntries(settings.DefaultEndPoint);
    callback?.(this);
    this.CompanySettings.assign({ VersionKarvo: SimulatedZQVersion });
  }

  getNextGoodId(): number {
    this.nextGoodId ??= Math.max(0, ...this.#goods().map((good) => good.GoodId));
    this.nextGoodId += 1;
    return this.nextGoodId;
  }

  createGoods(nrOfGoods: number): EoTaskGoods {
    // The first goods come while there are no tasks yet.
    this.nextGoodId ??= 0;
    return newGoods(Array.from({ length: nrOfGoods }, () => this.getNextGoodId()));
  }

  taskIsToOldToSendToClient({ Completion }: EoTaskDetails): boolean {
    const { CompletedTasksSendTimeoutMinutes: minutes } = this.settings;
    if (!minutes || !isoDateIsValid(Completion.DateTimeEnd)) return false;
    return currentUnixTimestamp() - isoDateToUnixTimestamp(Completion.DateTimeEnd) > minutes * 60_000;
  }

  lookupOperator(loginName: string): ZQOperatorRecord | null {
    return this.Operators.find((operator) => operator.LoginName === loginName) ?? null;
  }

  lookupLogo(logoId: unknown): EoQVResponseLogo | null {
    return this.Logos.find((logo) => logo.LogoId === logoId) ?? null;
  }

  lookupTask(taskId: number): EoTaskDetails | null {
    return this.Tasks.byTaskId(taskId);
  }

  lookupChatMessage(messageId: unknown): EoChatMessage | null {
    return this.ChatMessages.find((message) => message.MessageId === messageId) ?? null;
  }

  lookupFileUpload(filename: string): ZQPhotoUpload | null {
    return this._PhotoUploads.find((upload) => upload.Filename === filename) ?? null;
  }

  #goods() {
    return this.Tasks.Tasks.Items.flatMap((task) => task.Goods.Items);
  }
}
