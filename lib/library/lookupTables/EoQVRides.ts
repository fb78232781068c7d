import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { EoRide } from "./EoRide";

/** The planned rides, as they travel with the task list. */
@itemsOf(EoRide)
export class EoQVRides extends ItemCollectionEntityBase<EoRide> {}
