/*
 * Turns a short script of talkers and lines into stored messages and the conversation that holds
 * them. Sequence numbers, previews, read positions and times are all worked out from the lines, so
 * a caller gives minutes before now and never a date. The lines have to run from oldest to newest,
 * since the first one sets the beginning and the last one the preview.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { type Conversation, ConversationSchema, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { MessageKind, MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { MembershipStatus, ParticipantKind, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { addMinutes } from "./days";
import type { SeedWorld } from "./order-builder";

/** Somebody in a seeded chat. Who has no organization came from outside. */
export type Talker = {
  /**
   * A prefix, a colon and the identity, as in "user:abc". seedChat cuts off the part up to the
   * first colon, so a key without one leaves the identity empty.
   */
  key: string;
  name: string;
  role: ParticipantRole;
  organizationId?: string;
  attributes?: Record<string, string>;
};

/** Who says what, so many minutes before now. */
export type Line = [talker: Talker, minutesAgo: number, text: string];

type Chat = Partial<Pick<Conversation, "kind" | "scope" | "orderId" | "subject" | "attributes">> & {
  id: string;
  organizationId: string;
  talkers: Talker[];
  lines: Line[];
  /** Who has not read the last messages, and how many. */
  unread?: [talker: Talker, count: number][];
};

export function seedChat({ store, now }: SeedWorld, { talkers, lines, unread = [], ...chat }: Chat): void {
  const at = (minutesAgo: number) => timestampFromDate(addMinutes(now, -minutesAgo));
  // Five minutes before the first line; a chat without lines begins 65 minutes ago.
  const begun = at((lines[0]?.[1] ?? 60) + 5);
  for (const [index, [{ key, name, role }, minutesAgo, text]] of lines.entries()) {
    const message = create(MessageSchema, {
      id: `${chat.id}-${index + 1}`,
      conversationId: chat.id,
      sequence: BigInt(index + 1),
      version: 1n,
      type: role === ParticipantRole.SYSTEM ? MessageKind.SYSTEM : MessageKind.TEXT,
      body: { text },
      actor: {
        participantId: `${chat.id}/${key}`,
        role,
        displayName: name,
        isSystem: role === ParticipantRole.SYSTEM,
        actorKey: key,
      },
      createdAt: at(minutesAgo),
      attributes: role === ParticipantRole.AUTOMATION ? { "ai.generated": "true" } : {},
    });
    store.messages.put(message.id, message, chat.id);
  }
  // Without lines all three are undefined, and the fallbacks below give an empty preview and the
  // beginning as the last time.
  const [lastTalker, lastMinutes, lastText] = lines.at(-1) ?? [];
  const conversation = create(ConversationSchema, {
    state: ConversationStatus.ACTIVE,
    createdAt: begun,
    ...chat,
    participants: talkers.map((talker) => {
      // Readers are compared as objects, so unread must hold the very talker that is in talkers;
      // an equal copy would count as having read everything.
      const unreadCount = unread.find(([reader]) => reader === talker)?.[1] ?? 0;
      // With three lines and one unread, the last read sequence is 2. A count above the number of
      // lines would make it negative.
      return {
        id: `${chat.id}/${talker.key}`,
        actorKey: talker.key,
        role: talker.role,
        identityKind: talker.organizationId ? ParticipantKind.USER : ParticipantKind.EXTERNAL,
        identityId: talker.key.split(":").slice(1).join(":"),
        organizationId: talker.organizationId ?? "",
        displayName: talker.name,
        attributes: talker.attributes ?? {},
        status: MembershipStatus.ACTIVE,
        unreadCount,
        lastReadSequence: BigInt(lines.length - unreadCount),
        joinedAt: begun,
      };
    }),
    lastMessagePreview: lastText ?? "",
    lastMessageSenderActorKey: lastTalker?.key ?? "",
    lastMessageSequence: BigInt(lines.length),
    lastMessageAt: lastMinutes === undefined ? begun : at(lastMinutes),
  });
  store.conversations.put(chat.id, conversation, chat.organizationId);
}
