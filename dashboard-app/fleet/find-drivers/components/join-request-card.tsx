/*
 * Shows a driver's join request as a card in a list, and a placeholder for it. The request's state
 * for the given organization decides the coloured edge, the badge and whether the card has an
 * offer button or just a chevron. Selecting the card is handed to the parent through onSelect,
 * while the offer dialog is opened by state inside the card.
 */
import { ChevronRight } from "lucide-react";
import { useState } from "react";
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";
import { useTranslations } from "#ui/environment";
import { Badge, Button, cn, Skeleton } from "#ui/foundation";
import { canSendOffer, joinRequestState } from "../rules/join-request-state";
import { JOIN_REQUEST_TONES, JoinRequestChips, JoinRequestPlace } from "./join-request-facts";
import { JoinRequestOfferDialog } from "./join-request-offer-dialog";

type JoinRequestCardProps = { request: DriverJoinRequest; organizationId: string; onSelect: () => void };

/** A driver who looks for a fleet. */
export function JoinRequestCard({ request, organizationId, onSelect }: JoinRequestCardProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  // Belongs to this card alone. The dialog is rendered outside the condition for the button, so it
  // stays mounted when the state no longer allows an offer and the button disappears.
  const [isOffering, setOffering] = useState(false);
  // Derived on each render, so a changed request updates badge, edge and action together.
  const state = joinRequestState(request, organizationId);
  const { badge, edge } = JOIN_REQUEST_TONES[state];
  // The relative position makes the card the frame for the name button's stretched click area. The
  // offer button is relative too and comes later, so it lies above that area and its clicks do not
  // select the card.
  return (
    <li
      className={cn(
        "relative flex flex-wrap items-center gap-4 rounded-xl border border-trovela-creme border-s-4 bg-white p-4",
        "transition-colors hover:bg-trovela-surface",
        edge,
      )}
    >
      <div className="flex min-w-60 flex-1 flex-col gap-2">
        <p className="flex flex-wrap items-center gap-2">
          {/* Its area covers the whole card. */}
          <button
            type="button"
            onClick={onSelect}
            className="rounded-sm font-semibold outline-none after:absolute after:inset-0 after:rounded-xl focus-visible:after:ring-2 focus-visible:after:ring-trovela-blue"
          >
            {request.driver.name?.trim() || t("fallbackName")}
          </button>
          {state !== "available" && <Badge variant={badge}>{t(`status.${state}`)}</Badge>}
        </p>
        <JoinRequestPlace profile={request.profile} />
        <JoinRequestChips screening={request.screening} />
      </div>
      {canSendOffer(state) ? (
        <Button variant="outline" size="chat" className="relative" onClick={() => setOffering(true)}>
          {t("actions.sendOffer")}
        </Button>
      ) : (
        <ChevronRight aria-hidden="true" className="size-4 text-trovela-grey" />
      )}
      <JoinRequestOfferDialog
        open={isOffering}
        onOpenChange={setOffering}
        request={request}
        organizationId={organizationId}
      />
    </li>
  );
}

/** Holds the place of a card. */
export function JoinRequestCardSkeleton() {
  // A list item like the card itself, so that it can stand in the same list.
  return (
    <li className="flex flex-col gap-3 rounded-xl bg-white p-4">
      <Skeleton className="h-5 w-40" />
      <Skeleton className="h-4 w-52" />
      <Skeleton className="h-5 w-72 max-w-full" />
    </li>
  );
}
