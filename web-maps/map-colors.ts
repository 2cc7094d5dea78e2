/** The colour of stops and routes. Maps take colours as values, not as names of the theme. */
export const STOP_COLOR = "#192338";
export const OPEN_STOP_COLOR = "#6B7280";
