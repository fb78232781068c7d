/*
 * Holds three requirements for one task as integers and passes on the enums that give them
 * meaning, so that users of the record can import both from here.
 */
import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";
import {
  MandatoryFillOption,
  ScanContinueWhileIncompleteOption,
} from "../../session/companySettings/options";

export { MandatoryFillOption, ScanContinueWhileIncompleteOption };

export enum MandatoryPhotoForTaskOption {
  NotMandatory = 0,
  Mandatory = 1,
}

/** What one task asks of the driver before he may complete it. */
@persisted
export class EoTaskSettings extends EntityBase {
  /**
   * The defaults ask nothing of the driver; a new record stays that lenient until stricter values
   * are set.
   */
  @field("int") PhotoMandatoryForTaskCompletion = MandatoryPhotoForTaskOption.NotMandatory;
  @field("int") MandatoryFillPopOrPod = MandatoryFillOption.NoRequirements;
  @field("int") ScanContinueWhileIncomplete = ScanContinueWhileIncompleteOption.DoNothing;
}
