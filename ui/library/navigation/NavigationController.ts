import { UIControllerBase } from "../../base/UIControllerBase";

/** NOT BUILT YET. */
export class NavigationController extends UIControllerBase<"NavigationController"> {}
