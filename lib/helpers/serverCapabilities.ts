/*
 * Turns version numbers into named yes-or-no questions about a server. A gate is made from its
 * bounds first and handed the version later, so callers need not know a threshold.
 */
import { isNullEmptyOrWhiteSpace } from "./strings";
import { compareVersions } from "./version";

/** Whether a server of the given version can do something. */
type Gate = (version: string) => boolean;

/**
 * The threshold itself already passes.
 */
const since =
  (threshold: string): Gate =>
  (version) =>
    compareVersions(version, threshold) >= 0;

/**
 * The first version is inside, the end is not: from 2019.4.129 up to 2020.1.0, the latter is
 * refused.
 */
const between =
  (first: string, end: string): Gate =>
  (version) =>
    since(first)(version) && !since(end)(version);

export const quorvaSupportsActivities = since("2014.1.0.#0");
export const quorvaSupportsUploadTypes = since("2014.3.0.#0");
export const quorvaSupportsScanLocationData = since("2014.4.0.#0");
export const quorvaSupportsCustomTaskTypes = since("2015.1.0.#0");
export const quorvaSupportsRefuellingStops = since("2015.1.0.#0");
export const quorvaHasStorePositionFix = since("2015.1.8.#0");
export const quorvaSupportsMultiOperatorUploads = since("2016.3.0.#0");
export const quorvaSupportsRides = since("2017.3.0.#0");
export const quorvaSupportsTraceTypes = since("2019.1.31.#0");
export const quorvaSupportsRegistrationEmballage = since("2020.1.54.#0");
export const quorvaSupportsPackageBalances = since("2020.2.7.#0");
export const quorvaSupportsQuestionnaires = since("2020.2.27.#0");
/** From the phone's own location service. */
export const quorvaTakesPositionsOfService = since("2020.4.32.#0");
export const quorvaSupportsTraceTypeIdUnknown = since("2022.1.52.#0");

export function quorvaHasSequenceFix(version: string | null | undefined): boolean {
  // A missing version counts as having the fix, and asking that first keeps null away from the
  // comparison.
  return isNullEmptyOrWhiteSpace(version) || since("2015.4.0.#0")(version as string);
}

/** Two older release lines received it as well. */
export const quorvaSupportsLargeOrderedBy: Gate = (version) =>
  since("2020.1.57.#0")(version) ||
  between("2019.4.129.#0", "2020.1.0.#0")(version) ||
  between("2019.3.151.#0", "2019.4.0.#0")(version);
