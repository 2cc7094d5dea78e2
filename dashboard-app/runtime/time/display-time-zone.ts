/** The zone in which the dashboard shows dates and times, unless a record carries its own. */
export const DISPLAY_TIME_ZONE = "Europe/Berlin";
