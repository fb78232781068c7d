/*
 * Registers a persisted entity that adds no members of its own.
 */
import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";

@persisted
export class EoConsolidatedTasksState extends PersistedEntityBase {}
