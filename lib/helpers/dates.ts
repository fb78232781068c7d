/** The only place where instants become texts and texts become instants. */
export {
  ageInYears,
  dayMs,
  getDatePartOfDate,
  hourMs,
  lastWholeHourAsUnixUTC,
  replaceDatePartOfISODate,
  stripSecondsPartOfDate,
  stripTimePartOfDate,
  stripTimePartOfUnixTimestamp,
  validateDd_Mm_Yyyy,
} from "./calendarDates";
export * from "./dateTexts";
export {
  currentISODate,
  currentUnixTimestamp,
  isoDateIsValid,
  isoDatesAreEqual,
  isoDateToUnixTimestamp,
  setTimestampIf0OrSmallerToIsoDate,
  unixTimestampToISODate,
} from "./isoDates";
export * from "./isoWeeks";
