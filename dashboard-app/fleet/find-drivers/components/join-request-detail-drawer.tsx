/*
 * Draws the side drawer for one driver's join request. The outer component keeps the drawer and
 * its title in place while the request is loading or gone, and mounts the body only once there is
 * a request. The body derives one state from the request and the organization, and from it follow
 * the badge, the hint, the buttons and whether messages are read. Sending an offer or releasing
 * the driver goes to the server and then marks the list stale; nothing is patched here, so the
 * drawer changes when the parent passes a fresh request down.
 */
import { X } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Spinner } from "#ui/foundation";
import {
  ConfirmDialog,
  DRAWER_HEADER_OFFSET_CLASS,
  DRAWER_PANEL_CLASS,
  Drawer,
  DrawerDescription,
  DrawerTitle,
  SideDrawerContent,
} from "#ui/overlays";
import { SECTION_HEADING_CLASS } from "#ui/tables";
import { useRefreshJoinRequests, useReleaseDriver } from "../data/use-join-requests";
import { canSendOffer, joinRequestState } from "../rules/join-request-state";
import { JOIN_REQUEST_TONES, JoinRequestChips, JoinRequestPlace } from "./join-request-facts";
import { JoinRequestMessages } from "./join-request-messages";
import { JoinRequestOfferDialog, JoinRequestOfferSummary } from "./join-request-offer-dialog";

type JoinRequestDetailDrawerProps = {
  open: boolean;
  /**
   * Called by the close button and whenever the drawer itself asks to close. The parent owns the
   * open flag, so nothing closes until it reacts.
   */
  onClose: () => void;
  /**
   * Undefined while the list loads, and also when the driver is not in the list; isLoading tells
   * the two cases apart.
   */
  request: DriverJoinRequest | undefined;
  isLoading: boolean;
  organizationId: string;
  /** Counts the openings: nothing that was typed for one driver is left for the next. */
  turn: number;
};

/** A driver who looks for a fleet: who he is, what he was offered, what was written. */
export function JoinRequestDetailDrawer({
  open,
  onClose,
  request,
  isLoading,
  organizationId,
  turn,
}: JoinRequestDetailDrawerProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  // A name of blanks trims to an empty string, which || replaces but ?? would keep. The
  // placeholder title is for the time without a request, the fallback name for a driver without a
  // name.
  const name = request ? request.driver.name?.trim() || t("fallbackName") : t("detail.placeholderTitle");
  // Only a change to closed is passed on; opening is the parent's business. The body's key joins
  // request id and turn: opening request r1 as turn 3 gives r1-3, opening it again gives r1-4, so
  // React mounts it anew and its state is dropped. A refetch changes neither part, so the body
  // keeps its state while the list reloads.
  return (
    <Drawer open={open} onOpenChange={(next) => next || onClose()}>
      <SideDrawerContent
        className={`w-full lg:w-[clamp(30rem,38vw,44rem)] lg:max-w-none ${DRAWER_PANEL_CLASS}`}
        viewportClassName={DRAWER_HEADER_OFFSET_CLASS}
      >
        <header className="flex items-center gap-3 border-trovela-creme border-b px-6 py-5">
          <div className="min-w-0 flex-1">
            <DrawerTitle className="truncate text-trovela-navy text-xl">{name}</DrawerTitle>
            <DrawerDescription className="sr-only">{t("detail.description")}</DrawerDescription>
          </div>
          <Button variant="ghost" size="icon" className="size-9" aria-label={t("detail.close")} onClick={onClose}>
            <X aria-hidden="true" />
          </Button>
        </header>
        {request ? (
          <RequestDetail key={`${request.id}-${turn}`} request={request} organizationId={organizationId} />
        ) : (
          <p role="status" className="flex items-center gap-2 px-6 py-8 text-sm text-trovela-grey">
            {isLoading && <Spinner />}
            {t(isLoading ? "detail.loading" : "detail.empty")}
          </p>
        )}
      </SideDrawerContent>
    </Drawer>
  );
}

function DetailSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-3 border-trovela-creme border-b px-6 py-5">
      <h3 className={SECTION_HEADING_CLASS}>{title}</h3>
      {children}
    </section>
  );
}

/**
 * Needs a request that exists. What it shows is derived from the props on each render, and the
 * only state of its own is whether the offer dialog is open.
 */
