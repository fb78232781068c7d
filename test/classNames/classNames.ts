import "./first";
import "./second";

export { names } from "./register";
