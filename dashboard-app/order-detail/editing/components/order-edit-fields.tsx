/*
 * Lays out the fields of the order form, from the route down to the notes. It keeps no form values
 * itself: it shows edit.values, and each field hands its new value to change(), to the route or to
 * setPickupTime. What the driver has reported from the pickup decides whether cargo and vehicle
 * can still be changed. The pickup time has a field of its own only while the first stop has no
 * time window.
 */
import { create } from "@bufbuild/protobuf";
import { type OrderStop, useOrderFormOptions } from "#app/order-creation";
import {
  BookerContactSection,
  OrderingPartyField,
  PodInlineSettings,
  StopTimeWindowField,
  usePaidProofUpsell,
} from "#app/order-creation/components";
import type { MissingContact } from "#app/orders";
import { DISPLAY_TIME_ZONE, platformDate, useSession } from "#app/runtime";
import { type Order, OrderCrmContextSchema, type WaypointExecution, WaypointStatus } from "#sdk/gen/orders/v1/order_pb";
import { ProofOfDeliveryPolicySchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { DateTimeField, SelectField, StandardTextarea } from "#ui/fields";
import { StandardInput } from "#ui/foundation";
import type { OrderEdit } from "../data/use-order-edit";
import type { useStopSettings } from "../data/use-stop-settings";
import { crmContextRequest, podPolicyFormValues } from "../rules/order-edit-values";
import { RouteFields } from "./route-fields";
import { ShipmentFields } from "./shipment-fields";

type OrderEditFieldsProps = {
  order: Order;
  edit: OrderEdit;
  /**
   * Undefined while the settings are not there; windows then depend on the order alone, and no
   * slot length is passed on.
   */
  stopSettings: ReturnType<typeof useStopSettings>["data"];
  /** What the driver has reported from the pickup. */
  pickup: WaypointExecution | undefined;
  missingContact: MissingContact | undefined;
};

export function OrderEditFields({ order, edit, stopSettings, pickup, missingContact }: OrderEditFieldsProps) {
  const t = useTranslations("orderEdit");
  const tEditing = useTranslations("orderEditing");
  const tProof = useTranslations("dashboardPlaceOrder.podInline");
  const options = useOrderFormOptions("internal");
  // Offered to the booker section as the user's own contact, with an empty phone if none is known;
  // undefined without a session.
  const self = useSession().data?.user;
  const paidRequirementsUpsell = usePaidProofUpsell();
  // change() takes a partial update that names the edited field, while stops are changed through
  // route.
  const { values, change, route } = edit;
  // Once the driver has arrived at the pickup or completed it, shipment and vehicle are locked and
  // the proof settings are hidden. Without any report from the pickup, all three stay open.
  const isCargoLocked = pickup?.arrivedAt !== undefined || pickup?.status === WaypointStatus.COMPLETED;
  // An order that already has windows keeps showing them even when the setting is off, so they can
  // still be seen and changed.
  const hasWindows = stopSettings?.timeWindows || order.waypointTimeWindows.length > 0;
  const group = "mt-6 flex flex-col gap-4 border-t pt-6";

  return (
    <>
      <RouteFields
        order={order}
        route={route}
        withContacts
        missingContact={missingContact}
        {...(hasWindows && {
          // Replaces the one stop with the same id and passes the others on as they are. The lock
          // goes by index, so the index must be that of the stop in the route. Without windows the
          // prop is left out altogether.
          renderTimeWindow: (stop: OrderStop, index: number) => (
            <StopWindow
              stop={stop}
              isLocked={route.lockedIndices.includes(index)}
              onChange={(changed) =>
                route.changeStops(route.stops.map((known) => (known.id === stop.id ? changed : known)))
              }
              defaultStart={plannedStart(order)}
              slotMinutes={stopSettings?.slotMinutes}
            />
          ),
        })}
      />
      {!route.stops[0]?.timeWindow && (
        <div className={group}>
          <div className="flex max-w-sm flex-col gap-1.5">
            <span aria-hidden="true" className="font-medium text-label">
              {tEditing("pickupTime")}
            </span>
            <DateTimeField
              label={tEditing("pickupTime")}
              size="sm"
              value={edit.pickupTime}
              onChange={edit.setPickupTime}
            />
          </div>
        </div>
      )}
      <div className={group}>
        <ShipmentFields
          details={values.shipmentDetails}
          onChange={(shipmentDetails) => change({ shipmentDetails })}
          categories={options.categories}
          fleetCatalog={options.fleetCatalog}
          isLocked={isCargoLocked}
        />
        <SelectField
          id="edited-vehicle-type"
          size="sm"
          className="max-w-sm"
          label={t("vehicle")}
          value={values.vehicleTypeId}
          options={options.vehicles.map(({ id, name }) => ({ value: id, label: name }))}
          onValueChange={(vehicleTypeId) => change({ vehicleTypeId })}
          disabled={isCargoLocked}
        />
      </div>
      {!isCargoLocked && (
        <div className={group}>
          <h3 className="font-semibold text-base">{tProof("title")}</h3>
          <PodInlineSettings
            showHeading={false}
            value={podPolicyFormValues(values)}
            onChange={(policy) => change({ proofOfDeliveryPolicy: create(ProofOfDeliveryPolicySchema, policy) })}
            arrivalLocationCheck
            paidRequirementsUpsell={paidRequirementsUpsell}
          />
        </div>
      )}
      <div className={group}>
        {options.internal?.orderingPartyVisible && (
          <OrderingPartyField
            organizationId={order.organizationId}
            value={crmContextRequest(values.crmContext)}
            onChange={(customer) => {
              // The field edits the customer but not the contexts of the stops. They are taken
              // from the current values and placed last, so choosing another customer does not
              // lose them.
              const { stopContexts } = values.crmContext;
              change({ crmContext: create(OrderCrmContextSchema, { ...customer, stopContexts }) });
            }}
          />
        )}
        <div className="grid gap-4 sm:grid-cols-2">
          <StandardInput
            size="sm"
            label={tEditing("reference")}
            value={values.internalReference}
            onChange={({ target }) => change({ internalReference: target.value })}
          />
          <StandardInput
            size="sm"
            label={tEditing("tourNumber")}
            value={values.externalTms.tourNumber}
            onChange={({ target }) => change({ externalTms: { ...values.externalTms, tourNumber: target.value } })}
          />
        </div>
        <BookerContactSection
          id="edited-booker"
          value={values.bookerContact}
          onChange={(bookerContact) => change({ bookerContact })}
          self={self && { name: self.name, phone: self.phoneNumber ?? "", email: self.email }}
        />
        <StandardTextarea
          label={t("notes")}
          placeholder={t("notesPlaceholder")}
          minRows={3}
          containerStyle={{ "--st-font-size": "14px", "--st-border-radius": "8px" }}
          value={values.notes}
          onChange={({ target }) => change({ notes: target.value })}
        />
      </div>
    </>
  );
}

/**
 * Gives a new window its starting point. Text that is no date yields an invalid Date, whose time
 * is NaN, and platformDate() steps in for it.
 */
function plannedStart({ scheduledTime }: Order): Date {
  const planned = new Date(scheduledTime);
  return Number.isNaN(planned.getTime()) ? platformDate() : planned;
}

/**
 * The stop goes in and comes back whole, so the caller can swap it by id.
 */
type StopWindowProps = {
  stop: OrderStop;
  isLocked: boolean;
  onChange: (stop: OrderStop) => void;
  defaultStart: Date;
  slotMinutes: number | undefined;
};

/**
 * Edits the time window of one stop; a locked stop shows nothing here, not even a window it
 * already has.
 */
function StopWindow({ stop, isLocked, onChange, defaultStart, slotMinutes }: StopWindowProps) {
  // The window is split off so that clearing it returns a stop without the key, rather than one
  // with timeWindow set to undefined. Setting a window puts it back beside the other properties,
  // which stay as they were.
  const { timeWindow, ...others } = stop;
  if (isLocked) return null;
  return (
    <StopTimeWindowField
      value={timeWindow}
      onChange={(changed) => onChange(changed ? { ...others, timeWindow: changed } : others)}
      defaultStart={defaultStart}
      timeZone={DISPLAY_TIME_ZONE}
      className="w-37 shrink-0"
      {...(slotMinutes && { slotMinutes })}
    />
  );
}
