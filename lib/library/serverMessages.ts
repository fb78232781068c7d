/**
 * All messages that the link knows by their names only: those that the server sends without being asked, and those
 * of other areas that the link makes itself. Nobody else may import them, and then they would not be understood.
 */
import "./chat/EoQVChatMessageRead";
import "./chat/EoQVChatMessageSend";
import "./location/EoQVPos";
import "./lookupTables/EoPackageBalances";
import "./tasks/EoQVNotifyGoodsChanged";
import "./tasks/EoQVNotifyTaskCompletionProcessed";
import "./tasks/EoQVNotifyTasksChanged";
import "./tasks/EoQVResponseTasks";
