/** What the app uses of the client: imported whole, it would be six times as large. */
export {
  captureEvent,
  captureException,
  captureFeedback,
  captureMessage,
  init,
  setUser,
} from "@sentry/browser";
