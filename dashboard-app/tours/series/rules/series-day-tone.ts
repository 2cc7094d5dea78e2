import { type SeriesDay, SeriesDayIssue, SeriesDayState } from "#sdk/gen/orders/v1/series_pb";

export type SeriesDayTone = "normal" | "attention" | "off";

/** How a day of a series shows: as usual, as one to look at, or as one on which nothing is driven. */
export function seriesDayTone({ state, issue }: Pick<SeriesDay, "state" | "issue">): SeriesDayTone {
  if (state === SeriesDayState.HOLIDAY || state === SeriesDayState.SKIPPED) return "off";
  return issue !== SeriesDayIssue.UNSPECIFIED || state === SeriesDayState.KEPT ? "attention" : "normal";
}
