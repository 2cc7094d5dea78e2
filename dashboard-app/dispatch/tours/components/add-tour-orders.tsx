/*
 * Shows a button that opens into a picker of plannable orders, and hands the ticked ones to the
 * tour editor. The selection lives here until it is confirmed; adding and cancelling both go
 * through close, which forgets it. The orders are read for the tour's planning day in the editor's
 * time zone.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { formatZonedTime } from "#app/runtime";
import type { TourChoices, TourEditorState } from "#app/tours";
import { tourPlanningDateKey, usePlannableOrders } from "#app/tours";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { TourOrderPicker } from "./tour-order-picker";

/** Opens the orders of the tour's day, to take some of them along. */
export function AddTourOrders({ editor, choices }: { editor: TourEditorState; choices: TourChoices }) {
  const t = useTranslations("tourSheet.edit");
  const [isOpen, setOpen] = useState(false);
  const [selected, setSelected] = useState<ReadonlySet<string>>(new Set());
  const { tour, stops, timeZone, resources } = editor;
  // Nothing is requested until the picker is opened. What the hook returns besides the orders goes
  // to the picker as reading.
  const { orders, ...reading } = usePlannableOrders(tourPlanningDateKey(tour, timeZone), timeZone, {
    enabled: isOpen,
    tourId: tour.id,
  });
  // Orders that already have a stop in the editor are not offered again, so none is added twice.
  const free = orders.filter(({ id }) => !stops.some(({ orderId }) => orderId === id));

  function close(): void {
    setOpen(false);
    // Without this the old ticks would still be set when the picker is opened the next time.
    setSelected(new Set());
  }
  if (!isOpen) {
    return (
      <Button variant="outline" size="chat" className="h-10 self-start border" onClick={() => setOpen(true)}>
        <Plus aria-hidden="true" />
        {t("addOrders")}
      </Button>
    );
  }
  return (
    <section aria-label={t("addOrders")} className="flex w-full flex-col gap-3">
      <TourOrderPicker
        orders={free}
        reading={reading}
        selectedIds={selected}
        resources={resources}
        drivers={choices.drivers}
        timeOf={({ scheduledTime }) => formatZonedTime(new Date(scheduledTime), timeZone)}
        onToggle={(id) => setSelected((ids) => toggled(ids, id))}
      />
      <div className="flex gap-2">
        <Button
          size="chat"
          className="h-10"
          disabled={selected.size === 0}
          onClick={() => {
            // Goes through the free orders once more, so an id that was ticked but has since
            // become a stop is not added again.
            editor.addOrders(free.filter(({ id }) => selected.has(id)));
            close();
          }}
        >
          {t("addSelected", { count: selected.size })}
        </Button>
        <Button size="chat" variant="outline" className="h-10 border" onClick={close}>
          {t("cancelAdd")}
        </Button>
      </div>
    </section>
  );
}

export function toggled(ids: ReadonlySet<string>, id: string): ReadonlySet<string> {
  // The copy is needed because React compares state by reference and would not render again for a
  // changed set that is still the same object.
  const next = new Set(ids);
  // The delete call tells whether the id was there: from {a, b}, toggling b leaves {a}, and
  // toggling c gives {a, b, c}.
  if (!next.delete(id)) next.add(id);
  return next;
}
