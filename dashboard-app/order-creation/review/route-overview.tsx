/*
 * Turns the order draft into the texts that `RouteSummaryCard` shows, with the goods as its
 * children. Each stop gets its address, contact, time window and arrival notice, while the pickup
 * time is worked out separately for the whole order. Both kinds of time go through
 * `useWindowLabel`, so they are worded alike. Nothing is edited here: `onEdit` and `onStopSelect`
 * hand that to the parent.
 */
import { formatTimeWindowInput, platformDate } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useNoticePlanText } from "#app/support-chat/shipment-notifications";
import { useLocale, useTranslations } from "#ui/environment";
import { vehicleIconSource } from "#ui/logistics";
import { useFormArrivalNotices } from "../components/stops/use-form-arrival-notices";
import { useTimeWindowLabels } from "../components/time-windows/use-time-window-labels";
import { usePickupText } from "../components/transport/use-pickup-text";
import type { OrderDraft } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import { pickupSlot } from "../rules/pickup-slot";
import { RouteSummaryCard } from "./route-summary-card";
import { ShipmentItemsSummary } from "./shipment-items-summary";

type RouteOverviewProps = {
  draft: OrderDraft;
  /** People at the stops hear of the driver's arrival. */
  withNotices: boolean;
  onEdit: () => void;
  onStopSelect?: ((index: number, element: HTMLElement) => void) | undefined;
  disabled: boolean;
};

/**
 * Blank parts are dropped before joining, so a name without a phone number gets no separator. If
 * nothing is left, the result is undefined rather than an empty text.
 */
const toSummary = ({ address, placeName, deliveryInfo }: OrderStop) => {
  const contact = [deliveryInfo?.name, formatPhoneNumber(deliveryInfo?.phone ?? "")]
    .map((text) => text?.trim())
    .filter(Boolean);
  return { name: placeName?.trim() || undefined, address, contact: contact.join(" · ") || undefined };
};

/** Route, pickup, vehicle and goods of the order that is about to be sent. */
export function RouteOverview({ draft, withNotices, onEdit, onStopSelect, disabled }: RouteOverviewProps) {
  const t = useTranslations();
  // Keyed by the position of the stop in `draft.stops`, so both must come from the same list.
  const notices = useFormArrivalNotices(draft.stops, {
    active: withNotices,
    orderAccountId: draft.crmContext?.crmAccountId,
    booker: draft.bookerContact,
  });
  const planText = useNoticePlanText();
  const windowLabelOf = useWindowLabel();
  const pickupLabel = usePickupLabel(draft);
  const customer = draft.crmContext;
  // A quantity is written only above 1, and options only if there are some: two tail lifts with
  // options A and B give "2 × Tail lift (A, B)", a single one without options just "Tail lift".
  const extras = Object.values(draft.extras.selected).map(({ name, optionNames, quantity }) =>
    [quantity && quantity > 1 && `${quantity} ×`, name, optionNames.length > 0 && `(${optionNames.join(", ")})`]
      .filter(Boolean)
      .join(" "),
  );
  // The first stop carries no time window of its own, as its time appears under `pickupLabel`. A
  // stop without a notice plan gets no notice text. Extras that come out empty are dropped, and
  // with none left the label is undefined.
  return (
    <RouteSummaryCard
      stops={draft.stops.map((stop, index) => {
        const plan = notices.get(index);
        // That of the pickup stands below, as the order's own time.
        const timeWindow = index > 0 ? windowLabelOf(stop) : undefined;
        return { ...toSummary(stop), timeWindow, notice: plan && planText(plan) };
      })}
      onStopSelect={onStopSelect}
      pickupLabel={pickupLabel}
      vehicleName={draft.vehicle?.name ?? "—"}
      vehicleIconSrc={draft.vehicle ? vehicleIconSource(draft.vehicle) : undefined}
      extrasLabel={extras.filter(Boolean).join(", ") || undefined}
      facts={[
        {
          label: t("chatPresentation.customer"),
          text: customer?.crmAccountDisplayName || customer?.contactSnapshot?.name,
        },
        { label: t("dashboardPlaceOrder.internalAssignment.reference"), text: draft.internalReference },
        {
          label: t("dashboardPlaceOrder.internalAssignment.tourNumber"),
          text: draft.externalTmsReference?.tourNumber,
        },
        { label: t("orderEdit.notes"), text: draft.driverNotes },
      ]}
      onEdit={onEdit}
      editDisabled={disabled}
      labels={{
        route: t("fleetInternalOrders.create.route"),
        edit: t("dashboardOrderConfirm.edit"),
        addContact: t("orderSheet.arrivalNotice.addContact"),
        pickup: t("fleetDispatch.pickup"),
        vehicle: t("dashboardPlaceOrder.vehicleType"),
      }}
    >
      <ShipmentItemsSummary
        lines={draft.shipmentDetails?.lines ?? []}
        description={draft.shipmentDetails?.cargoDescription}
      />
    </RouteSummaryCard>
  );
}

/**
 * Returns a function, so that the hooks run once per render however many stops are labelled. A
 * stop without a window gives undefined, and the current time is read anew at each call.
 */
function useWindowLabel() {
  const locale = useLocale();
  const labels = useTimeWindowLabels();
  return ({ timeWindow }: OrderStop) =>
    (timeWindow && formatTimeWindowInput(timeWindow, locale, { labels, now: platformDate() })) || undefined;
}

/**
 * The time window of the first stop is used only if the draft has no pickup slot. In all other
 * cases, including a draft without stops or a window without a label, the text comes from
 * `scheduledAt`.
 */
function usePickupLabel(draft: OrderDraft): string {
  const pickupText = usePickupText({ repeats: draft.series !== undefined });
  const windowLabelOf = useWindowLabel();
  const [first] = draft.stops;
  const windowLabel = first && !pickupSlot(draft) && windowLabelOf(first);
  return windowLabel || pickupText(new Date(draft.scheduledAt));
}
