/*
 * Builds the requests that begin a support conversation and holds on to the start request between
 * attempts. All builders read one shared `basis`, whose ids stay the same until `rejected` draws a
 * new one. The caller compares the held request with the current question through `isSameQuestion`
 * and decides when to drop it.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import type {
  GetSupportConversationDraftPolicyRequestSchema,
  PrepareAttachmentUploadRequestSchema,
  StartSupportConversationRequestSchema,
} from "#sdk/gen/communications/v1/chat_service_pb";
import type { AttachmentType } from "#sdk/gen/communications/v1/messages_pb";

type Basis = { organizationId: string; requestId: string; messageId: string; source: string };

type Question = {
  displayName: string;
  email: string;
  text: string;
  contentFormat?: string;
  attachmentIds?: readonly string[];
  attributes?: Record<string, string>;
  messageAttributes?: Record<string, string>;
};

type Attachment = { fileName?: string; mimeType?: string; attachmentType?: AttachmentType; sizeBytes: number };

/** Whether a request asks this question, with the same files and about the same things. */
export function isSameQuestion(
  { firstMessage, attachmentIds, messageAttributes }: MessageInitShape<typeof StartSupportConversationRequestSchema>,
  question: Question,
): boolean {
  // Both lists must keep the same order, as they are compared as JSON text. The text is trimmed on
  // both sides, so " Hello " equals "Hello". Name, email and `attributes` are left out, so a
  // change in those alone does not make another question. The order of file ids and of attribute
  // keys does count.
  const asked = [firstMessage?.text, attachmentIds, messageAttributes];
  const content = [question.text.trim(), question.attachmentIds ?? [], question.messageAttributes ?? {}];
  return JSON.stringify(asked) === JSON.stringify(content);
}

/** What begins a conversation. A repeated attempt is the same request, so that it begins only once. */
export function createSupportConversationStartRequests(newBasis: () => Basis) {
  let basis = newBasis();
  let started: MessageInitShape<typeof StartSupportConversationRequestSchema> | undefined;
  return {
    draftPolicy: (): MessageInitShape<typeof GetSupportConversationDraftPolicyRequestSchema> => ({
      organizationId: basis.organizationId,
      source: basis.source,
    }),

    // `BigInt` throws on a fraction, so the size is rounded first, and a negative one becomes 0.
    // The size must be finite, since NaN or Infinity would still throw.
    attachment: ({
      sizeBytes,
      ...attachment
    }: Attachment): MessageInitShape<typeof PrepareAttachmentUploadRequestSchema> => ({
      ...attachment,
      organizationId: basis.organizationId,
      sizeBytes: BigInt(Math.max(0, Math.round(sizeBytes))),
    }),

    start(question: Question): MessageInitShape<typeof StartSupportConversationRequestSchema> {
      const { organizationId, requestId, messageId, source } = basis;
      // Only the first question after a rejection is used; later ones get the held request back.
      // Lists and attributes are copied, so later changes to the question do not reach it.
      // `source` comes last and so wins over an attribute of the same name.
      started ??= {
        organizationId,
        requestId,
        messageId,
        displayName: question.displayName,
        email: question.email,
        firstMessage: { text: question.text.trim(), contentFormat: question.contentFormat || "plain_text" },
        attachmentIds: [...(question.attachmentIds ?? [])],
        attributes: { ...question.attributes, source },
        messageAttributes: { ...question.messageAttributes },
      };
      return started;
    },

    /** The platform did not want it so: the next attempt is a new one. */
    rejected(): void {
      // Both have to change together: with the old basis, the next request would carry the refused
      // ids again.
      started = undefined;
      basis = newBasis();
    },
  };
}
