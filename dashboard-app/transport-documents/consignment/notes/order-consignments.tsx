/*
 * Draws an order's consignment notes and the buttons that prepare new ones, either for an offered
 * part of the route or for the whole of it. Preparing a note refreshes the listing first, then
 * opens the edit dialog on the new note and remembers it as created. That memory brings up a hint
 * which can turn on automatic notes for the fleet. The panel holds the dialog state for the notes
 * below it, while the listing itself belongs to the parent and changes only through refresh.
 */
import { useQuery } from "@tanstack/react-query";
import { Plus, X } from "lucide-react";
import { useState } from "react";
import { routeStops } from "#app/orders";
import { useWaypointLabel } from "#app/orders/goods";
import { safeLocalStorage } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { canManageFleetSettingsFromRoles } from "#app/session";
import {
  type Consignment,
  type ConsignmentCarriageOffer,
  ConsignmentFormat,
  type ConsignmentListing,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { ConsignmentFailure, PRIVATE } from "../components/consignment-dialog";
import type { ConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { useSetConsignmentPreference } from "../data/use-set-consignment-preference";
import { type CarriageRange, carriageOfNote, shownNotes } from "../rules/carriages";
import { type NoteMember, NoteView, type OpenNoteDialog } from "./note-view";

type ConsignmentPanelProps = NoteMember & {
  order: Order;
  client: ConsignmentClient;
  listing: ConsignmentListing;
  refresh: () => Promise<unknown>;
  /** Where the photos of handovers can be fetched, by their artifact. */
  artifactUrls?: ReadonlyMap<string, string>;
};

/**
 * One shared map as the default keeps the prop's identity the same between renders.
 */
const NO_URLS: ReadonlyMap<string, string> = new Map();
/**
 * Has to stay a single object: createButton finds the pressed button by identity, which an object
 * made anew on each render would fail.
 */
const WHOLE_ROUTE = { pickupWaypointId: "", deliveryWaypointId: "" };

/**
 * An offer can be passed as a Route just as it is, because send takes only these two ids out of
 * it.
 */
type Route = Pick<ConsignmentCarriageOffer, "pickupWaypointId" | "deliveryWaypointId">;

/** The consignment notes of an order, and the way to new ones. */
export function ConsignmentPanel({
  order,
  client,
  listing,
  refresh,
  artifactUrls = NO_URLS,
  ...member
}: ConsignmentPanelProps) {
  const t = useTranslations("consignments");
  const labelOf = useCarriageLabel(order);
  // One dialog at most is open in the whole panel. It is kept with its note's id, and only the
  // note with that id receives it.
  const [open, setOpen] = useState<{ noteId: string; dialog: OpenNoteDialog }>();
  const [created, setCreated] = useState<Consignment>();
  // What a note replaced is looked up further down in the full listing, not in this list that
  // shownNotes derives from it.
  const notes = shownNotes(listing.consignments);
  const offers = listing.carriageOffers;
  const prepare = useChange({
    send: async ({ pickupWaypointId, deliveryWaypointId }: Route, requestId) => {
      const carriage = { orderId: order.id, pickupWaypointId, deliveryWaypointId };
      return (await client.prepareConsignment({ ...carriage, requestId })).consignment;
    },
    ifUnanswered: {
      // For a request that got no answer, these three tell how to find its note: newIn lists the
      // order's notes afresh, held gives those already on screen, and isIt compares the route.
      // Without a pickup id there is no route to compare, so isIt accepts the note as it is.
      newIn: async () => (await client.listConsignments({ orderId: order.id })).consignments,
      held: () => listing.consignments,
      isIt: ({ currentRevision }, { pickupWaypointId, deliveryWaypointId }) =>
        !pickupWaypointId || shows(currentRevision?.contents, { pickupWaypointId, deliveryWaypointId }),
    },
    async onSuccess(note) {
      // Its dialog belongs to the note in the list.
      await refresh();
      // An answer without a note still refreshes the list, but opens no dialog and brings no hint.
      if (!note) return;
      setCreated(note);
      // A dialog that the user opened while the request ran stays open; the new note's dialog
      // doesn't push it aside.
      setOpen((now) => now ?? { noteId: note.id, dialog: { kind: "edit", showMissing: false } });
    },
  });
  // Must stay below the hooks, which have to run in the same order on each render. Existing notes
  // are shown even when the listing offers no preparation.
  if (notes.length === 0 && !listing.offerPreparation) return null;

  const isPart = (note: Consignment) => {
    const { from, to } = carriageOfNote(note, order);
    // Waypoints count from 0 to stops.length + 1. With two stops the whole route is 0 to 3, so a
    // note from 0 to 2 or from 1 to 3 covers only a part.
    return from > 0 || to < order.stops.length + 1;
  };
  // A single note over the whole route, with no offers beside it, needs no label because there is
  // nothing to tell it apart from.
  const needsLabels = offers.length > 0 || notes.length > 1 || notes.some(isPart);
  // Notes and offers count together: one note and one offer make 2 and give outlined buttons,
  // while a lone offer gets the default one.
  const isSeveral = notes.length + offers.length > 1;

  const createButton = (route: Route, carriage?: string) => {
    // Compares the object itself, so the spinner appears on the button that was pressed, although
    // the pending request disables the others too.
    const isPressed = prepare.isPending && prepare.variables === route;
    return (
      <Button
        variant={isSeveral ? "outline" : "default"}
        size="chat"
        className="self-start"
        aria-label={carriage && t("actionFor", { action: t("create"), carriage })}
        disabled={prepare.isPending}
        onClick={() => prepare.mutate(route)}
      >
        {isPressed ? <Spinner className="size-4" /> : <Plus aria-hidden="true" />}
        {t("create")}
      </Button>
    );
  };

  return (
    <section
      {...PRIVATE}
      aria-label={t("title")}
      className="grid gap-x-3 gap-y-2 border-t px-6 py-4 text-sm sm:grid-cols-[7rem_minmax(0,1fr)]"
    >
      <h4 className="font-semibold text-caps text-trovela-grey uppercase leading-5">{t("title")}</h4>
      <div ref={nextFocusRef} className="flex min-w-0 flex-col gap-4 [&>*+*]:border-t [&>*+*]:pt-4">
        {notes.map((note) => (
          <NoteView
            key={note.id}
            note={note}
            replaced={listing.consignments.find(({ replacementConsignmentId: id }) => id === note.id)}
            order={order}
            carriage={needsLabels ? labelOf(carriageOfNote(note, order)) : undefined}
            member={member}
            client={client}
            refresh={refresh}
            artifactUrls={artifactUrls}
            dialog={open?.noteId === note.id ? open.dialog : undefined}
            onDialog={(dialog) => setOpen(dialog && { noteId: note.id, dialog })}
          />
        ))}
        {listing.offerPreparation &&
          offers.map((offer) => {
            // Offers carry waypoint indexes beside their ids. The label needs the indexes, while
            // the request and the React key use the ids.
            const carriage = labelOf({ from: offer.pickupWaypointIndex, to: offer.deliveryWaypointIndex });
            return (
              <div key={`${offer.pickupWaypointId}:${offer.deliveryWaypointId}`} className="flex flex-col gap-2">
                <p>{carriage}</p>
                {createButton(offer, carriage)}
              </div>
            );
          })}
        {notes.length === 0 && offers.length === 0 && <div>{createButton(WHOLE_ROUTE)}</div>}
        {prepare.isError && (
          <div>
            <ConsignmentFailure error={prepare.error} />
          </div>
        )}
        {created && (
          <PreferenceHint
            client={client}
            member={member}
            created={notes.find(({ id }) => id === created.id) ?? created}
          />
        )}
      </div>
    </section>
  );
}

/** "Pickup · Lindenallee 12 → Drop-off · Am Markt 3" */
function useCarriageLabel(order: Order) {
  const t = useTranslations("consignments");
  const label = useWaypointLabel();
  const places = routeStops(order);
  // The hooks above run once per render and a plain function is returned, so the panel may call it
  // inside loops and conditions.
  return ({ from, to }: CarriageRange) => {
    // An index with no stop or no address passes undefined to the label instead of throwing.
    const at = (index: number) => label({ index }, order.stops.length, places[index]?.location?.address);
    return t("carriage", { from: at(from), to: at(to) });
  };
}

/**
 * The fleet's id is part of the key, so dismissing the hint in one fleet leaves it in place for
 * another in the same browser.
 */
const dismissalKey = (organizationId: string) => `trovela.consignment-hint-dismissed.${organizationId}`;

type PreferenceHintProps = { client: ConsignmentClient; member: NoteMember; created: Consignment };

/** Whoever writes notes by hand hears that the platform can do it. */
function PreferenceHint({ client, member, created }: PreferenceHintProps) {
  const t = useTranslations("consignments.autoCreate");
  const { organizationId, userId, roles } = member;
  // Storage is read once, on mount. If there is none, the comparison with "true" fails and the
  // hint counts as not dismissed.
  const [isDismissed, setDismissed] = useState(
    () => safeLocalStorage()?.getItem(dismissalKey(organizationId)) === "true",
  );
  // Also gates the query below, so the preference isn't fetched for somebody who wouldn't see the
  // hint: one who dismissed it, can't manage fleet settings, or created a note that belongs to
  // another organization.
  const isWanted = !isDismissed && created.organizationId === organizationId && canManageFleetSettingsFromRoles(roles);
  const queries = consignmentQueries(client, organizationId, userId);
  const { data } = useQuery({ ...queries.preference(), enabled: isWanted });
  // The hint's button sends the created note's own mode: after an electronic note it turns on
  // electronic ones, after a paper note paper ones.
  const change = useSetConsignmentPreference(client, organizationId, userId);
  // While the preference loads, data is undefined and differs from UNSPECIFIED, so the hint
  // doesn't flash up before it is known that no format is set.
  if (!isWanted || data?.mode !== ConsignmentFormat.UNSPECIFIED) return null;
  return (
    <div className="flex flex-col gap-1">
      <div className="flex items-start gap-2 rounded-lg bg-trovela-creme/50 px-3 py-2">
        <p className="min-w-0 flex-1">
          {t("hint")}{" "}
          <button
            type="button"
            disabled={change.isPending}
            onClick={() => change.mutate(created.mode, { onSuccess: () => toast.success(t("enabled")) })}
            className="rounded-sm font-semibold underline underline-offset-4 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            {t("action")}
          </button>
        </p>
        <button
          type="button"
          aria-label={t("dismiss")}
          onClick={() => {
            // The stored flag serves later mounts and the state hides the hint at once. Without
            // storage the dismissal lasts until this component unmounts.
            safeLocalStorage()?.setItem(dismissalKey(organizationId), "true");
            setDismissed(true);
          }}
          className="rounded-sm p-0.5 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          <X aria-hidden="true" className="size-4" />
        </button>
      </div>
      <ConsignmentFailure error={change.error} />
    </div>
  );
}
