/** The driver of the tutorial. */
export const user = {
  Id: 4,
  CompanyLoginId: "tutorial",
  Username: "t",
  Password: "t",
  LastUIPage: "tasks",
  DarkMode: "Off",
  LastUsedRuzHostIdx: 1,
  FirstRuzEntryConnectionFailureHasOccurred: true,
  LastRuzPackageMD5: "d41d8cd98f00b204e9800998ecf8427e",
  LastRuzUtcTimestamp: "2016-09-06T14:13:16+02:00",
  LastRuzAllowedFailureTimestamp: 1473164529989,
  NrOfRuzFailuresAllowed: 1,
  LastServerActivityTimestamp: 1473164536607,
};
