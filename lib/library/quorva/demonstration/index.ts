/** All that a demonstration needs. It is fetched when somebody logs in to the simulated company. */
export { demoData } from "./demoData";
export { createMockWebsocket } from "./MockWebsocket";
