import { UIControllerBase } from "../../base/UIControllerBase";

/** NOT BUILT YET. */
export class ActivityController extends UIControllerBase<"ActivityController"> {}
