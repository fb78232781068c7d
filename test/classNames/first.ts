/*
 * Its decorated field records the class's name as the module loads.
 */
import { register } from "./register";

export class Item {
  @register Parts = 0;
}
