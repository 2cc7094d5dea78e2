/*
 * Turns loosely filled descriptions of people into the full records that chat requests carry, and
 * turns the participants of a loaded conversation back into a lookup of names. The two directions
 * are independent and share no state.
 */
import type { ChatParticipantNames } from "#app/support-chat/messages";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { ParticipantKind, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";

export type ChatParticipantInput = {
  actorKey: string;
  role?: ParticipantRole;
  identityKind?: ParticipantKind;
  identityId?: string;
  displayName?: string;
  avatarUrl?: string;
  muted?: boolean;
  attributes?: Record<string, string>;
};

/** What the platform takes of people to add. Who has no key cannot be reached and is left out. */
export function toParticipantRecords(inputs: readonly ChatParticipantInput[] = []) {
  // The identity is the part of the key after its first colon: "user:abc:1" gives "abc:1", and a
  // key without a colon gives an empty id. An identityId that is passed in wins.
  return inputs
    .filter(({ actorKey }) => actorKey.trim())
    .map(({ actorKey, role, identityKind, identityId, displayName, avatarUrl, muted, attributes }) => ({
      actorKey,
      role: role ?? ParticipantRole.UNSPECIFIED,
      identityKind: identityKind ?? ParticipantKind.USER,
      identityId: identityId ?? actorKey.split(":").slice(1).join(":"),
      displayName: displayName ?? "",
      avatarUrl: avatarUrl ?? "",
      muted: muted ?? false,
      attributes: attributes ?? {},
    }));
}

export function participantNames({ participants }: Pick<Conversation, "participants">): ChatParticipantNames {
  const names = new Map<string, string>();
  for (const { id, actorKey, displayName, identityId } of participants) {
    const name = displayName.trim() || identityId || "Participant";
    // Both keys lead to the same name, so a lookup works with either; blank ones are skipped.
    for (const key of [actorKey.trim(), id.trim()]) if (key) names.set(key, name);
  }
  return names;
}
