/*
 * Holds a message to support while it is being written and sends it together with its files. Text,
 * order context and page context live in React state and the files in the attachment queue; submit
 * uploads first, then empties the composer, then sends. Because the composer is emptied before the
 * answer is there, somebody can type on meanwhile, and a failure has to join that text with what
 * was not sent. With persistDraft the text is also written to the store under draftScope.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { useRef, useState } from "react";
import { useChatAttachmentQueue } from "#app/support-chat/attachments";
import {
  type ChatAttachmentPolicy,
  type ChatOrderContext,
  chatAttachmentType,
  createSecureRandomId,
  orderContextAttributes,
} from "#app/support-chat/messages";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import type { PrepareAttachmentUploadRequestSchema } from "#sdk/gen/communications/v1/chat_service_pb";
import type { AttachmentType, MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import { assertSupportAttachmentsAvailable, useSupportChatContext } from "../session";
import { keepSupportDraft, readSupportDraft } from "./support-storage";

/** The page from which somebody asks. */
export type SupportPageContext = { title: string; address: string };

export type SupportMessageToSend = {
  text: string;
  attachments: MessageAttachment[];
  attributes: Record<string, string>;
  localId: string;
};

type NewFile = { fileName: string; mimeType: string; attachmentType: AttachmentType; sizeBytes: number };

type ComposerOptions = {
  /** Without one the files wait for the conversation that begins with them. */
  conversationId: string | undefined;
  actorKey: string;
  policy: ChatAttachmentPolicy;
  /** Under which name the text is kept while the panel is closed. */
  draftScope: string;
  persistDraft: boolean;
  orderContext?: ChatOrderContext | undefined;
  pageContext?: SupportPageContext | undefined;
  initialText?: string | undefined;
  /** Asks where a file goes while there is no conversation for it. */
  newFileRequest?: (file: NewFile) => MessageInitShape<typeof PrepareAttachmentUploadRequestSchema>;
  isReady: boolean;
  send: (message: SupportMessageToSend) => Promise<void>;
};

/** What is being written to support, with its files and what it is about. After a failure all of it is there again. */
export function useSupportComposer(options: ComposerOptions) {
  const { conversationId, actorKey, policy, draftScope, persistDraft, isReady, send } = options;
  const { clients, config } = useSupportChatContext();
  // A given initialText wins over a stored draft, and the store is then not read at all.
  const [draft, setDraft] = useState(() =>
    options.initialText ? { text: options.initialText } : persistDraft ? readSupportDraft(draftScope) : { text: "" },
  );
  // Both contexts are taken from the options on the first render only, so one that was dropped or
  // sent does not come back when the parent renders again.
  const [orderContext, setOrderContext] = useState(options.orderContext);
  const [pageContext, setPageContext] = useState(options.pageContext);
  const [isSending, setSending] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const lastFailure = useRef<{ content: string; localId: string }>(undefined);
  const files = useChatAttachmentQueue({
    policy,
    async prepareUpload({ fileName, mimeType, sizeBytes }, signal) {
      assertSupportAttachmentsAvailable(config);
      const file = { fileName, mimeType, attachmentType: chatAttachmentType(mimeType) };
      // The caller's own request replaces the default one completely. It is given the size as a
      // number, whereas the default turns it into the bigint that the message field takes.
      const request = options.newFileRequest?.({ ...file, sizeBytes }) ?? {
        ...file,
        organizationId: SUPPORT_ORGANIZATION_ID,
        conversationId: conversationId ?? "",
        actorKey,
        sizeBytes: BigInt(sizeBytes),
      };
      const answer = await clients.messaging.prepareAttachmentUpload(request, { signal });
      return { uploadUrl: answer.uploadUrl, uploadHeaders: answer.headers, attachment: answer.attachment };
    },
  });

  const prepared = "prepared" in draft ? draft.prepared : undefined;
  // Both sides are trimmed, so adding a space or a line break to the prepared text does not count
  // as an edit.
  const isUnedited = prepared !== undefined && draft.text.trim() === prepared.trim();

  function setText(text: string): void {
    // The prepared text travels along with each change; without it the comparison above would be
    // lost after the first keystroke.
    const next = prepared === undefined ? { text } : { text, prepared };
    setDraft(next);
    if (persistDraft) keepSupportDraft(draftScope, next);
  }

  async function submit(): Promise<void> {
    const text = draft.text.trim();
    // Text or files alone are enough to send, but prepared text that nobody has edited blocks
    // sending even when files are queued.
    if ((!text && files.queue.length === 0) || !isReady || isSending || files.uploading || isUnedited) return;
    setFailed(false);
    files.setError(undefined);
    setSending(true);
    try {
      const attachments = await files.uploadAll();
      // Nothing has been cleared yet at this point, so text and files stay as they are and the
      // finally block releases isSending.
      if (!attachments) return;
      const taken = files.takeOut();
      const before = draft;
      const attributes = {
        ...(orderContext && orderContextAttributes(orderContext)),
        ...(pageContext && { "page.title": pageContext.title, "page.path": pageContext.address }),
      };
      // Text and attachment ids in their order identify the message: "Hi" with file f1 gives
      // ["Hi","f1"]. Changing either leads to a new localId on the next attempt.
      const content = JSON.stringify([text, ...attachments.map(({ id }) => id)]);
      // The same message after a failure is still the same message, should it have arrived after all.
      const localId = lastFailure.current?.content === content ? lastFailure.current.localId : createSecureRandomId();
      setDraft({ text: "" });
      if (persistDraft) keepSupportDraft(draftScope, { text: "" });
      try {
        await send({ text, attachments, attributes, localId });
        lastFailure.current = undefined;
        files.forget(taken);
        setOrderContext(undefined);
        setPageContext(undefined);
      } catch {
        lastFailure.current = { content, localId };
        files.putBack(taken);
        // The updater sees what was typed during the sending: "Hello" unsent and "again" typed
        // become two lines, without the prepared text, so the result can be sent. If nothing was
        // typed, the old draft returns with its prepared text.
        setDraft((typed) => (typed.text ? { text: `${before.text}\n${typed.text}` } : before));
        if (persistDraft) keepSupportDraft(draftScope, before);
        setFailed(true);
      }
    } finally {
      setSending(false);
    }
  }

  return {
    text: draft.text,
    setText,
    submit,
    files,
    isSending,
    hasFailed,
    isUnedited,
    orderContext,
    pageContext,
    dropOrderContext: () => setOrderContext(undefined),
    dropPageContext: () => setPageContext(undefined),
  };
}

export type SupportComposerState = ReturnType<typeof useSupportComposer>;
