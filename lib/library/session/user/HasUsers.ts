import type { UserController } from "./UserController";
import type { UsersController } from "./UsersController";

/** Who is logged in, and who else works with this device. */
export interface HasUsers {
  readonly User: Pick<
    UserController,
    "CurrentUserOperatorId" | "Item" | "persistSessionData" | "setCurrentTaskId" | "setStartedTaskId"
  >;
  readonly Users: Pick<UsersController, "ByUserId">;
}
