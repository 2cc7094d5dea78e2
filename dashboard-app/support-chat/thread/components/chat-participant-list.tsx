/*
 * Lists the active participants of a conversation with avatar, name and role, leaving out system
 * participants. If nobody remains, a short text takes the place of the list.
 */
import {
  activeParticipants,
  isPersonalName,
  isSystemParticipant,
  participantRoleLabel,
} from "#app/support-chat/messages";
import type { Participant } from "#sdk/gen/communications/v1/participants_pb";
import { useTranslations } from "#ui/environment";
import { InboxAvatar } from "./inbox-avatar";

type ChatParticipantListProps = { participants: readonly Participant[]; orderConversation: boolean };

/** Who reads a conversation. */
export function ChatParticipantList({ participants, orderConversation }: ChatParticipantListProps) {
  const t = useTranslations("chatInfo");
  const tRole = useTranslations("chatPresentation");
  // The array is copied because the prop is readonly.
  const shown = activeParticipants({ participants: [...participants] }).filter((entry) => !isSystemParticipant(entry));
  if (shown.length === 0) return <p className="text-sm text-trovela-grey">{t("noParticipants")}</p>;
  return (
    <ul className="flex flex-col gap-3">
      {shown.map((participant) => {
        const { id, displayName, role, avatarUrl } = participant;
        const roleLabel = participantRoleLabel(role, tRole, { participant, orderConversation });
        // A personal name comes first, then the role, then a general word. A participant without a
        // personal name is thus called by the role, and the second line is dropped because it
        // would say the same. The avatar's letter is taken from this name by code point, so a
        // character outside the basic plane is not cut in half.
        const name = (isPersonalName(displayName) && displayName.trim()) || roleLabel || t("unknownParticipant");
        return (
          <li key={id} className="flex items-center gap-3">
            <InboxAvatar src={avatarUrl} className="size-8 bg-white text-xs">
              {[...name][0]?.toUpperCase() ?? "#"}
            </InboxAvatar>
            <div className="min-w-0">
              <p className="truncate font-medium text-sm">{name}</p>
              {roleLabel && roleLabel !== name && <p className="truncate text-trovela-grey text-xs">{roleLabel}</p>}
            </div>
          </li>
        );
      })}
    </ul>
  );
}
