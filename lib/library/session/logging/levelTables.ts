import type { ILibControllerLogSettings, LoggingType } from "../../../base/ILogging";

/** A table of log levels, by the name under which the remote log hub knows it. */
export interface LevelTable {
  readonly name: string;
  readonly details: ILibControllerLogSettings;
}

type ReceivedTable = { details?: Record<string, Partial<Record<LoggingType, unknown>> | null> } | null;

/** Changes levels in place, since every controller reads these same tables; what they lack is not added. */
export function changeLevels(tables: readonly LevelTable[], json: string) {
  const received = parse(json);
  if (!Array.isArray(received)) return;
  tables.forEach(({ details }, i) => {
    const newLevels = (received[i] as ReceivedTable)?.details;
    for (const [controllerName, levels] of Object.entries(details)) {
      for (const category of Object.keys(levels) as LoggingType[]) {
        const level = String(newLevels?.[controllerName]?.[category]);
        if (/^\d+$/.test(level)) levels[category] = Number(level);
      }
    }
  });
}

function parse(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}
