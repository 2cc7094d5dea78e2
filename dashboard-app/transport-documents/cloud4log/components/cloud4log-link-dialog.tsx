/*
 * Searches Cloud4Log by sender and note number, then links a chosen match to a pickup and a
 * delivery stop of the order. The form keeps the typed lookup and the two stops in state, and
 * submitting it sends a trimmed copy of the lookup. Matches stay on screen until the lookup is
 * edited or searched again, and a click on one sends its key together with the lookup that found
 * it. After a successful link the caller's reload runs first, then the dialog closes.
 */
import { useState } from "react";
import { shows, useChange } from "#app/runtime/changes";
import { EditorDialog, useIsChanged } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { DialogHeader, DialogTitle } from "#ui/overlays";
import type { Cloud4LogClient } from "../data/cloud4log-queries";
import { cloud4logErrorKind, isCloud4LogLeg, listCloud4LogStops } from "../rules/cloud4log";

const MAX_GLN_LENGTH = 13;
const MAX_REFERENCE_LENGTH = 1024;
/**
 * Serves as the empty form and as the source of the `Lookup` type, so a field added here also has
 * to be given in the submit handler below.
 */
const NO_LOOKUP = { consignorGln: "", number: "", orderNumber: "" };

type Lookup = typeof NO_LOOKUP;
/**
 * What one click sends: the lookup that led to the match, the key of the match and both ends of
 * the leg.
 */
type Link = { lookup: Lookup; deliveryNoteKey: string; pickupWaypointId: string; deliveryWaypointId: string };

type Cloud4LogLinkDialogProps = {
  client: Cloud4LogClient;
  organizationId: string;
  order: Order;
  onClose: () => void;
  /** Awaited before the dialog closes. */
  onLinked: () => Promise<unknown>;
};

