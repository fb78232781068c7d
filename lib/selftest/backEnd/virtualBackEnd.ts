export { setSimulatedZQState, simulatedZQState, simulateZQRequest } from "./simulateZQRequest";
export { virtualNetwork } from "./virtualNetwork";
export { ZQDataSet } from "./ZQDataSet";
export { ZQStateController } from "./ZQStateController";
