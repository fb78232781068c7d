import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { EoQVResponseActivities } from "./EoActivity";
import { EoQVResponseColorProfile } from "./EoColorProfile";
import { EoQVResponseDialNumbers } from "./EoDialNumber";
import { EoQVResponseLogo } from "./EoLogo";
import { EoQVResponseOperators } from "./EoOperator";
import { EoQVResponseSettingsOperator } from "./EoOperatorSettings";
import { EoQVResponsePackingList } from "./EoPacking";
import { EoQVResponseProblemstatusList } from "./EoProblemState";
import { EoQVResponseCheckBarcodeExist } from "./EoQVResponseCheckBarcodeExist";
import { EoQVResponseQuestionnairesProfile } from "./EoQVResponseQuestionnairesProfile";
import { EoQVResponseTaskTypeExList } from "./EoTaskTypeEx";
import { EoQVResponseTraceTypes } from "./EoTraceType";
import { EoQVResponseVehicles } from "./EoVehicle";

/** By class name, for those who learn only at run time what they ask the server. */
export const referenceAnswers: ReadonlyMap<string, RecordClass<QuorvaMsgEntityBase>> = new Map(
  [
    EoQVResponseActivities,
    EoQVResponseCheckBarcodeExist,
    EoQVResponseColorProfile,
    EoQVResponseDialNumbers,
    EoQVResponseLogo,
    EoQVResponseOperators,
    EoQVResponsePackingList,
    EoQVResponseProblemstatusList,
    EoQVResponseQuestionnairesProfile,
    EoQVResponseSettingsOperator,
    EoQVResponseTaskTypeExList,
    EoQVResponseTraceTypes,
    EoQVResponseVehicles,
  ].map((answer) => [answer.name, answer]),
);
