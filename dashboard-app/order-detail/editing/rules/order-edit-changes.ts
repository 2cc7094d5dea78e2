import type { OrderStop } from "#app/order-creation";
import { timeWindowInputsEqual } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { OrderEditPath } from "./order-edit-values";
import { stopDetailsFingerprint } from "./order-route-stops";

export type OrderEditChange =
  | "route"
  | "pickupTime"
  | "timeWindows"
  | "stops"
  | "vehicle"
  | "customer"
  | "booker"
  | "reference"
  | "externalTour"
  | "proof"
  | "shipment"
  | "notes";

const changesByPath: Partial<Record<OrderEditPath, OrderEditChange>> = {
  notes: "notes",
  internal_reference: "reference",
  contact: "customer",
  booker_contact: "booker",
  shipment_details: "shipment",
  vehicle_type_id: "vehicle",
  proof_of_delivery_policy: "proof",
  crm_context: "customer",
  external_tms_reference: "externalTour",
};

type EditedOrder = {
  routeDirty: boolean;
  pickupTimeChanged: boolean;
  /** The stops as the form has them, and as the order has them. */
  stops: readonly OrderStop[];
  knownStops: readonly OrderStop[];
  paths: readonly OrderEditPath[];
};

/** What a user has changed, in the words of the form. */
export function orderEditChanges({
  routeDirty,
  pickupTimeChanged,
  stops,
  knownStops,
  paths,
}: EditedOrder): OrderEditChange[] {
  const differs = (isOther: (stop: OrderStop, known: OrderStop | undefined) => boolean) =>
    stops.some((stop) =>
      isOther(
        stop,
        knownStops.find(({ id }) => id === stop.id),
      ),
    );
  const changes: (OrderEditChange | false | undefined)[] = [
    routeDirty && "route",
    pickupTimeChanged && "pickupTime",
    differs((stop, known) => !timeWindowInputsEqual(stop.timeWindow, known?.timeWindow)) && "timeWindows",
    differs((stop, known) => detailsOf(stop) !== detailsOf(known ?? { ...stop, deliveryInfo: undefined })) && "stops",
    ...paths.map((path) => changesByPath[path]),
  ];
  return [...new Set(changes.filter((change): change is OrderEditChange => Boolean(change)))];
}

/** Drivers hear of new places and times, unless they have no account. */
export const isDriverTold = ({ assignment }: Order, changes: readonly OrderEditChange[]): boolean =>
  !!assignment?.driverUserId &&
  (["route", "pickupTime", "timeWindows"] as const).some((change) => changes.includes(change));

type NamedStop = Omit<OrderStop, "deliveryInfo"> & { deliveryInfo?: OrderStop["deliveryInfo"] | undefined };

/** Whom the driver meets, wherever the stop is and whenever it is served. */
const detailsOf = ({ deliveryInfo, placeName }: NamedStop): string =>
  stopDetailsFingerprint([
    { id: "", type: "pickup", address: "", ...(deliveryInfo && { deliveryInfo }), ...(placeName && { placeName }) },
  ]);
