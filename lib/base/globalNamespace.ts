/** Publishes helpers by name, for a company's own page and for the browser's console. Importing it is enough. */
import { isArray } from "../helpers/array";
import { _kvoNS, globalObject } from "../helpers/context";
import { registeredFields } from "../helpers/fieldRegistry";
import {
  androidMajorVersion,
  androidMinorVersion,
  canUseScrollViewer,
  canUseScrollViewerAlternative,
  isNativeShell,
} from "../helpers/platform";
import {
  copyObjectProperties,
  copyObjectProperty,
  parseJson,
  stringifyToJson,
} from "../helpers/serialization";
import { sortCollection } from "../helpers/sorting";
import { isNullEmptyOrWhiteSpace, isNullOrUndefined, strPadLeft, trim } from "../helpers/strings";
import { registeredEntities } from "./entityRegistry";

// Puts the function itself on the global object, so a script that imports nothing can reach the
// namespaces below.
globalObject._kvoNS = _kvoNS;

// These keys are what outside scripts call: renaming one breaks them, and `sortCollection` is
// reachable here only as `quicksort`.
Object.assign(_kvoNS("kvo.helpers"), {
  androidMajorVersion,
  androidMinorVersion,
  canUseScrollViewer,
  canUseScrollViewerAlternative,
  copyObjectProperties,
  copyObjectProperty,
  isArray,
  isNativeShell,
  isNullEmptyOrWhiteSpace,
  isNullOrUndefined,
  parseJson,
  quicksort: sortCollection,
  stringifyToJson,
  strPadLeft,
  trim,
});
// `items` refers to the registry itself and not to a copy, so a change made through it is seen by
// the library too.
_kvoNS("kvo.persistency.entities.registeredFields").items = registeredFields;
_kvoNS("kvo.persistency.entities.registeredEntities").items = registeredEntities;
