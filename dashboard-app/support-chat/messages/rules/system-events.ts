import type { ChatTimelineMessage } from "./timeline-message";

type SystemEventLabels = { resolved: string; reopened: string; archived: string; trackingLinkGuestJoined?: string };

const EVENT_LABELS: Record<string, keyof SystemEventLabels> = {
  conversation_resolved: "resolved",
  conversation_reopened: "reopened",
  conversation_archived: "archived",
  tracking_link_guest_joined: "trackingLinkGuestJoined",
};

/** What a line of the platform says, in the reader's language where it is a known event. */
export function chatSystemEventText(
  { isSystem, text, attributes }: Pick<ChatTimelineMessage, "isSystem" | "text" | "attributes">,
  labels: SystemEventLabels,
): string {
  const event = attributes?.event_type ?? "";
  const name = isSystem && Object.hasOwn(EVENT_LABELS, event) ? EVENT_LABELS[event] : undefined;
  const label = name && labels[name]?.trim();
  if (!label) return text;
  // What somebody added to the event stands below a blank line.
  const note = text.indexOf("\n\n");
  return note < 0 ? label : label + text.slice(note);
}
