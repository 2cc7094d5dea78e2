/*
 * Holds two dialogs around a chat's participants: one lists them, the other adds colleagues. When
 * adding, the picked members stay in local state until the button sends them, mapped to chat
 * participants, in one request. On success the selection is emptied, the caller is told and the
 * dialog closes; after an error it stays open with the selection intact, so the user can press the
 * button again.
 */
import { useState } from "react";
import { useChange } from "#app/runtime/changes";
import { addChatParticipants, getChatConversation } from "#app/support-chat/client";
import { activeParticipants } from "#app/support-chat/messages";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toChatParticipant } from "../data/start-chat";
import type { OrganizationMember } from "../data/use-organization-members";
import { ChatParticipantList } from "./chat-participant-list";
import { MemberPicker } from "./member-picker";

type ChatDetailsDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  conversation: Conversation;
  orderConversation: boolean;
};

/** Who takes part in a chat. */
export default function ChatDetailsDialog({
  open,
  onOpenChange,
  conversation,
  orderConversation,
}: ChatDetailsDialogProps) {
  const t = useTranslations("dashboardInbox.thread.details");
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
        </DialogHeader>
        <ChatParticipantList participants={conversation.participants} orderConversation={orderConversation} />
      </DialogContent>
    </Dialog>
  );
}

type AddMembersDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  conversation: Conversation;
  organizationId: string;
  actorKey: string;
  members: readonly OrganizationMember[];
  onAdded: () => void;
};

/** Brings colleagues into a group chat. */
export function AddMembersDialog({
  open,
  onOpenChange,
  conversation,
  organizationId,
  actorKey,
  members,
  onAdded,
}: AddMembersDialogProps) {
  const t = useTranslations("dashboardInbox.thread.addMembers");
  const tThread = useTranslations("dashboardInbox.thread");
  const [selected, setSelected] = useState<OrganizationMember[]>([]);
  // Handed to the picker as its exclusions, so that colleagues who already take part are not
  // offered again.
  const present = activeParticipants(conversation).map(({ identityId }) => identityId);

  const {
    mutate: add,
    isPending,
    isError,
  } = useChange({
    // Works on the list passed to add, not on the selected state, so the request and the check
    // below speak of the same people.
    send: (added: readonly OrganizationMember[]) =>
      addChatParticipants({
        organizationId,
        conversationId: conversation.id,
        requestedByActorKey: actorKey,
        participants: added.map((member) => toChatParticipant(organizationId, member)),
      }),
    // Reads the conversation anew to learn whether the members got in. Only when each of them is
    // an active participant is the answer true; otherwise it is undefined, not false. With u1 and
    // u2 added and only u1 present, the result is undefined, as it is when no chat comes back.
    async ifUnanswered(added) {
      const options = { includeParticipants: true, actorKey };
      const chat = await getChatConversation(conversation.id, organizationId, options);
      const people = chat ? activeParticipants(chat).map(({ identityId }) => identityId) : [];
      return added.every(({ userId }) => people.includes(userId)) || undefined;
    },
    onSuccess() {
      // Emptied before closing: the state lives in this component, not in the dialog's content, so
      // the old picks could otherwise show at the next opening.
      setSelected([]);
      onAdded();
      onOpenChange(false);
    },
  });

  // A selection counts as an unsaved change, and a running request as saving; the dialog is told
  // of both.
  return (
    <Dialog open={open} onOpenChange={onOpenChange} isChanged={selected.length > 0} isSaving={isPending}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
          <DialogDescription>{t("description")}</DialogDescription>
        </DialogHeader>
        <MemberPicker
          organizationId={organizationId}
          members={members}
          exclude={present}
          selected={selected}
          onChange={setSelected}
          searchLabel={t("search")}
          emptyText={t("empty")}
        />
        {isError && (
          <p role="alert" className="text-destructive text-sm">
            {t("error")}
          </p>
        )}
        <DialogFooter>
          <Button variant="outline" size="sm" disabled={isPending} onClick={() => onOpenChange(false)}>
            {tThread("deleteCancel")}
          </Button>
          <Button size="sm" disabled={selected.length === 0 || isPending} onClick={() => add(selected)}>
            {isPending && <Spinner className="size-4" />}
            {t(isPending ? "adding" : "add")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
