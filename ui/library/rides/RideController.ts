import { UIControllerBase } from "../../base/UIControllerBase";

/** NOT BUILT YET. */
export class RideController extends UIControllerBase<"RideController"> {}
