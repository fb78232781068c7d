/** For a host that loads the library as a whole. The app makes a session of its own, and never loads this one. */
import { kvoLibConstructor } from "./library/kvoLibConstructor";

export default kvoLibConstructor("kvo");
