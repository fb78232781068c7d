/** How a run of the in-app tests goes. */
export interface TestRunOptions {
  /** The run ends after the group with which more tests than this have failed; 1 when missing or 0. */
  StopAfterNrOfFailedTests?: number;
  /** Where the report goes; to the company's test report server when missing. */
  ReportUrl?: string;
  /** Tells this run from others; made up when missing. */
  UnitTestIdentifier?: string;
  /** The next four stand in the report in place of what the device says. */
  Brand?: string;
  Model?: string;
  OS?: string;
  OSVersion?: string;
  /** Leaves out tests that may take longer. */
  SkipTestsWithMaxDurationOverMs?: number;
  /** For work with a debugger. */
  NoTimeouts?: boolean;
}
