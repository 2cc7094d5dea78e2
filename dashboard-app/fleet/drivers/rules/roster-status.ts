export type RosterStatus = "online" | "busy" | "pending" | "offline";

const WORDS: Record<Exclude<RosterStatus, "offline">, string[]> = {
  online: ["available", "idle", "online", "ready"],
  busy: ["active", "busy", "dispatching", "engaged", "in_transit", "on_trip", "ontrip"],
  pending: ["awaiting", "invited", "pending"],
};
const statuses = new Map(
  Object.entries(WORDS).flatMap(([status, words]) => words.map((word) => [word, status as RosterStatus])),
);

/** The many words for a driver's state, reduced to the four that a roster shows. */
export function toRosterStatus(word: string): RosterStatus {
  return statuses.get(word.trim().toLowerCase().replaceAll("-", "_")) ?? "offline";
}
