import { useDashboardRouter } from "#app/runtime";
import { useWorkspaceChatScope } from "#app/support-chat/inbox";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type Colleague = { userId: string; name: string; image?: string | null | undefined; role: string };

/** Opens the chat with a colleague in the inbox, and begins it where there is none. Nobody writes to himself. */
export function useColleagueChat(colleague: Colleague | undefined): (() => Promise<void>) | undefined {
  const t = useTranslations("dashboardInbox.newChat");
  const router = useDashboardRouter();
  const scope = useWorkspaceChatScope();
  if (!colleague?.userId || colleague.userId === scope.userId || scope.isLoading || !scope.inboxAvailable) {
    return undefined;
  }
  return async () => {
    try {
      const { startChat } = await import("#app/support-chat/thread");
      const { conversationId } = await startChat({ scope, colleagues: [colleague], organizations: [], subject: "" });
      await router.push(`/${scope.context}/inbox?${new URLSearchParams({ conversationId })}`);
    } catch {
      toast.error(t("createError"));
    }
  };
}
