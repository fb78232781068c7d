import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";

/** Facts for which a questionnaire asks. Its records stay as received: only the questions know what is in them. */
export class EoQVResponseQuestionnairesProfile extends QuorvaMsgEntityBase {
  @field() Good?: object;
  @field() PackageList?: object;
  @field() UnloadTask?: object;
  /** Not empty, so that the link puts the whole message here. */
  @field() _QVRaw: object = {};

  static new(): EoQVResponseQuestionnairesProfile {
    return new EoQVResponseQuestionnairesProfile();
  }
}
