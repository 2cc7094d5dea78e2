/*
 * Shows support conversations and workspace chats as one merged list, with a button for a new
 * question beneath it. The support rows come from a query hook, the workspace rows from the props,
 * and the loading and error flags of both are joined. Those flags decide between rows, spinner,
 * error card and empty text, in that order.
 */
import { Plus } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  EMPTY_WORKSPACE_CONVERSATIONS,
  useSupportChatContext,
  type WorkspaceConversationItem,
  type WorkspaceConversations,
} from "../session";
import { SupportErrorCard } from "../thread";
import { mergeConversationLists } from "./conversation-list";
import { SupportConversationRow, WorkspaceConversationRow } from "./conversation-rows";
import { useSupportConversationList } from "./use-support-conversation-list";

export type SupportConversationListProps = {
  locale: string;
  active: boolean;
  userId: string;
  accountScopeKey: string;
  /**
   * Left out by pages without workspace chats; an empty set then takes its place, so the code
   * below needs no check.
   */
  workspace?: WorkspaceConversations;
  onOpenConversation: (conversationId: string) => void;
  onOpenWorkspaceConversation: (item: WorkspaceConversationItem) => void;
  onStartNew: () => void;
  /**
   * Disables the button and swaps its icon for a spinner, which keeps a second click from starting
   * another question.
   */
  startingNew: boolean;
};

/** Every chat that the widget knows, and the way to a new one. */
export function SupportConversationList(props: SupportConversationListProps) {
  const { locale, active, userId, accountScopeKey, workspace = EMPTY_WORKSPACE_CONVERSATIONS, startingNew } = props;
  const t = useTranslations("supportChat");
  const { config } = useSupportChatContext();
  const support = useSupportConversationList({ userId, accountScopeKey, enabled: active });
  // An inactive list has no entries, even if the query still holds cached ones.
  const entries = active ? mergeConversationLists(support.items, workspace.items) : [];
  const isLoading = support.loading || workspace.loading;
  const hasFailed = support.error || workspace.error;

  const list = () => {
    // Rows come before the loading and error states, so what one source delivered stays visible
    // while the other loads or has failed. The keys carry the source as a prefix because ids of
    // the two sources might coincide.
    if (entries.length > 0) {
      return (
        <ul className="thin-scrollbar min-h-0 flex-1 divide-y overflow-y-auto">
          {entries.map((entry) =>
            entry.source === "support" ? (
              <SupportConversationRow
                key={`support:${entry.item.id}`}
                item={entry.item}
                locale={locale}
                onOpen={props.onOpenConversation}
              />
            ) : (
              <WorkspaceConversationRow
                key={`workspace:${entry.item.id}`}
                item={entry.item}
                locale={locale}
                onOpen={props.onOpenWorkspaceConversation}
              />
            ),
          )}
        </ul>
      );
    }
    if (isLoading) {
      return (
        <p role="status" className="flex flex-1 items-center justify-center gap-2 text-sm text-trovela-grey">
          <Spinner className="size-5" />
          {t("connecting")}
        </p>
      );
    }
    if (hasFailed) {
      return (
        <SupportErrorCard
          title={t("unavailableTitle")}
          message={t("connectErrorBody")}
          retryLabel={t("retry")}
          emailLabel={t("emailSupport")}
          onRetry={() => support.refetch()}
        />
      );
    }
    // Reached when both sources are done and have nothing. The wording depends on whether the page
    // offers workspace chats.
    return (
      <p className="flex flex-1 items-center justify-center px-8 text-center text-sm text-trovela-grey">
        {t(config.workspaceChats ? "messagesEmptyWorkspace" : "messagesEmpty")}
      </p>
    );
  };

  // The button waits until loading is over without an error, as its label depends on the loaded
  // list: canStartNew picks the text, while the click does the same in both cases.
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {list()}
      {active && !isLoading && !hasFailed && (
        <div className="p-4">
          <Button size="chat" className="h-11 w-full" disabled={startingNew} onClick={props.onStartNew}>
            {startingNew ? <Spinner className="size-4" /> : <Plus aria-hidden="true" />}
            {t(support.canStartNew ? "messagesStartNew" : "messagesAskQuestion")}
          </Button>
        </div>
      )}
    </div>
  );
}
