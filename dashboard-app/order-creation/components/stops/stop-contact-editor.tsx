import { useState } from "react";
import { draftStopActivity, emptyStopContact, type OrderStop } from "#app/order-creation";
import { DeliveryModal, withContact } from "./delivery-modal";
import { stopAddressId } from "./stop-focus";

/** The stop whose contact is edited, and the row that the form points at. */
export type EditedContact = { index: number; row: HTMLElement };

type StopContactEditorProps = {
  edited: EditedContact | undefined;
  stops: readonly OrderStop[];
  /** Stops on the way may load as well as unload. */
  activities: boolean;
  emailField: boolean;
  onChange: (stops: OrderStop[]) => void;
  onClose: () => void;
};

/** Edits whom the driver meets at one of the stops. */
export function StopContactEditor({
  edited,
  stops,
  activities,
  emailField,
  onChange,
  onClose,
}: StopContactEditorProps) {
  const stop = edited && stops[edited.index];
  // The form closes with its last values still in view.
  const [shown, setShown] = useState({ edited, stop });
  if (edited && stop && (shown.edited !== edited || shown.stop !== stop)) setShown({ edited, stop });
  if (!shown.edited || !shown.stop) return null;
  const { id, type, activity, deliveryInfo, placeName } = shown.stop;
  return (
    <DeliveryModal
      open={stop !== undefined}
      anchorEl={shown.edited.row}
      index={shown.edited.index}
      stopType={type}
      activity={activities ? draftStopActivity(shown.stop) : activity}
      initialInfo={deliveryInfo ?? emptyStopContact()}
      stopPlaceName={placeName}
      emailField={emailField}
      onClose={onClose}
      onSave={(details) => {
        onChange(stops.map((candidate) => (candidate.id === id ? withContact(candidate, details) : candidate)));
        onClose();
      }}
      focusAfterSave={() => document.getElementById(stopAddressId(id))}
    />
  );
}
