/*
 * Shows the composer for a question that has no conversation yet and turns its first send into a
 * new support conversation. A send checks the session, takes the request held in `requests`,
 * passes it to `begin` and hands the new id to `onStarted`. The held request outlives a failed
 * attempt, so a retry carries the same ids. It is dropped when the question has changed or when
 * the refusal is one of `FINAL_CODES`.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useChange } from "#app/runtime/changes";
import { chatQueryKeys } from "#app/support-chat/client";
import { type ChatOrderContext, createSecureRandomId, resolveChatAttachmentPolicy } from "#app/support-chat/messages";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { useTranslations } from "#ui/environment";
import { listMySupportConversations, useSupportChatContext } from "../session";
import { SupportComposer, type SupportPageContext, useSupportComposer } from "../thread";
import { createSupportConversationStartRequests, isSameQuestion } from "./start-requests";
import { SupportAiWelcome } from "./support-ai-welcome";

type AskViewProps = {
  locale: string;
  displayName: string;
  email: string;
  orderContext?: ChatOrderContext | undefined;
  pageContext?: SupportPageContext | undefined;
  draft?: string | undefined;
  draftScope: string;
  aiFirstResponder: boolean;
  intent?: string | undefined;
  onStarted: (conversationId: string, aiPendingSeed: number | undefined) => void;
};

const POLICY = resolveChatAttachmentPolicy(undefined);

/** Refusals that the same request would only meet again. */
const FINAL_CODES = [Code.InvalidArgument, Code.FailedPrecondition, Code.PermissionDenied, Code.AlreadyExists];

/** A new question. The conversation begins with its first message. */
export function AskView(props: AskViewProps) {
  const { locale, displayName, email, draftScope, aiFirstResponder, onStarted } = props;
  const t = useTranslations("supportChat");
  const { clients, config, session } = useSupportChatContext();
  const queryClient = useQueryClient();
  // The initializer runs once per mounted view, so a new render keeps the held request and its
  // ids. Created anew on each render, a retry would look like another question.
  const [requests] = useState(() =>
    createSupportConversationStartRequests(() => ({
      organizationId: SUPPORT_ORGANIZATION_ID,
      // biome-ignore lint/plugin: a question keeps its id while it waits to be sent, as every message does
      requestId: createSecureRandomId(),
      messageId: createSecureRandomId(),
      source: config.source,
    })),
  );
  const { mutateAsync: begin } = useChange({
    async send(request: ReturnType<typeof requests.start>) {
      // A failed data token does not stop the question: it is caught, and the request then goes
      // out without the header.
      const dataToken = await session.getDataToken().catch(() => undefined);
      const { conversation } = await clients.conversation.startSupportConversation(
        request,
        dataToken ? { headers: { "x-support-data-token": dataToken } } : {},
      );
      if (!conversation?.id) throw new Error("missing conversation");
      return conversation;
    },
    ifUnanswered: { newIn: () => listMySupportConversations(clients.conversation), isIt: () => true },
  });
  const composer = useSupportComposer({
    conversationId: undefined,
    actorKey: "",
    policy: POLICY,
    draftScope,
    persistDraft: true,
    orderContext: props.orderContext,
    pageContext: props.pageContext,
    initialText: props.draft,
    newFileRequest: requests.attachment,
    isReady: true,
    async send({ text, attachments, attributes }) {
      const check = await session.ensureSupportChatSession();
      if (!check.ok) throw new Error(check.reason);
      const question = {
        displayName,
        email,
        text,
        attachmentIds: attachments.map(({ id }) => id),
        messageAttributes: attributes,
        ...(props.intent && { attributes: { "widget.intent": props.intent } }),
      };
      // `start` returns the request already held, whatever it is given, so the result has to be
      // compared. After a failed "Hello", a send of "Goodbye" first gets the "Hello" request back;
      // that one is dropped, and the second `start` builds "Goodbye" with new ids.
      let request = requests.start(question);
      if (!isSameQuestion(request, question)) {
        // Whoever changes his question after a failure asks another one.
        requests.rejected();
        request = requests.start(question);
      }
      try {
        const { id } = await begin(request);
        // Invalidation matches by prefix, so the first two parts of the key also reach lists whose
        // keys differ only further on.
        queryClient.invalidateQueries({ queryKey: chatQueryKeys.supportConversations("").slice(0, 2) });
        onStarted(id, aiFirstResponder ? performance.now() : undefined);
      } catch (error) {
        // Other codes keep the request for the next attempt. An error that did not come from
        // Connect, such as the missing conversation above, turns into `Code.Unknown` and so keeps
        // it too.
        if (FINAL_CODES.includes(ConnectError.from(error).code)) requests.rejected();
        throw error;
      }
    },
  });
  // Only an outright `false` turns attachments off; a config without this method leaves them on.
  const canAttach = config.supportsPresignedFileTransfers?.() !== false;
  const field = <SupportComposer composer={composer} policy={POLICY} attachmentsEnabled={canAttach} />;
  if (aiFirstResponder) return <SupportAiWelcome locale={locale}>{field}</SupportAiWelcome>;
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <p className="flex flex-1 items-center justify-center px-8 text-center text-sm text-trovela-grey">
        {t("messagesEmpty")}
      </p>
      {field}
    </div>
  );
}