/** Finds a delivery note at Cloud4Log and ties it to one leg of the order. */
export function Cloud4LogLinkDialog({ client, organizationId, order, onClose, onLinked }: Cloud4LogLinkDialogProps) {
  const t = useTranslations("cloud4log");
  const stops = listCloud4LogStops(order);
  // Without stops in between there is only one possible leg, so both ends are chosen in advance.
  // The two ids are the fixed ones that `listCloud4LogStops` gives to the ends of a route.
  // Otherwise both start as "", which matches no listed stop and keeps linking disabled.
  const isDirect = order.stops.length === 0;
  const [lookup, setLookup] = useState(NO_LOOKUP);
  const [pickupId, setPickupId] = useState(isDirect ? "pickup" : "");
  const [deliveryId, setDeliveryId] = useState(isDirect ? "dropoff" : "");
  const request = { organizationId, orderId: order.id };
  const isChanged = useIsChanged({ lookup, pickupId, deliveryId });
  const search = useChange({
    send: async (sent: Lookup) => (await client.lookupCloud4LogDeliveryNotes({ ...request, lookup: sent })).matches,
    ifUnanswered: "again",
  });
  const link = useChange({
    send: async (wanted: Link) => (await client.linkCloud4LogDeliveryNote({ ...request, ...wanted })).note,
    // When no answer arrives, the order's notes are listed to see whether the link was made after
    // all. The comparison takes only the note key and the two waypoint ids; the lookup is left out
    // because it tells how the note was found, not what was linked.
    ifUnanswered: async ({ lookup: _, ...wanted }) =>
      (await client.listCloud4LogDeliveryNotes(request)).notes.find((note) => shows(note, wanted)),
    // If `onLinked` rejects, `onClose` is not reached and the dialog stays open.
    onSuccess: async () => {
      await onLinked();
      onClose();
    },
  });
  const isBusy = search.isPending || link.isPending;
  // An id that is empty or no longer listed gives undefined, which `isCloud4LogLeg` treats as not
  // chosen.
  const stopOf = (id: string) => stops.find(({ waypointId }) => waypointId === id);
  // The delivery has to lie after the pickup: positions 0 and 2 pass, while 2 and 0 or the same
  // stop twice do not.
  const canLink = !isBusy && isCloud4LogLeg(stopOf(pickupId), stopOf(deliveryId));
  const failure = search.error ?? link.error;

  function linkTo(deliveryNoteKey: string): void {
    const leg = { pickupWaypointId: pickupId, deliveryWaypointId: deliveryId };
    // Uses the values of the search that gave the matches, already trimmed, instead of the form's
    // state. After a reset there are none, and nothing is sent.
    if (search.variables) link.mutate({ lookup: search.variables, deliveryNoteKey, ...leg });
  }
  // Matches belong to the lookup that found them, so any edit clears them along with both errors.
  // The stop fields don't come through here: choosing another leg leaves the matches in place.
  function edit(changes: Partial<Lookup>): void {
    setLookup({ ...lookup, ...changes });
    search.reset();
    link.reset();
  }
  const field = (name: keyof Lookup, label: "gln" | "number" | "orderNumber", maxLength = MAX_REFERENCE_LENGTH) => (
    <StandardInput
      size="sm"
      label={t(label)}
      autoComplete="off"
      required={label !== "orderNumber"}
      maxLength={maxLength}
      disabled={isBusy}
      value={lookup[name]}
      onChange={({ target }) => edit({ [name]: target.value })}
    />
  );
  // Positions count from 0 and are shown from 1, so the pickup reads as stop 1, in line with the
  // legs that the order panel shows.
  const stopField = (label: "pickup" | "delivery", value: string, onValueChange: (id: string) => void) => (
    <SelectField
      id={`cloud4log-${label}`}
      size="sm"
      label={t(label)}
      placeholder={t("chooseStop")}
      value={value}
      disabled={isBusy}
      options={stops.map(({ position, waypointId, address }) => ({
        value: waypointId,
        label: joinFacts([t("stop", { number: position + 1 }), address]),
      }))}
      onValueChange={onValueChange}
    />
  );

  return (
    <EditorDialog
      open
      onClose={onClose}
      isChanged={isChanged}
      isSaving={isBusy}
      className="max-w-lg"
      data-dd-privacy="mask"
    >
      <DialogHeader>
        <DialogTitle>{t("link")}</DialogTitle>
      </DialogHeader>
      <form
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          // Keeps the browser from loading a new page. React passes events up its own component
          // tree, even out of a portal, so without the second call a form around this dialog would
          // see the submit too.
          event.preventDefault();
          event.stopPropagation();
          if (isBusy) return;
          // An earlier link error would otherwise remain below the new matches.
          link.reset();
          search.mutate({
            consignorGln: lookup.consignorGln.trim(),
            number: lookup.number.trim(),
            orderNumber: lookup.orderNumber.trim(),
          });
        }}
      >
        {field("consignorGln", "gln", MAX_GLN_LENGTH)}
        {field("number", "number")}
        {field("orderNumber", "orderNumber")}
        <div className="grid gap-4 sm:grid-cols-2">
          {stopField("pickup", pickupId, setPickupId)}
          {stopField("delivery", deliveryId, setDeliveryId)}
        </div>
        <Button type="submit" size="sm" className="self-start px-4" disabled={isBusy}>
          {search.isPending && <Spinner className="size-4" />}
          {t("search")}
        </Button>
      </form>
      {search.data?.length === 0 && (
        <p role="status" className="text-sm">
          {t("noMatches")}
        </p>
      )}
      {search.data && search.data.length > 0 && (
        <section aria-label={t("matches")} className="flex flex-col gap-2 text-sm">
          <h3 className="font-semibold">{t("matches")}</h3>
          {search.data.map(({ key, number, orderNumber }) => (
            <Button
              key={key}
              variant="outline"
              size="chat"
              className="h-auto min-h-10 justify-start whitespace-normal py-2 text-start"
              disabled={!canLink}
              onClick={() => linkTo(key)}
            >
              {link.isPending && link.variables.deliveryNoteKey === key && <Spinner className="size-4" />}
              {joinFacts([number, orderNumber, key])}
            </Button>
          ))}
        </section>
      )}
      {failure && (
        <p role="alert" className="text-destructive text-sm">
          {t(`errors.${cloud4logErrorKind(failure)}`)}
        </p>
      )}
    </EditorDialog>
  );
}
