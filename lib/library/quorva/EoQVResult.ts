/** The send queues need it too, and they live below this area. */
export { EoQVResult } from "../../base/EoQVResult";
