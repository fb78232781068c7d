import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field } from "../../helpers/fieldRegistry";

export enum MandatoryPhotoForTaskOption {
  NotMandatory = 0,
  Mandatory = 1,
}

/** What the completion form must hold. */
export enum MandatoryFillOption {
  NoRequirements = 0,
  NameRequired = 1,
  NameAndSignatureRequired = 2,
}

/** What happens when the driver goes on although goods are not scanned. */
export enum ScanContinueWhileIncompleteOption {
  DoNothing = 0,
  WarnUser = 1,
  Disallow = 2,
}

/** What one task asks of the driver before he may complete it. */
@persisted
export class EoTaskSettings extends EntityBase {
  @field("int") PhotoMandatoryForTaskCompletion = MandatoryPhotoForTaskOption.NotMandatory;
  @field("int") MandatoryFillPopOrPod = MandatoryFillOption.NoRequirements;
  @field("int") ScanContinueWhileIncomplete = ScanContinueWhileIncompleteOption.DoNothing;
}
