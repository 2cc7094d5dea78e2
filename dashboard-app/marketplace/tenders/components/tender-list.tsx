/*
 * Renders invitations as cards in the order given and marks the one whose tender id equals
 * `selectedId`. Without a selected id no card is marked, and an empty array gives an empty list.
 */
import type { TenderInvitation } from "#sdk/gen/orders/v1/tender_pb";
import { TenderInvitationCard } from "./tender-card";

type TenderInvitationListProps = {
  invitations: readonly TenderInvitation[];
  selectedId?: string | undefined;
  onOpen: (tenderId: string) => void;
};

export function TenderInvitationList({ invitations, selectedId, onOpen }: TenderInvitationListProps) {
  return (
    <ul className="flex flex-col gap-2">
      {invitations.map((invitation) => (
        <li key={invitation.tenderId}>
          <TenderInvitationCard view={invitation} isSelected={invitation.tenderId === selectedId} onOpen={onOpen} />
        </li>
      ))}
    </ul>
  );
}
