/*
 * Lets a dispatcher move an existing booking to another recommended time at the same facility and
 * capacity pool. The dialog is open exactly while it is given a booking. The picked day, read in
 * the site's time zone, sets the range of the slot query, and the booking's own length sets the
 * duration asked for. The answer becomes a row of time buttons, and the one picked is handed to
 * the caller with its start and end. Nothing is saved here: the caller makes the change, reports
 * it through isRunning and closes the dialog by clearing the booking.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Check } from "lucide-react";
import { useState } from "react";
import { bookingMinutes, bookingStart, useRecommendedStopSlots } from "#app/orders/facilities";
import { formatZonedDateKey, formatZonedTime, hasFailedToLoad, platformDate, zonedDayRange } from "#app/runtime";
import type { FacilityBooking } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button, Skeleton } from "#ui/foundation";
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";

type Reschedule = (booking: FacilityBooking, start: Date, end: Date) => void;

type RescheduleBookingDialogProps = {
  booking: FacilityBooking | undefined;
  timeZone: string;
  isRunning: boolean;
  onClose: () => void;
  onReschedule: Reschedule;
};

const SLOT_LIMIT = 48;

/** Finds another time at the dock. */
export function RescheduleBookingDialog({ booking, onClose, ...props }: RescheduleBookingDialogProps) {
  // The key binds the picked day and time to one booking. Another booking id mounts a new
  // SlotChoice, so a choice made for the earlier booking can't be sent for this one.
  return (
    <Dialog open={booking !== undefined} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent>
        {booking && <SlotChoice key={booking.id} booking={booking} {...props} onClose={onClose} />}
      </DialogContent>
    </Dialog>
  );
}

type SlotChoiceProps = Omit<RescheduleBookingDialogProps, "booking"> & { booking: FacilityBooking };

function SlotChoice({ booking, timeZone, isRunning, onClose, onReschedule }: SlotChoiceProps) {
  const t = useTranslations("facilityOperations");
  // Starts on the booking's own day, or on the current day if it has no start. The day is counted
  // in the site's time zone, not the browser's.
  const [date, setDate] = useState(() => formatZonedDateKey(bookingStart(booking) ?? platformDate(), timeZone));
  // Keeps the start as an ISO string, because each render builds new Date objects that would not
  // compare equal.
  const [chosen, setChosen] = useState<string>();
  const range = zonedDayRange(date, timeZone);
  // biome-ignore lint/plugin: so many are enough to choose from
  const query = useRecommendedStopSlots({
    facilityId: booking.facilityId,
    capacityPoolId: booking.capacityPoolId,
    rangeStart: range?.start,
    rangeEnd: range?.end,
    durationMinutes: bookingMinutes(booking),
    limit: SLOT_LIMIT,
  });
  // A slot without a start has nothing to show or select by and is dropped. One without an end
  // stays in the list, but the confirm button stays disabled for it.
  const slots = (query.data?.slots ?? []).flatMap(({ start, end }) =>
    start ? [{ start: timestampDate(start), end: end && timestampDate(end) }] : [],
  );
  // Looked up again on each render. If a refetch no longer offers the chosen time, this becomes
  // undefined and the confirm button is disabled.
  const slot = slots.find(({ start }) => start.toISOString() === chosen);

  function choices() {
    // Failure and loading come before the empty check, since slots is also empty while there is no
    // data and would read as a day without free times.
    if (hasFailedToLoad(query)) {
      return <LoadFailure inline message={t("slotsLoadFailed")} onRetry={query.refetch} />;
    }
    if (query.isLoading)
      return ["first", "second", "third"].map((place) => <Skeleton key={place} className="h-9 w-20" />);
    if (slots.length === 0) return <p>{t("noSlots")}</p>;
    return slots.map(({ start }) => {
      const key = start.toISOString();
      return (
        <Button
          key={key}
          variant="outline"
          size="chat"
          aria-pressed={key === chosen}
          onClick={() => setChosen(key)}
          className="tabular-nums"
        >
          {key === chosen && <Check aria-hidden="true" />}
          {formatZonedTime(start, timeZone)}
        </Button>
      );
    });
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("reschedule")}</DialogTitle>
      </DialogHeader>
      <DateField
        label={t("rescheduleDate")}
        size="sm"
        required
        value={date}
        onChange={(day) => {
          // A time belongs to its day, so a new day drops the choice.
          setDate(day);
          setChosen(undefined);
        }}
      />
      <div className="flex max-h-64 flex-wrap gap-2 overflow-y-auto p-0.5 text-sm">{choices()}</div>
      <DialogFooter>
        <Button variant="secondary" size="sm" onClick={onClose}>
          {t("cancel")}
        </Button>
        <Button
          size="sm"
          disabled={!slot?.end || isRunning}
          onClick={() => slot?.end && onReschedule(booking, slot.start, slot.end)}
        >
          {t("actions.reschedule")}
        </Button>
      </DialogFooter>
    </>
  );
}
