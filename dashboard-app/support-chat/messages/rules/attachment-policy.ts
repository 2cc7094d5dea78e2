/*
 * Decides what files a conversation accepts and how a file is classified. A conversation's policy
 * is first completed with defaults, and each candidate file is then checked against the result
 * together with the number already accepted. The MIME type for that check can come from the file
 * itself or from the ending of its name, and it also determines the attachment type. Two
 * predicates at the end read the moderation state of an attachment.
 */
import { AttachmentType, MessageReleaseStatus } from "#sdk/gen/communications/v1/messages_pb";
import type { ConversationPolicy } from "#sdk/gen/communications/v1/policies_pb";
import type { ChatTimelineAttachment } from "./timeline-message";

/** Which files may be sent in a conversation. */
export type ChatAttachmentPolicy = {
  allowedMimeTypes: string[];
  maxSizeBytes: number;
  maxAttachmentsPerMessage: number;
  enabled: boolean;
};

export type ChatAttachmentCheck =
  { ok: true } | { ok: false; reason: "disabled" | "count" | "mime" | "size"; message: string };

export const BYTES_PER_MB = 1_048_576;

const DEFAULT_POLICY: ChatAttachmentPolicy = {
  allowedMimeTypes: ["image/jpeg", "image/png", "image/webp", "image/heic", "application/pdf"],
  maxSizeBytes: 10 * BYTES_PER_MB,
  maxAttachmentsPerMessage: 5,
  enabled: true,
};

export function resolveChatAttachmentPolicy(policy: ConversationPolicy | undefined): ChatAttachmentPolicy {
  // A missing policy, an empty list and a zero all mean "not set" and give way to the defaults. An
  // explicit false for enabled stays, since only a missing value is replaced there. The list is
  // copied, so changing a result leaves its source alone.
  const { allowedMimeTypes = [], maxSizeBytes = 0n, maxAttachmentsPerMessage = 0, enabled } = policy ?? {};
  return {
    allowedMimeTypes: [...(allowedMimeTypes.length > 0 ? allowedMimeTypes : DEFAULT_POLICY.allowedMimeTypes)],
    maxSizeBytes: maxSizeBytes > 0n ? Number(maxSizeBytes) : DEFAULT_POLICY.maxSizeBytes,
    maxAttachmentsPerMessage:
      maxAttachmentsPerMessage > 0 ? maxAttachmentsPerMessage : DEFAULT_POLICY.maxAttachmentsPerMessage,
    enabled: enabled ?? DEFAULT_POLICY.enabled,
  };
}

/** Whether one more file can go with a message. */
export function checkChatAttachment(
  { enabled, maxAttachmentsPerMessage, allowedMimeTypes, maxSizeBytes }: ChatAttachmentPolicy,
  { mimeType, sizeBytes }: { mimeType: string; sizeBytes: number },
  acceptedCount: number,
): ChatAttachmentCheck {
  // The first failed check decides the reason: a file that is both of a wrong type and too large
  // is reported as "mime".
  if (!enabled) {
    return { ok: false, reason: "disabled", message: "Attachments are disabled for this conversation." };
  }
  // The count excludes the file being checked. With a maximum of 5, counts 0 to 4 pass and 5 is
  // refused.
  if (acceptedCount >= maxAttachmentsPerMessage) {
    return { ok: false, reason: "count", message: `Maximum ${maxAttachmentsPerMessage} attachments per message.` };
  }
  // Only the file's type is lower-cased, so entries of the policy have to be in lower case to
  // match.
  if (!allowedMimeTypes.includes(mimeType.toLowerCase())) {
    return { ok: false, reason: "mime", message: `Unsupported attachment type: ${mimeType}` };
  }
  // A file of exactly the limit still passes; at the default that is 10,485,760 bytes.
  if (sizeBytes > maxSizeBytes) {
    const megabytes = Math.round(maxSizeBytes / BYTES_PER_MB);
    return { ok: false, reason: "size", message: `Attachment exceeds ${megabytes} MB limit.` };
  }
  return { ok: true };
}

const MIME_TYPES_BY_ENDING: Record<string, string> = {
  gif: "image/gif",
  heic: "image/heic",
  heif: "image/heif",
  jpeg: "image/jpeg",
  jpg: "image/jpeg",
  m4a: "audio/mp4",
  mov: "video/quicktime",
  mp3: "audio/mpeg",
  mp4: "video/mp4",
  pdf: "application/pdf",
  png: "image/png",
  webp: "image/webp",
  zip: "application/zip",
};

/** A file's type. Some systems don't know it for photos of phones; then its name tells. */
export function chatFileMimeType({ name, type }: Pick<File, "name" | "type">): string {
  // "IMG.2041.HEIC" gives "heic". The ending matters only when the file has no type of its own.
  const ending = name.split(".").at(-1)?.toLowerCase() ?? "";
  return type || MIME_TYPES_BY_ENDING[ending] || "application/octet-stream";
}

export function chatAttachmentType(mimeType: string): AttachmentType {
  // "application/x-tar" has the subtype "x-tar" and becomes an archive, while "application/pdf" or
  // a type without a slash becomes a document.
  const [family, subtype = ""] = mimeType.toLowerCase().split("/");
  if (family === "image") return AttachmentType.IMAGE;
  if (family === "video") return AttachmentType.VIDEO;
  if (family === "audio") return AttachmentType.AUDIO;
  return /zip|tar|compressed/.test(subtype) ? AttachmentType.ARCHIVE : AttachmentType.DOCUMENT;
}

type ReviewState = Pick<ChatTimelineAttachment, "moderationState" | "quarantined">;

export const isAttachmentRejected = ({ moderationState }: ReviewState): boolean =>
  moderationState === MessageReleaseStatus.REJECTED;

/**
 * Rejection wins over quarantine, so an attachment is never both rejected and under review.
 */
export const isAttachmentUnderReview = ({ moderationState, quarantined }: ReviewState): boolean =>
  moderationState !== MessageReleaseStatus.REJECTED &&
  (quarantined || moderationState === MessageReleaseStatus.PENDING);
