/**
 * Loads every record of every area, found by the name of its file. Those with a table on the device must be known
 * before the store opens, and the server's messages before it sends one; no import for another reason may decide
 * that.
 */
import "../base/KVOPosition";

import.meta.glob(["./**/{Eo,QVMsg}*.ts", "!**/*.test.ts"], { eager: true });
