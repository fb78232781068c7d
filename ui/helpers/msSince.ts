/** How long ago a moment was. Never negative, although the phone's clock may have been set back meanwhile. */
export const msSince = (moment: number) => Math.abs(Date.now() - moment);
