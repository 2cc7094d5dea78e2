/*
 * Shows one driver request as a card, and its details in a drawer that opens when the card is
 * chosen. The drawer stays mounted while closed, and both parts work on the same request, which
 * the parent passes in.
 */
import { useState } from "react";
import { JoinRequestCard, JoinRequestDetailDrawer } from "#app/fleet/find-drivers/components";
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";
import { DetailBack } from "./notification-detail";

type JoinRequestDetailProps = {
  request: DriverJoinRequest;
  organizationId: string;
  title: string;
  status: string | undefined;
  onBack: (() => void) | undefined;
};

/** A driver who looks for a fleet, and the way to make him an offer. */
export default function JoinRequestDetail({ request, organizationId, title, status, onBack }: JoinRequestDetailProps) {
  // Counts the openings: 0 before the first, 1 at the first, 2 at the next. Closing leaves it
  // alone, so the drawer can tell a new opening from a mere render.
  const [turn, setTurn] = useState(0);
  const [isOpen, setOpen] = useState(false);
  return (
    <div className="flex h-full flex-col">
      <DetailBack title={title} subtitle={status} onBack={onBack} />
      <ul className="mx-auto w-full max-w-180 p-6">
        <JoinRequestCard
          request={request}
          organizationId={organizationId}
          onSelect={() => {
            // Both updates land in the same render, so the drawer opens with its new number
            // already set.
            setTurn(turn + 1);
            setOpen(true);
          }}
        />
      </ul>
      <JoinRequestDetailDrawer
        open={isOpen}
        onClose={() => setOpen(false)}
        request={request}
        isLoading={false}
        organizationId={organizationId}
        turn={turn}
      />
    </div>
  );
}
