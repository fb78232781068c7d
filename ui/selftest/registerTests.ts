/** All in-app tests: a run loads this module, and whoever is imported here has registered his tests. */
import "../../lib/selftest/groups/HelperTests";
import "../../lib/selftest/groups/QuickSortTests";
import "../../lib/selftest/groups/QuorvaTests";
import "../../lib/selftest/groups/SignatureTests";
import "../../lib/selftest/groups/storeTests";
import "./ActivityTests";
import "./ChatTests";
import "./RideTests";

export { runAllTests } from "../../lib/selftest/runner/runAllTests";
export { showTestRun } from "./testRunBar";
export { keepTestScripts } from "./testScripts";
