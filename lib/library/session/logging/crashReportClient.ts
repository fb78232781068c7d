/** What the app uses of the client: imported whole, it would be six times as large. */
export {
  captureEvent,
  captureException,
  captureMessage,
  init,
  setUser,
  showReportDialog,
} from "@sentry/browser";
