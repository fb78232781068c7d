/** Whether the in-app tests run; code that must behave differently then reads it here, not from the runner. */
export const testRunState = { IsRunning: false };
