/*
 * Chooses the view for the selected inbox entry through a chain of early returns: list still
 * loading, notice, driver request, chat to be joined, then the thread or the hint that nothing is
 * selected. The hooks stand before the first return because React needs them in the same order at
 * each render. A chat that the list does not hold is first read by its id, to find the actor key
 * the user takes part with. The thread reports its participants back here, and a click on an
 * avatar can open that person's drawer.
 */
import { useQuery } from "@tanstack/react-query";
import { SquarePen } from "lucide-react";
import { useState } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { getChatConversation } from "#app/support-chat/client";
import type { WorkspaceBasePath } from "#app/support-chat/notifications";
import { ConversationThread, type EmailNotice, useOrganizationMembers } from "#app/support-chat/thread";
import { type Participant, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import type { useInboxItems } from "../data/use-inbox-items";
import type { useWorkspaceChatScope } from "../data/use-workspace-chat-scope";
import { actorKeyIn } from "../rules/acting-key";
import type { InboxListItem } from "../rules/inbox-item";
import { NotificationDetail } from "./notification-detail";
import { SupportChatEntrance } from "./support-chat-entrance";

/**
 * Both views are loaded when first needed. The first module has a default export and can be passed
 * on as it is; the drawer is a named export and has to be picked out of its module.
 */
const JoinRequestDetail = createLazyClientComponent(() => import("./join-request-detail"));
const PersonDetailDrawer = createLazyClientComponent(
  async () => (await import("#app/fleet/people/components")).PersonDetailDrawer,
);

type InboxDetailProps = {
  EmailNotice: EmailNotice;
  inbox: ReturnType<typeof useInboxItems>;
  scope: ReturnType<typeof useWorkspaceChatScope>;
  selected: InboxListItem | undefined;
  selectedId: string | undefined;
  basePath: WorkspaceBasePath;
  onClose: (() => void) | undefined;
  isWrittenAtOnce: boolean;
  onUpdated: () => void;
  /** The entry is no longer in the list. */
  onGone: () => void;
};

/** What is selected in the inbox: a chat, a notice, a driver's application or a customer's question. */
export function InboxDetail({ EmailNotice, inbox, scope, selected, selectedId, basePath, ...props }: InboxDetailProps) {
  const { onClose, onUpdated, onGone } = props;
  const t = useTranslations("dashboardInbox");
  const { organizationId, userId, actorKey, ownActorKeys, userName, userAvatarUrl } = scope;
  const members = useOrganizationMembers(organizationId, userId, selected?.isGroup === true);
  // Filled by the thread through `onParticipantsResolved`; the profile check and the drawer both
  // read from it.
  const [participants, setParticipants] = useState<readonly Participant[]>([]);
  // Just the key is kept and the person is looked up at each render, so a key that is not among
  // the participants shows no drawer.
  const [personKey, setPersonKey] = useState<string>();
  const person = participants.find((participant) => participant.actorKey === personKey);
  // Only fleets see more of a person than his name.
  const canOpenProfile = (key: string) =>
    basePath === "/fleet" &&
    !ownActorKeys.includes(key) &&
    participants.some(
      (participant) =>
        participant.actorKey === key && participant.organizationId === organizationId && key.startsWith("user:"),
    );
  // For a chat that is not in the list, the chat itself says as whom the user takes part.
  const isNamedOnly = Boolean(
    selectedId && !selected && !inbox.isLoading && !selectedId.includes(":") && organizationId,
  );
  // Runs for an id without a colon that is absent from the list once loading has ended.
  // Organization and chat are both part of the query key, so the answer for one chat is not taken
  // for another.
  const named = useQuery({
    queryKey: ["inbox-acting-key", organizationId, selectedId],
    queryFn: async ({ signal }) => {
      const options = { includeParticipants: true, signal };
      const conversation = await getChatConversation(selectedId ?? "", organizationId ?? "", options);
      // A conversation that comes back empty counts as one without participants.
      return actorKeyIn(conversation?.participants ?? [], scope);
    },
    enabled: isNamedOnly,
    meta: { silent: true },
  });
  // The kind of the entry decides the view, so an id without its entry has to wait for the list.
  // Once the entry is there, a reload of the list does not bring the spinner back.
  if (selectedId && !selected && inbox.isLoading) {
    return (
      <div role="status" aria-label={t("loading")} className="flex h-full items-center justify-center">
        <Spinner />
      </div>
    );
  }
  if (selected?.notification) {
    return (
      <NotificationDetail
        key={selected.id}
        notification={selected.notification}
        target={selected.notificationTarget}
        basePath={basePath}
        scope={{ organizationId, userId }}
        onBack={onClose}
        onDismissed={onGone}
      />
    );
  }
  // The entry carries the id alone; the request itself comes from the inbox data. If it is not
  // found there, the checks below decide what is shown.
  const request = inbox.requests.find(({ id }) => id === selected?.requestId);
  if (selected && request && organizationId) {
    return (
      <JoinRequestDetail
        key={request.id}
        request={request}
        organizationId={organizationId}
        title={selected.title}
        status={selected.statusBadge}
        onBack={onClose}
      />
    );
  }
  // Must come before the thread, since such an entry is still to be joined. Success goes to
  // `onUpdated`, and failure is treated like an entry that has gone from the list.
  if (selected?.isToJoin && organizationId) {
    return (
      <SupportChatEntrance
        key={selected.id}
        conversationId={selected.id}
        organizationId={organizationId}
        ownActorKeys={ownActorKeys}
        onJoined={onUpdated}
        onFailed={onGone}
      />
    );
  }
  // A chat that is new, or older than the list, is named by the address alone.
  const isChat = selected ? selected.source === "chat" : selectedId !== undefined && !selectedId.includes(":");
  // A listed entry uses its own acting key or else the user's `actorKey`; an unlisted chat uses
  // the key that was read. If that reading fails the value stays undefined, and `actorKey` steps
  // in where the thread is rendered. `canLeave` is true just when the resulting key equals
  // `actorKey`, so a chat held under another key cannot be left from here.
  const known = selected?.actingActorKey ?? (selected ? actorKey : named.data);
  // A disabled query also counts as pending, so without `isNamedOnly` a listed chat would show the
  // spinner for good. Waiting matters because the thread is keyed by the chat id: it would
  // otherwise start with one actor key and be handed another later.
  if (isNamedOnly && named.isPending) {
    return (
      <div role="status" aria-label={t("loading")} className="flex h-full items-center justify-center">
        <Spinner />
      </div>
    );
  }
  // Catches an empty selection, an id with a colon whose entry is not in the list, and a missing
  // organization or actor key. Below it, the values the thread needs are known to be set.
  if (!isChat || !selectedId || !organizationId || !actorKey) {
    return (
      <div className="flex h-full flex-col items-center justify-center gap-3 text-sm text-trovela-grey">
        <SquarePen aria-hidden="true" className="size-6" />
        {t("empty.selectionTitle")}
      </div>
    );
  }
  // An unlisted chat has no entry to take these from and starts with the defaults. For a group,
  // one is added to the listed names: three names give a participant count of 4.
  const { isGroup = false, participants: names = [], avatarUrl = "", title = "" } = selected ?? {};
  return (
    <>
      <ConversationThread
        EmailNotice={EmailNotice}
        key={selectedId}
        conversationId={selectedId}
        organizationId={organizationId}
        actorKey={known ?? actorKey}
        ownActorKeys={ownActorKeys}
        userName={userName}
        userAvatarUrl={userAvatarUrl}
        title={title}
        conversationAvatarUrl={avatarUrl}
        isGroup={isGroup}
        isOfOrder={selected?.kind === "order"}
        participantCount={names.length + (isGroup ? 1 : 0)}
        members={members.data ?? []}
        orderDetailBasePath={`${basePath}/orders`}
        canLeave={(known ?? actorKey) === actorKey}
        onClose={onClose}
        isWrittenAtOnce={props.isWrittenAtOnce}
        onConversationUpdated={onUpdated}
        onLeftConversation={onGone}
        onConversationHidden={onGone}
        onParticipantsResolved={setParticipants}
        canOpenParticipantProfile={canOpenProfile}
        onParticipantAvatarClick={setPersonKey}
      />
      {person && (
        <PersonDetailDrawer
          open
          onOpenChange={(open) => !open && setPersonKey(undefined)}
          driver={{ id: person.identityId, userId: person.identityId, name: person.displayName }}
          subjectKind={person.role === ParticipantRole.DRIVER ? "driver" : "fleet_staff"}
          personId={person.identityId}
        />
      )}
    </>
  );
}
