/*
 * Builds the timeline entry that stands for a message until the platform has answered. One id
 * serves as id and localId and goes to each attachment's normalizer along with its index; sequence
 * and version start at 0n. The writer's fields are spread in unchanged.
 */
import { platformDate } from "#app/runtime";
import type { MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import { normalizeChatAttachment } from "./normalize-message";
import type { ChatTimelineMessage } from "./timeline-message";

type Writer = Pick<ChatTimelineMessage, "author" | "authorKind" | "actorKey" | "avatarUrl">;

/** A message as its writer sees it until the platform has it. */
export const unsentMessage = (
  id: string,
  text: string,
  attachments: readonly MessageAttachment[],
  writer: Writer,
): ChatTimelineMessage => ({
  id,
  localId: id,
  localStatus: "sending",
  sequence: 0n,
  version: 0n,
  kind: attachments.length > 0 ? "attachment" : "text",
  text,
  contentFormat: "",
  attachments: attachments.map((attachment, index) => normalizeChatAttachment(attachment, index, id)),
  ...writer,
  createdAt: platformDate(),
  isSystem: false,
});
