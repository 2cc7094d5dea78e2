import { createPlatformClock } from "#sdk/clock";

const clock = createPlatformClock();

/**
 * How late it is at the platform. Whatever the platform has set a time for is compared with this: the computer's own clock may
 * be wrong. That one is for waits and for the age of what the page itself has noted.
 */
export const platformNow = clock.now;
export const platformDate = () => new Date(platformNow());

/** Every request of the pages goes through here, so that the time is known before the first screen. */
export const listenToPlatformClock = clock.listen;
