import { useDashboardRouter, useIsShown } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useWorkspaceChatScope } from "#app/support-chat/inbox";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type Colleague = { userId: string; name: string; image?: string | null | undefined; role: string };

/**
 * Opens the chat with a colleague in the inbox, and begins it where there is none. Nobody writes to himself. A drawer that closes
 * still shows its colleague; with `isOpen`, it says that nobody waits for him any more.
 */
export function useColleagueChat(colleague: Colleague | undefined, isOpen = true): (() => void) | undefined {
  const t = useTranslations("dashboardInbox.newChat");
  const router = useDashboardRouter();
  const scope = useWorkspaceChatScope();
  const isShown = useIsShown(isOpen ? colleague?.userId : undefined);
  const chat = useChange({
    async send(to: Colleague, requestId) {
      const { startChat } = await import("#app/support-chat/thread");
      return startChat({ scope, colleagues: [to], organizations: [], subject: "" }, requestId);
    },
    async ifUnanswered({ userId }) {
      const { findColleagueChat } = await import("#app/support-chat/thread");
      return findColleagueChat(scope, userId);
    },
    onError: () => toast.error(t("createError")),
  });
  if (!colleague?.userId || colleague.userId === scope.userId || scope.isLoading || !scope.inboxAvailable) {
    return undefined;
  }
  return () =>
    chat.mutate(colleague, {
      onSuccess({ conversationId }) {
        if (isShown()) router.push(`/${scope.context}/inbox?${new URLSearchParams({ conversationId })}`);
      },
    });
}