function RequestDetail({ request, organizationId }: { request: DriverJoinRequest; organizationId: string }) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const [isOffering, setOffering] = useState(false);
  const { driver, profile, screening, offer } = request;
  // The same request gives different states to different fleets, so the organization has to go in
  // too: one in review is reserved for its own fleet and elsewhere for another.
  const state = joinRequestState(request, organizationId);
  // Both states mean that this fleet has the driver, with or without an offer. A reserved driver
  // gets two buttons, send and release; with offerSent only the release is left, and with
  // available only the offer.
  const isHeld = state === "offerSent" || state === "reserved";
  const contact = joinFacts([driver.email, driver.phone]);
  // A state with neither button leaves the row empty, and empty:hidden then takes it out so that
  // no gap stays. Messages are enabled for offerSent and joined only: a reserved driver has no
  // offer yet, so his thread is not read.
  return (
    <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto">
      <div className="flex flex-col items-start gap-3 border-trovela-creme border-b px-6 py-5 text-sm">
        <Badge variant={JOIN_REQUEST_TONES[state].badge}>{t(`status.${state}`)}</Badge>
        {state !== "available" && <p className="text-trovela-grey">{t(`status.${state}Hint`)}</p>}
        <div className="flex flex-wrap gap-2 empty:hidden">
          {canSendOffer(state) && (
            <Button size="chat" className="h-10" onClick={() => setOffering(true)}>
              {t("actions.sendOffer")}
            </Button>
          )}
          {isHeld && <ReleaseButton request={request} organizationId={organizationId} />}
        </div>
      </div>
      <DetailSection title={t("detail.profileHeading")}>
        <JoinRequestPlace profile={profile} />
        <JoinRequestChips screening={screening} />
        <p className="text-sm">{t(screening.trainingCompleted ? "trainingComplete" : "trainingIncomplete")}</p>
        <p className="text-sm text-trovela-grey">{contact || t("fallbackContact")}</p>
      </DetailSection>
      {offer && (
        <DetailSection title={t("offer.heading")}>
          <JoinRequestOfferSummary offer={offer} />
        </DetailSection>
      )}
      <DetailSection title={t("messages.title")}>
        <JoinRequestMessages
          key={request.id}
          organizationId={organizationId}
          requestId={request.id}
          enabled={state === "offerSent" || state === "joined"}
        />
      </DetailSection>
      <JoinRequestOfferDialog
        open={isOffering}
        onOpenChange={setOffering}
        request={request}
        organizationId={organizationId}
      />
    </div>
  );
}

/** Gives a driver back to all fleets; with him goes the offer, if he has got one. */
function ReleaseButton({ request, organizationId }: { request: DriverJoinRequest; organizationId: string }) {
  const t = useTranslations("fleetDrivers.joinRequests");
  // The first press only opens the question. The release is sent from the dialog's confirm button,
  // and its pending flag goes to the dialog.
  const release = useReleaseDriver(request.id);
  const refresh = useRefreshJoinRequests(organizationId);
  const [isAsking, setAsking] = useState(false);
  // Picks the wording, withdrawing an offer or releasing a driver; the call to the server is the
  // same for both.
  const hasOffer = Boolean(request.offer);
  // The question closes on success only, so after a failure it stays open for another try. The
  // refresh runs in both cases, because a failed release may mean that the list is out of date.
  // hasOffer travels along so that the success toast can still choose its words.
  const confirm = () => release.mutate({ hasOffer }, { onSuccess: () => setAsking(false), onSettled: refresh });
  return (
    <>
      <Button variant="outline" size="chat" className="h-10" onClick={() => setAsking(true)}>
        {t(hasOffer ? "offer.withdraw" : "actions.release")}
      </Button>
      <ConfirmDialog
        open={isAsking}
        title={t(hasOffer ? "offer.withdrawConfirmTitle" : "detail.releaseConfirmTitle")}
        description={t("detail.releaseConfirmBody")}
        cancelLabel={t("detail.releaseConfirmCancel")}
        confirmLabel={t(hasOffer ? "offer.withdrawConfirmAction" : "actions.release")}
        isDestructive
        isPending={release.isPending}
        onConfirm={confirm}
        onClose={() => setAsking(false)}
      />
    </>
  );
}
