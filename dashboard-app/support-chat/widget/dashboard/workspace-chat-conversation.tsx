/*
 * Shows one workspace chat in the widget, given either a conversation id or an order id. The
 * target is first resolved to a conversation and the actor to write as; only then is the thread
 * mounted. The thread reports its header back, and this is passed to the surrounding widget
 * together with a link into the inbox. On leaving, the header is withdrawn and the conversation
 * queries are invalidated.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { Inbox } from "lucide-react";
import { useCallback, useEffect } from "react";
import { useDashboardRouter } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { chatQueryKeys, openOrderConversation } from "#app/support-chat/client";
import { reloadWorkspaceChat, useWorkspaceChatScope } from "#app/support-chat/inbox";
import { ConversationThread, type ConversationThreadProps, type EmailNotice } from "#app/support-chat/thread";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { WorkspaceConversationProps } from "../session";
import { resolveWidgetConversation } from "./resolve-widget-conversation";
import { inboxPathOf } from "./use-workspace-chats-for-widget";

type HeaderChange = NonNullable<ConversationThreadProps["onHeaderChange"]>;

/**
 * A context that is not listed here falls back to /orders where the thread is rendered.
 */
const ORDER_PATHS: Record<string, string> = {
  personal: "/orders",
  business: "/business/orders",
  driver: "/driver/orders",
  fleet: "/fleet/orders",
};

type WorkspaceChatConversationProps = WorkspaceConversationProps & { EmailNotice: EmailNotice };

/** One chat of the workspace inside the widget. */
export function WorkspaceChatConversation({
  EmailNotice,
  target,
  open,
  onIdentityChange,
}: WorkspaceChatConversationProps) {
  const t = useTranslations("dashboardInbox");
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const scope = useWorkspaceChatScope();
  const { context, organizationId, actorKey, dispatchActorKey, inboxAvailable } = scope;
  // The prefix keeps the two kinds of target apart in the cache key: order 42 becomes "order:42",
  // while a conversation id is used as it is.
  const targetKey = "conversationId" in target ? target.conversationId : `order:${target.orderId}`;
  const { mutateAsync: openOrderChat } = useChange({
    // The fallback for the organization only satisfies the type, since the query that leads here
    // is enabled only when there is one.
    send: (orderId: string, requestId) => openOrderConversation(orderId, organizationId ?? "", actorKey, { requestId }),
    ifUnanswered: "again",
  });
  // Resolving is handed a function that can open an order's chat. The answer therefore does not go
  // stale with age, and a failure is not retried by itself but left to the retry button.
  const { data, isError, refetch } = useQuery({
    queryKey: chatQueryKeys.resolution(organizationId, actorKey, dispatchActorKey, targetKey),
    queryFn: ({ signal }) => resolveWidgetConversation(target, scope, openOrderChat, signal),
    enabled: Boolean(organizationId && actorKey),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    meta: { silent: true },
  });
  // The work sits in the cleanup, so it runs on unmount. The caller should pass a stable
  // onIdentityChange, because each new one would run the cleanup too and clear the header of a
  // chat still on screen.
  useEffect(
    () => () => {
      queryClient.invalidateQueries({ queryKey: chatQueryKeys.conversations });
      onIdentityChange(null);
    },
    [queryClient, onIdentityChange],
  );

  // Empty until the target is resolved. The thread that uses the callbacks below is not mounted
  // before that.
  const conversationId = data?.conversationId ?? "";
  const reloadChat = () => reloadWorkspaceChat(queryClient, conversationId);
  const changeHeader = useCallback<HeaderChange>(
    ({ title, subtitle, avatarUrl, kind, actions: menu }) => {
      const openInInbox = {
        id: "open-in-inbox",
        label: t("openInInbox"),
        icon: Inbox,
        onSelect: () => router.push(`${inboxPathOf(context)}?conversationId=${encodeURIComponent(conversationId)}`),
        closesPanel: true,
      };
      // The thread's own actions move into the menu; the action slot holds the inbox link, or
      // nothing when no inbox is available.
      onIdentityChange({ title, subtitle, avatarUrl, kind, actions: inboxAvailable ? [openInInbox] : [], menu });
    },
    [t, router, context, conversationId, inboxAvailable, onIdentityChange],
  );

  if (isError) {
    return <LoadFailure className="m-auto" message={t("thread.loadFailed")} onRetry={refetch} />;
  }
  // A query that is switched off has neither data nor an error, so a missing organization or actor
  // ends at the spinner as well.
  if (!data || !organizationId) {
    return (
      <div aria-busy="true" className="flex flex-1 items-center justify-center">
        <Spinner className="size-5" />
      </div>
    );
  }
  // The thread's key joins conversation and actor, so a change of either mounts a fresh thread and
  // carries no state over.
  return (
    <div className="flex min-h-0 flex-1 flex-col bg-white [--scw-bubble-other:#f0f2f5]">
      <ConversationThread
        EmailNotice={EmailNotice}
        key={`${data.conversationId}:${data.actorKey}`}
        conversationId={data.conversationId}
        organizationId={organizationId}
        actorKey={data.actorKey}
        ownActorKeys={scope.ownActorKeys}
        userName={scope.userName}
        userAvatarUrl={scope.userAvatarUrl}
        title=""
        orderDetailBasePath={ORDER_PATHS[context] ?? "/orders"}
        visible={open}
        isWrittenAtOnce
        onConversationUpdated={reloadChat}
        onConversationHidden={reloadChat}
        onHeaderChange={changeHeader}
      />
    </div>
  );
}
