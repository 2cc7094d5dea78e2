import { useState } from "react";
import { draftStopActivity, emptyStopContact, type OrderStop } from "#app/order-creation";
import { type ExternalTmsDraft, setStopShipmentNumbers, shipmentNumbersOfStop } from "#app/orders";
import { type ContactField, DeliveryModal, type StopNoticeCustomer, withContact } from "./delivery-modal";
import { stopAddressId } from "./stop-focus";

/** The stop whose contact is edited, and the row that the form points at. */
export type EditedContact = { index: number; row: HTMLElement; focusField?: ContactField };

export type OrderNoticeCustomer = Pick<StopNoticeCustomer, "orderAccountId" | "orderAccountName">;

/** What is asked about the people at a stop. */
export type StopContactFields = {
  /** Stops on the way may load as well as unload. */
  activities: boolean;
  emailField: boolean;
  /** The fleet in whose directory the stop's customer is found and kept. */
  directoryId?: string | undefined;
  /** Each stop may have a customer of its own; else the directory only knows the people. */
  stopCustomers?: boolean;
  /** The customer of the whole order, where people at its stops hear of the driver's arrival. */
  orderCustomer?: OrderNoticeCustomer | undefined;
  /** The customer's tour, whose shipments are noted stop by stop. */
  tour?: { reference: ExternalTmsDraft; onChange: (reference: ExternalTmsDraft | undefined) => void } | undefined;
};

type StopContactEditorProps = StopContactFields & {
  edited: EditedContact | undefined;
  stops: readonly OrderStop[];
  onChange: (stops: OrderStop[]) => void;
  onClose: () => void;
};

/** Edits whom the driver meets at one of the stops. */
export function StopContactEditor({
  edited,
  stops,
  activities,
  emailField,
  directoryId,
  stopCustomers = true,
  orderCustomer,
  tour,
  onChange,
  onClose,
}: StopContactEditorProps) {
  const stop = edited && stops[edited.index];
  // The form closes with its last values still in view.
  const [shown, setShown] = useState({ edited, stop });
  if (edited && stop && (shown.edited !== edited || shown.stop !== stop)) setShown({ edited, stop });
  if (!shown.edited || !shown.stop) return null;
  const { id, type, activity, deliveryInfo, placeName, crm } = shown.stop;
  return (
    <DeliveryModal
      open={stop !== undefined}
      anchorEl={shown.edited.row}
      index={shown.edited.index}
      focusField={shown.edited.focusField}
      stopType={type}
      activity={activities ? draftStopActivity(shown.stop) : activity}
      initialInfo={deliveryInfo ?? emptyStopContact()}
      stopPlaceName={placeName}
      emailField={emailField}
      arrivalNoticeField={
        orderCustomer && { ...orderCustomer, accountId: crm?.crmAccountId, accountName: crm?.crmAccountDisplayName }
      }
      directory={
        directoryId
          ? { organizationId: directoryId, initial: crm, place: shown.stop, hasCustomers: stopCustomers }
          : undefined
      }
      shipmentsField={tour && { initial: shipmentNumbersOfStop(tour.reference, id) }}
      onClose={onClose}
      onSave={(details) => {
        onChange(stops.map((candidate) => (candidate.id === id ? withContact(candidate, details) : candidate)));
        const { shipmentNumbers } = details;
        if (tour && shipmentNumbers) tour.onChange(setStopShipmentNumbers(tour.reference, id, shipmentNumbers));
        onClose();
      }}
      focusAfterSave={() => document.getElementById(stopAddressId(id))}
    />
  );
}
