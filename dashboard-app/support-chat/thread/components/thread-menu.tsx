/*
 * Offers the further actions on a conversation in a menu and runs the dialogs behind them. A
 * single state, opened, names the current dialog, so there can't be two at once. Details, members
 * and case have dialogs of their own, which are mounted only while open and so start afresh.
 * Leaving and deleting are confirmed here and share one change, part, which tells the parent
 * through onLeft or onHidden when it is done.
 */
import { EllipsisVertical, Info, LogOut, ShieldAlert, Trash2, UserPlus } from "lucide-react";
import { useState } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { untilGone, useChange } from "#app/runtime/changes";
import { isGone } from "#app/runtime/queries";
import { getChatConversation, leaveChatConversation, setChatConversationHidden } from "#app/support-chat/client";
import { activeParticipants } from "#app/support-chat/messages";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { ConfirmDialog, LateTrigger, loadDropdownMenu } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { OrganizationMember } from "../data/use-organization-members";

/**
 * Both dialogs live in the same module, so they share this import; the module is evaluated just
 * once.
 */
const loadDetails = () => import("./chat-details-dialog");
const ChatDetailsDialog = createLazyClientComponent(loadDetails);
const AddMembersDialog = createLazyClientComponent(async () => (await loadDetails()).AddMembersDialog);
const CreateCaseDialog = createLazyClientComponent(
  async () => (await import("./create-case-dialog")).CreateCaseFromChatDialog,
);

/**
 * Names both the menu entries and the dialogs, so choosing an entry is enough to open its dialog.
 */
type Opened = "details" | "members" | "case" | "leave" | "delete";

type ThreadMenuProps = {
  conversation: Conversation;
  organizationId: string;
  /**
   * The participant the user acts as: requests are made under this key, and it is looked for among
   * the active participants to see whether leaving worked.
   */
  actorKey: string;
  isGroup: boolean;
  orderId: string;
  /**
   * Candidates for joining the group; with none of them the entry for adding members is not shown.
   */
  members: readonly OrganizationMember[];
  canLeave: boolean;
  canCreateCase: boolean;
  /**
   * Called after members were added, whereas onLeft and onHidden follow the two confirmed actions.
   */
  onUpdated: () => void;
  onLeft: () => void;
  onHidden: () => void;
};

/** What else can be done with a conversation. */
export function ThreadMenu({
  conversation,
  organizationId,
  actorKey,
  isGroup,
  orderId,
  members,
  canLeave,
  canCreateCase,
  onUpdated,
  onLeft,
  onHidden,
}: ThreadMenuProps) {
  const t = useTranslations("dashboardInbox.thread");
  const tScreen = useTranslations("inboxScreen");
  const [opened, setOpened] = useState<Opened>();
  const chat = { organizationId, conversationId: conversation.id, actorKey };
  // Gives a dialog its open state and the way to close it, which sets opened back to undefined.
  const dialog = (name: Opened) => ({
    open: opened === name,
    onOpenChange: (open: boolean) => setOpened(open ? name : undefined),
  });

  // One change serves both ways, so isPending covers both confirmations.
  const { mutate: part, isPending } = useChange({
    // Deleting only sets the conversation to hidden for this actor; leaving ends the actor's part
    // in the group.
    send: (way: "leave" | "delete") =>
      way === "leave" ? untilGone(leaveChatConversation(chat)) : setChatConversationHidden({ ...chat, hidden: true }),
    // Settles what became of a request by reading the conversation again: true means it was done,
    // undefined that this can't be said.
    async ifUnanswered(way) {
      // Participants must be asked for, since the check for leaving looks through them.
      const options = { includeParticipants: true, actorKey };
      const stored = await getChatConversation(conversation.id, organizationId, options).catch((error: unknown) => {
        // Whoever has left a group can't read it any more.
        if (way === "leave" && isGone(error)) return "left" as const;
        // Any other error says nothing about the outcome, so it is passed on. The same goes for a
        // conversation that is gone after "delete".
        throw error;
      });
      if (stored === "left") return true;
      // A missing conversation is no proof that the action worked, so it is kept apart from
      // "left".
      if (!stored) return undefined;
      // Deleting shows in the hidden flag. Leaving shows when no active participant has the
      // actor's key: if a and b are active, c has left, but a has not.
      const isDone =
        way === "delete" ? stored.hidden : activeParticipants(stored).every((person) => person.actorKey !== actorKey);
      // Turns false into undefined, so that a plain "no" is never given as an answer.
      return isDone || undefined;
    },
    onSuccess(_, way) {
      // Closes the confirmation before the parent is told.
      setOpened(undefined);
      if (way === "leave") onLeft();
      else onHidden();
    },
    // Leaves opened as it is, so the confirmation stays and can be tried again.
    onError: (_, way) => toast.error(t(way === "leave" ? "details.leaveError" : "deleteChatError")),
  });

  const button = {
    "aria-label": tScreen("menu"),
    title: tScreen("menu"),
    className: cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 px-0"),
    children: <EllipsisVertical aria-hidden="true" />,
  };
  // "as const" keeps each name a literal type, which setOpened needs to accept it. Adding members
  // and leaving are offered in groups only.
  const entries = [
    { name: "details", label: t("details.trigger"), icon: Info, isShown: true },
    { name: "members", label: t("addMembers.title"), icon: UserPlus, isShown: isGroup && members.length > 0 },
    { name: "case", label: t("case.createCta"), icon: ShieldAlert, isShown: canCreateCase },
    { name: "leave", label: t("details.leave"), icon: LogOut, isShown: canLeave && isGroup },
    { name: "delete", label: t("deleteChat"), icon: Trash2, isShown: true },
  ] as const;

  return (
    <>
      <LateTrigger load={loadDropdownMenu} popup="menu" button={button}>
        {({ DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger }, props) => (
          <DropdownMenu>
            <DropdownMenuTrigger {...props} />
            <DropdownMenuContent align="end">
              {entries
                .filter(({ isShown }) => isShown)
                .map(({ name, label, icon: Icon }) => (
                  <DropdownMenuItem key={name} onClick={() => setOpened(name)}>
                    <Icon aria-hidden="true" />
                    {label}
                  </DropdownMenuItem>
                ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </LateTrigger>
      {opened === "details" && (
        <ChatDetailsDialog {...dialog("details")} conversation={conversation} orderConversation={orderId !== ""} />
      )}
      {opened === "members" && (
        <AddMembersDialog
          {...dialog("members")}
          conversation={conversation}
          organizationId={organizationId}
          actorKey={actorKey}
          members={members}
          onAdded={onUpdated}
        />
      )}
      {opened === "case" && (
        <CreateCaseDialog {...dialog("case")} conversationId={conversation.id} defaultOrderId={orderId} />
      )}
      <ConfirmDialog
        open={opened === "leave"}
        title={t("details.leaveConfirmTitle")}
        description={t("details.leaveConfirmDescription")}
        confirmLabel={t("details.leaveConfirm")}
        cancelLabel={t("details.leaveCancel")}
        isDestructive
        isPending={isPending}
        onClose={() => setOpened(undefined)}
        onConfirm={() => part("leave")}
      />
      <ConfirmDialog
        open={opened === "delete"}
        title={t("deleteChatTitle")}
        description={t("deleteChatDescription")}
        confirmLabel={t("deleteChatConfirm")}
        cancelLabel={t("deleteCancel")}
        isDestructive
        isPending={isPending}
        onClose={() => setOpened(undefined)}
        onConfirm={() => part("delete")}
      />
    </>
  );
}
