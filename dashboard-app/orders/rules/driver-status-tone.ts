/** How a driver's own state shows; last part of the keys `internal.assignment.card.status`. */
export type DriverStatusTone = "online" | "busy" | "busyReconnecting" | "reconnecting" | "offline" | "unknown";

const tones = new Map<string, DriverStatusTone>([
  ["available", "online"],
  ["online", "online"],
  ["busy", "busy"],
  ["on_tour", "busy"],
  ["offline", "offline"],
  ["reconnecting", "reconnecting"],
  ["busy_connection_lost", "busyReconnecting"],
]);

/** An old report of somebody at work only says that the connection is lost. */
export function driverStatusTone(status: string, isStale: boolean): DriverStatusTone {
  const tone = tones.get(status.trim().toLowerCase()) ?? "unknown";
  if (!isStale) return tone;
  if (tone === "busy") return "busyReconnecting";
  return tone === "online" ? "reconnecting" : tone;
}
