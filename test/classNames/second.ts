/*
 * Repeats the name Item; the subclass records only its own field.
 */
import { register } from "./register";

class Item {
  @register Parts = 0;
}

export class LargeItem extends Item {
  @register Weight = 0;
}
