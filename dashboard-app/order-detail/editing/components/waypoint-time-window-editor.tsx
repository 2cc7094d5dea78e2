/*
 * Puts a small button beside a stop, which opens a form for setting, changing or removing the
 * stop's time window. The edit state exists exactly while the form is open, and it keeps the
 * window, its mode, the starting value and the etag of the order together. Saving sends that etag
 * along. A success closes the form, a failure leaves it open with a message, and both call
 * onSaved.
 */
import { CalendarClock, PencilLine } from "lucide-react";
import { useState } from "react";
import { defaultTimeWindow, isTimeWindowValid, type TimeWindowMode, timeWindowMode } from "#app/order-creation";
import { StopTimeWindowEditor, useTimeWindowLabels } from "#app/order-creation/components";
import { waypointIdAt } from "#app/orders";
import {
  findWaypointTimeWindow,
  formatOrderTimeWindow,
  platformDate,
  type TimeWindowInput,
  toTimeWindowInput,
  zonedLocalToUtc,
} from "#app/runtime";
import { hasChanges } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { FormPopover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { useUpdateWaypointWindow, useWaypointConstraints } from "../data/use-waypoint-time-windows";
import { timeWindowErrorKey, toWindowUpdate } from "../rules/stop-windows";
import { PartnerAskedAgain } from "./partner-asked-again";

type WaypointTimeWindowEditorProps = {
  order: Order;
  /** The pickup has 0, the drop-off comes last. */
  waypointIndex: number;
  timeZone: string;
  slotMinutes: number;
  editable: boolean;
  /** After each attempt, so that the order is read anew also when somebody else was faster. */
  onSaved: () => void;
};

type Edit = {
  /** Missing when the stop is to have no window. */
  window: TimeWindowInput | undefined;
  /**
   * Derived from the window when the form opens, then led by the user's choice. Whether the window
   * is valid is judged by both together.
   */
  mode: TimeWindowMode;
  /** What the form began with. */
  began: TimeWindowInput;
  /** The state of the order that the user saw when he began. */
  etag: string;
};

/** Changes when a stop of a placed order is served. The stop itself says when that is. */
export function WaypointTimeWindowEditor({
  order,
  waypointIndex,
  timeZone,
  slotMinutes,
  editable,
  onSaved,
}: WaypointTimeWindowEditorProps) {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const labels = useTimeWindowLabels();
  const [edit, setEdit] = useState<Edit>();
  const { mutate, isPending, error, reset } = useUpdateWaypointWindow(order.id);

  const stored = findWaypointTimeWindow(order.waypointTimeWindows, waypointIndex);
  const waypointId = waypointIdAt(order, waypointIndex);
  const constraints = useWaypointConstraints(order, waypointId, editable);
  const label = formatOrderTimeWindow(stored, locale, timeZone, { labels });

  // A function, so that the window is worked out when it is needed: on opening without a stored
  // window, or on adding one again after removal.
  const newWindow = () => defaultTimeWindow(plannedStart(order), timeZone, "window", slotMinutes);

  function begin(): void {
    // Clears the error of an earlier attempt, which would otherwise greet the user in the newly
    // opened form.
    reset();
    const window = toTimeWindowInput(stored, timeZone) ?? newWindow();
    // The suggested window is also the starting value, so a form that was only opened does not
    // count as changed.
    setEdit({ window, mode: timeWindowMode(window), began: window, etag: order.etag });
  }

  // Takes the etag from the edit and not from the current order. The order may have been read anew
  // while the form was open, and its newer etag would hide that the user decided on older data.
  function save({ window, etag }: Edit): void {
    mutate(
      { order: { id: order.id, etag }, update: toWindowUpdate(waypointId, window) },
      { onSuccess: () => setEdit(undefined), onSettled: onSaved },
    );
  }

  // A failed save goes before failed constraints, for which there is just the general message.
  const errorKey = error ? timeWindowErrorKey(error) : constraints.error && "saveFailed";
  const isManaged = Boolean(constraints.data?.facilityBookingId);
  // A window that belongs to a facility booking is not edited here, and a note takes the button's
  // place. A form that is already open stays.
  if (isManaged && !edit) return <p className="text-trovela-grey text-xs">{t("facilityManaged")}</p>;
  // A newer state of the order must not take the form away.
  if (!edit && !(editable && waypointId && constraints.data)) return null;
  // Changes are measured by the window alone: removing it counts, switching the mode by itself
  // does not. The updates from the window editor leave an edit that has ended in the meantime
  // undefined, so a late one cannot open the form again. A removed window can be saved without the
  // validity check. The notice about the partner concerns the pickup alone and takes the start of
  // the window, or its end if there is no start.
  return (
    <FormPopover
      open={edit !== undefined}
      onOpenChange={(opens) => (opens ? begin() : setEdit(undefined))}
      isChanged={edit !== undefined && hasChanges({ window: edit.began }, { window: edit.window })}
      isSaving={isPending}
    >
      <PopoverTrigger
        aria-label={label ? `${t("edit")}: ${label}` : t("add")}
        title={t(label ? "edit" : "add")}
        className={cn(
          buttonVariants({ variant: "ghost", size: "icon" }),
          "-my-1 size-7 rounded-md text-trovela-grey [&_svg]:size-3.5",
        )}
      >
        {label ? <PencilLine aria-hidden="true" /> : <CalendarClock aria-hidden="true" />}
      </PopoverTrigger>
      <PopoverContent align="end" aria-label={t("edit")} className="w-[min(30rem,calc(100vw-2rem))]">
        {edit && (
          <form
            className="flex flex-col gap-4"
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load the page anew.
              event.preventDefault();
              save(edit);
            }}
          >
            <fieldset disabled={isPending} className="m-0 flex min-w-0 flex-col gap-4 border-0 p-0">
              {edit.window ? (
                <StopTimeWindowEditor
                  value={edit.window}
                  onChange={(window) => setEdit((current) => current && { ...current, window })}
                  mode={edit.mode}
                  onModeChange={(mode) => setEdit((current) => current && { ...current, mode })}
                  slotMinutes={slotMinutes}
                />
              ) : (
                <Button
                  type="button"
                  variant="outline"
                  size="chat"
                  className="self-start"
                  onClick={() => setEdit({ ...edit, window: newWindow(), mode: "window" })}
                >
                  {t("add")}
                </Button>
              )}
            </fieldset>
            {waypointIndex === 0 && (
              <PartnerAskedAgain
                order={order}
                pickupAt={zonedLocalToUtc(edit.window?.start || edit.window?.end || "", timeZone)}
              />
            )}
            {errorKey && (
              <p role="alert" className="text-destructive text-sm">
                {t(errorKey)}
              </p>
            )}
            <div className="flex flex-wrap items-center justify-end gap-2">
              {edit.window && (
                <Button
                  type="button"
                  variant="ghost"
                  size="chat"
                  className="me-auto text-trovela-grey"
                  disabled={isPending}
                  onClick={() => setEdit({ ...edit, window: undefined })}
                >
                  {t("remove")}
                </Button>
              )}
              <Button
                type="button"
                variant="secondary"
                size="chat"
                disabled={isPending}
                onClick={() => setEdit(undefined)}
              >
                {t("cancel")}
              </Button>
              <Button
                type="submit"
                size="chat"
                disabled={isPending || (edit.window !== undefined && !isTimeWindowValid(edit.window, edit.mode))}
              >
                {t("save")}
              </Button>
            </div>
          </form>
        )}
      </PopoverContent>
    </FormPopover>
  );
}

/** Where a new window begins: when the order is planned, else now. */
function plannedStart({ scheduledTime }: Order): Date {
  // A text that cannot be read as a date does not throw here. It gives a date whose time is NaN,
  // and that is what the next line tests for.
  const planned = new Date(scheduledTime);
  return Number.isNaN(planned.getTime()) ? platformDate() : planned;
}
