/** The task types that every company has. An id that is not here is one of the company's own (`EoTaskTypeEx`). */
export enum TaskTypesIdEx {
  unknown = 0,
  pickup = 1,
  deliver = 2,
  swap = 3,
  return = 4,
  attachContainer = 5,
  detachContainer = 6,
  coupleTrailer = 7,
  decoupleTrailer = 8,
  break = 9,
  rest = 10,
  depotLoad = 11,
  depotUnload = 12,
  depotRideStart = 13,
  depotRideEnd = 14,
  returnLoad = 15,
  returnUnload = 16,
  /** Only on tasks that the app makes itself, to scan what a ride takes along from the depot. */
  depotLoadScanning = 100,
}
