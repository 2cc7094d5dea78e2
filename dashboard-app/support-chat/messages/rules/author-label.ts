/*
 * Works out how the author of a message is named. The message's actor key leads to a participant,
 * whose role becomes a translated label and whose display name is used if it looks personal. Name
 * and role are then joined, unless one is missing or both say the same. The tests for personal
 * names and for tracking link guests are exported for other rules too.
 */
import { type Participant, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import type { useTranslations } from "#ui/environment";
import type { ChatTimelineMessage } from "./timeline-message";

export type ChatTranslator = ReturnType<typeof useTranslations<"chatPresentation">>;

/**
 * An unspecified role has no key and ends as an empty label. The constant literals let the
 * translator check each key.
 */
const ROLE_KEYS = {
  [ParticipantRole.UNSPECIFIED]: undefined,
  [ParticipantRole.CUSTOMER]: "customer",
  [ParticipantRole.DRIVER]: "driver",
  [ParticipantRole.DISPATCHER]: "dispatcher",
  [ParticipantRole.SUPPORT_AGENT]: "supportAgent",
  [ParticipantRole.ADMIN]: "admin",
  [ParticipantRole.SYSTEM]: "system",
  [ParticipantRole.AUTOMATION]: "automation",
} as const;

/**
 * Names are compared trimmed and in lower case, so entries must be written in lower case.
 */
const GENERIC_NAMES = new Set([
  "customer",
  "driver",
  "dispatcher",
  "system",
  "trovela system",
  "trovela support",
  "trovela ops",
  "trovela",
  "support",
  "admin",
]);
const IDENTIFIER = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** Whether a name is a person's, not a role's or an identifier. */
export function isPersonalName(name: string): boolean {
  const trimmed = name.trim();
  return trimmed !== "" && !GENERIC_NAMES.has(trimmed.toLowerCase()) && !IDENTIFIER.test(trimmed);
}

/** Somebody who opened the link with which an order can be followed. */
export const isTrackingLinkGuest = ({ attributes }: Pick<Participant, "attributes">): boolean =>
  attributes["party.kind"] === "tracking_link_guest";

/** What somebody does in a conversation. In one about an order, the customer is who ordered. */
export function participantRoleLabel(
  role: ParticipantRole,
  t: ChatTranslator,
  {
    participant,
    orderConversation = false,
  }: { participant?: Participant | undefined; orderConversation?: boolean } = {},
): string {
  // Comes before the role, so a guest who is listed as a customer is not called the ordering
  // party.
  if (participant && isTrackingLinkGuest(participant)) return t("trackingLinkGuest");
  if (orderConversation && role === ParticipantRole.CUSTOMER) return t("orderingParty");
  const key = ROLE_KEYS[role];
  return key ? t(key) : "";
}

type AuthorOptions = { participants: readonly Participant[]; t: ChatTranslator; orderConversation?: boolean };

/** Who wrote a message: name, role, and both in one line. */
export function chatAuthorLabel(
  { actorKey, author, authorRole, isSystem }: ChatTimelineMessage,
  { participants, t, orderConversation = false }: AuthorOptions,
): { name: string; roleLabel: string; label: string } {
  // Blank keys are excluded, otherwise a message without a key would be credited to the first
  // participant without one.
  const participant = participants.find((entry) => entry.actorKey.trim() !== "" && entry.actorKey.trim() === actorKey);
  // An unspecified role is zero and therefore falsy, so the role on the message takes over.
  const role = participant?.role || authorRole || ParticipantRole.UNSPECIFIED;
  const roleLabel = isSystem ? "" : participantRoleLabel(role, t, { participant, orderConversation });
  // A guest is shown by role alone, even when a display name exists.
  if (!isSystem && participant && isTrackingLinkGuest(participant)) return { name: "", roleLabel, label: roleLabel };
  // The participant's name goes first, but a display name of "Driver" is passed over for a
  // personal author name on the message.
  const name = [participant?.displayName ?? "", author].find(isPersonalName)?.trim() ?? "";
  // Compared without regard to case, so a name equal to its role label appears once.
  const isSame = name.toLowerCase() === roleLabel.toLowerCase();
  const label = name && roleLabel && !isSame ? `${name} · ${roleLabel}` : name || roleLabel;
  return { name, roleLabel, label };
}
