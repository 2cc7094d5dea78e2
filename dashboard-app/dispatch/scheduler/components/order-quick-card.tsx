/*
 * Opens a popover beside an order in which its driver, duration, date and time can be changed
 * together. The outer component ties the popover to the order's block, and the form inside holds
 * the edits. The fields show the order's current values with the touched ones laid over them.
 * Saving turns date and time into one instant and passes a single change to the parent, which does
 * the actual work through its callbacks.
 */
import { useId, useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { formatLatenessDuration, formatOrderReference } from "#app/orders";
import { formatZonedDateKey, formatZonedTime, zonedDateAndTimeToUtc } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { DateField, SelectField, TimeInput } from "#ui/fields";
import { Badge, Button } from "#ui/foundation";
import { FormPopover, PopoverContent, useLeave } from "#ui/overlays";
import { orderDuration, orderReferenceLabel, scheduledStart } from "../rules/scheduled-order";
import { durationChoices, STEP_MINUTES } from "../rules/scheduler-time";
import { useCardAnchor } from "./use-card-anchor";
import { usePickupWindowTexts } from "./use-order-notes";

/**
 * The two undefined values differ in meaning: without a driverId the order belongs to nobody,
 * while without a duration its length stays as it is.
 */
export type OrderQuickChange = { instant: Date; driverId: string | undefined; duration: number | undefined };

type Choice = Pick<FleetDriver, "id" | "name">;

type OrderQuickCardProps = {
  order: Order;
  anchor: HTMLElement;
  drivers: readonly Choice[];
  currentDriver: Choice | undefined;
  /**
   * Any returned text means that the driver is blocked; the form does not show the text itself.
   */
  companyRules: { driver: (id: string) => string | undefined };
  /** For orders that have no day yet. */
  defaultDate: string;
  timeZone: string;
  /** A begun order is only looked at. */
  canChange: boolean;
  canUnschedule: boolean;
  onClose: () => void;
  onSave: (change: OrderQuickChange) => void;
  onUnschedule: () => void;
  onDetails: () => void;
};

/**
 * The select works with strings, so having no driver needs a value of its own. It becomes
 * undefined again on saving.
 */
const NOBODY = "unassigned";
/**
 * Suggested for an order that has no start, as a clock time in the given timeZone.
 */
const USUAL_TIME = "09:00";

/** An order beside its place on the schedule, with everything that a drag can change. */
export function OrderQuickCard({ order, anchor: opened, onClose, ...props }: OrderQuickCardProps) {
  const { anchor, findBlock } = useCardAnchor(order.id, opened);
  return (
    <FormPopover open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <PopoverContent
        anchor={anchor}
        align="start"
        aria-label={orderReferenceLabel(order)}
        className="w-88"
        finalFocus={findBlock}
      >
        <OrderQuickForm order={order} {...props} />
      </PopoverContent>
    </FormPopover>
  );
}

function OrderQuickForm({
  order,
  drivers,
  currentDriver,
  companyRules,
  defaultDate,
  timeZone,
  canChange,
  canUnschedule,
  onSave,
  onUnschedule,
  onDetails,
}: Omit<OrderQuickCardProps, "anchor" | "onClose">) {
  const t = useTranslations("fleetScheduler");
  const locale = useLocale();
  const id = useId();
  const windowTexts = usePickupWindowTexts(timeZone);
  const start = scheduledStart(order);
  // Recomputed from the order on each render and never copied into state, as it is both the source
  // of untouched fields and the measure of what counts as edited.
  const current = {
    driverId: currentDriver?.id ?? NOBODY,
    duration: orderDuration(order),
    date: start ? formatZonedDateKey(start, timeZone) : defaultDate,
    time: start ? formatZonedTime(start, timeZone) : USUAL_TIME,
  };
  // What nobody has touched here stays as a colleague leaves it.
  const [edits, setEdits] = useState<Partial<typeof current>>({});
  // Builds on the earlier edits, so changing the date and then the time keeps both.
  const change = (edit: typeof edits) => setEdits((earlier) => ({ ...earlier, ...edit }));
  // If the driver was edited here and a colleague meanwhile moves the order to 10:30, the time
  // field shows 10:30 and the chosen driver stays.
  const { driverId, duration, date, time } = { ...current, ...edits };

  // Without a usable instant the save button is disabled and submitting does nothing.
  const instant = zonedDateAndTimeToUtc(date, time, timeZone);
  // Compares the texts in the fields, so choosing another time and then returning to the first
  // counts as untouched.
  const hasSameTime = date === current.date && time === current.time;
  const isEdited = !hasSameTime || driverId !== current.driverId || duration !== current.duration;
  // An order without a start can be saved as it opens, because the suggested day and 09:00 are
  // already new to it. Only isEdited feeds the unsaved-changes guard, so merely opening such a
  // card does not count as an edit.
  const isChanged = !start || isEdited;
  useUnsavedChanges(isEdited);
  const leave = useLeave();
  // Takes the instant chosen in the form, so the warning follows the fields before anything is
  // saved.
  const { window, warning } = windowTexts(order, instant);
  // The reference is repeated in small print only when the label is something else.
  const [label, reference] = [orderReferenceLabel(order), formatOrderReference(order.id)];

  // The order's driver may be absent from the list. He is then added, as the select would
  // otherwise have no option for its current value.
  const isListed = drivers.some((driver) => driver.id === currentDriver?.id);
  // Mapping creates a new array, so the sort and the unshift below leave the drivers property
  // alone. Blocked drivers go to the end, and both groups are sorted by label.
  const driverOptions = (currentDriver && !isListed ? [currentDriver, ...drivers] : drivers)
    .map((driver) => {
      // The current driver is never disabled, even under a rule that blocks him, so the order can
      // keep him while its time or duration changes.
      const isBlocked = driver.id !== currentDriver?.id && companyRules.driver(driver.id) !== undefined;
      const name = driver.name || driver.id;
      return {
        value: driver.id,
        label: joinFacts([name, isBlocked && t("driverStatus.blocked")]),
        disabled: isBlocked,
      };
    })
    .sort((a, b) => Number(a.disabled) - Number(b.disabled) || a.label.localeCompare(b.label, locale));
  // Added after sorting, so it stays on top. It is offered only while the order has no driver; an
  // order that has one cannot be given to nobody through this select.
  if (!currentDriver) driverOptions.unshift({ value: NOBODY, label: t("lanes.scheduledUnassigned"), disabled: false });

  return (
    <form
      className="flex flex-col gap-3 text-sm"
      onSubmit={(event) => {
        event.preventDefault();
        // Repeats the button's condition, and also makes sure that onSave receives a real date.
        if (!instant || !isChanged) return;
        onSave({
          // A time that nobody touched keeps its seconds.
          instant: hasSameTime && start ? start : instant,
          driverId: driverId === NOBODY ? undefined : driverId,
          duration: duration === current.duration ? undefined : duration,
        });
      }}
    >
      <div>
        <h3 className="flex items-baseline gap-2 font-semibold text-base">
          <span className="truncate">{label}</span>
          {label !== reference && <span className="font-normal text-trovela-grey text-xs">{reference}</span>}
        </h3>
        <p className="truncate text-trovela-grey">{order.pickup?.address}</p>
        <p className="truncate text-trovela-grey">{order.dropoff?.address}</p>
        {window && (
          <Badge variant="secondary" className="mt-2">
            {t("quickCard.pickupWindow", { window })}
          </Badge>
        )}
      </div>
      <div className="grid grid-cols-2 gap-3">
        <SelectField
          id={`${id}-driver`}
          label={t("quickCard.driver")}
          size="sm"
          disabled={!canChange}
          value={driverId}
          options={driverOptions}
          onValueChange={(value) => change({ driverId: value })}
        />
        <SelectField
          id={`${id}-duration`}
          label={t("quickCard.duration")}
          size="sm"
          disabled={!canChange}
          value={String(duration)}
          options={durationChoices(current.duration).map((minutes) => ({
            value: String(minutes),
            label: formatLatenessDuration(minutes, locale),
          }))}
          onValueChange={(value) => change({ duration: Number(value) })}
        />
        <DateField
          label={t("quickCard.date")}
          size="sm"
          required
          disabled={!canChange}
          value={date}
          onChange={(value) => change({ date: value })}
        />
        <div className="flex flex-col gap-1.5">
          <label htmlFor={`${id}-time`} className="font-medium text-label">
            {t("quickCard.time")}
          </label>
          <TimeInput
            id={`${id}-time`}
            label={t("quickCard.time")}
            step={STEP_MINUTES}
            disabled={!canChange}
            value={time}
            onValueChange={(value) => change({ time: value })}
          />
        </div>
      </div>
      {warning && (
        <p role="status" className="text-amber-text">
          {warning}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        {canChange && (
          <Button type="submit" size="chat" disabled={!instant || !isChanged}>
            {t("quickCard.save")}
          </Button>
        )}
        <Button type="button" variant="outline" size="chat" onClick={() => leave(onDetails)}>
          {t("quickCard.details")}
        </Button>
        {canUnschedule && (
          <Button type="button" variant="ghost" size="chat" onClick={onUnschedule}>
            {t("quickCard.unschedule")}
          </Button>
        )}
      </div>
    </form>
  );
}
