import type { AttachmentType, MessageReleaseStatus } from "#sdk/gen/communications/v1/messages_pb";
import type { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";

export type ChatMessageKind = "text" | "attachment" | "system";
export type ChatAuthorKind = "visitor" | "agent" | "bot";

/** The order that a message is about. */
export type ChatOrderContext = {
  orderId: string;
  /** The stops, joined by " → ". */
  label: string;
  statusLabel: string;
};

export type ChatTimelineAttachment = {
  id: string;
  fileName: string;
  mimeType: string;
  previewUrl: string;
  sizeBytes: number;
  bucketKey: string;
  checksum: string;
  quarantined: boolean;
  attributes: Record<string, string>;
  moderationState: MessageReleaseStatus;
  moderationReason: string;
  rawType: AttachmentType;
  kind: "image" | "audio" | "video" | "archive" | "file";
};

/** One entry of a conversation, as every chat of the dashboard shows it. */
export type ChatTimelineMessage = {
  id: string;
  sequence: bigint;
  kind: ChatMessageKind;
  text: string;
  contentFormat: string;
  attachments: ChatTimelineAttachment[];
  author: string;
  authorKind: ChatAuthorKind;
  authorRole?: ParticipantRole;
  isAiHandoff?: boolean;
  orderContext?: ChatOrderContext;
  attributes?: Record<string, string>;
  actorKey: string;
  avatarUrl: string;
  createdAt: Date;
  isSystem: boolean;
  deleted?: boolean;
  version: bigint;
  /** Only on messages that the platform does not have yet. */
  localStatus?: "sending" | "failed";
  localId?: string;
  channel?: string;
  channels?: string[];
  isInternalNote?: boolean;
};

/** Display names by actor key and by participant id. */
export type ChatParticipantNames = ReadonlyMap<string, string>;

const ORDER_ATTRIBUTES = { orderId: "order.id", label: "order.label", statusLabel: "order.status_label" };

/** What a message carries to say which order it is about. */
export function orderContextAttributes({ orderId, label, statusLabel }: ChatOrderContext): Record<string, string> {
  return {
    [ORDER_ATTRIBUTES.orderId]: orderId,
    [ORDER_ATTRIBUTES.label]: label,
    [ORDER_ATTRIBUTES.statusLabel]: statusLabel,
  };
}

export function readOrderContext(attributes: Record<string, string>): ChatOrderContext | undefined {
  const read = (name: string) => attributes[name]?.trim() ?? "";
  const orderId = read(ORDER_ATTRIBUTES.orderId);
  if (!orderId) return undefined;
  return { orderId, label: read(ORDER_ATTRIBUTES.label), statusLabel: read(ORDER_ATTRIBUTES.statusLabel) };
}
