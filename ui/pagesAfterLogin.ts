/**
 * The classes of all pages but the first, and of the controllers that only they need: a script of its own, which is
 * fetched once the login page shows. So is what cleans markup, which comes from the office only.
 */
export { onlyFormatting } from "./helpers/onlyFormatting";
export { ActivityController } from "./library/activities/ActivityController";
export { ChatPage } from "./library/chat/ChatPage";
export { ContactsPage } from "./library/contacts/ContactsPage";
export { IndexPage } from "./library/index/IndexPage";
export { PicturesPage } from "./library/pictures/PicturesPage";
export { RefuellingStopPage } from "./library/refuellingStop/RefuellingStopPage";
export { RideController } from "./library/rides/RideController";
export { StateInfoPage } from "./library/stateInfo/StateInfoPage";
export { ColliEditingPage } from "./library/task/goods/ColliEditingPage";
export { ColliPage } from "./library/task/goods/ColliPage";
export { ReimbursementPage } from "./library/task/money/ReimbursementPage";
export { PackagingPage } from "./library/task/packaging/PackagingPage";
export { SignaturePage } from "./library/task/signature/SignaturePage";
export { TaskController } from "./library/task/TaskController";
export { TaskDetailsPage } from "./library/task/TaskDetailsPage";
export { TaskFormPage } from "./library/task/TaskFormPage";
export { TasksPage } from "./library/tasks/TasksPage";
