/*
 * Shows at which stops the goods of an order are loaded and unloaded, and lets the user edit that.
 * Without an edit in state the section is a summary; begin() makes a draft from the stored
 * allocations, and the form then works on that draft. Saving checks the draft, parses it into
 * entries and sends them with the etag from the beginning of the edit. An empty list stands for
 * the default allocation, both in what is stored and in what is sent.
 */
import type { Client } from "@connectrpc/connect";
import { useEffect, useRef, useState } from "react";
import {
  type AllocationEntry,
  allocationWaypoints,
  expectedLineMilli,
  type GoodsAllocationDraft,
  GoodsAllocationsGrid,
  goodsAllocationErrorInfo,
  goodsAllocationErrorKey,
  goodsAllocationIssues,
  initialAllocationDraft,
  isDefaultAllocation,
  isSameAllocation,
  parseAllocationDraft,
  storedAllocations,
  useAllocationQuantityFormatter,
  useGoodsUnitLabel,
  useWaypointLabel,
  waypointAddresses,
} from "#app/orders/goods";
import { shows } from "#app/runtime/changes";
import { hasChanges, useUnsavedChanges } from "#app/runtime/records";
import { type Order, type OrderService, StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { orderClient, useOrderChange } from "../data/use-order-change";

type GoodsAllocationsEditorProps = {
  order: Order;
  editable: boolean;
  /** The stops at which the driver has already been. */
  reachedWaypointIds: ReadonlySet<string>;
  /**
   * Called after a successful request, but not when saving finds nothing to change.
   */
  onSaved: () => void;
  /**
   * Can be replaced by any object with this one method; the shared orderClient is the default.
   */
  client?: Pick<Client<typeof OrderService>, "updateOrderGoodsAllocations">;
};

/**
 * One object holds the whole edit, and its absence means the summary is shown. Each update must
 * carry began and etag along unchanged.
 */
type Edit = {
  draft: GoodsAllocationDraft;
  /** What the form began with. */
  began: GoodsAllocationDraft;
  /** The state of the order that the user saw when he began. */
  etag: string;
  /**
   * Set when saving meets issues and taken back at the next change in the grid, so the hint does
   * not linger while the user corrects the draft.
   */
  showsIssues: boolean;
};

/** Where the goods of a placed order are loaded and unloaded. */
export function GoodsAllocationsEditor({
  order,
  editable,
  reachedWaypointIds,
  onSaved,
  client = orderClient,
}: GoodsAllocationsEditorProps) {
  const t = useTranslations("goodsAllocations");
  const labelOf = useWaypointLabel();
  const unitOf = useGoodsUnitLabel();
  const [edit, setEdit] = useState<Edit>();
  // The same ref goes to the summary and to the form, so that focus can move into whichever has
  // just appeared.
  const section = useFocusOnChange(edit !== undefined);
  const { mutate, isPending, error, reset } = useOrderChange(order.id, {
    // The etag travels in the message and as an If-Match header. An empty etag leaves the header
    // out instead of sending a blank condition.
    send: ({ etag, entries }: { etag: string; entries: Entries }) =>
      client.updateOrderGoodsAllocations(
        { id: order.id, etag, allocations: entries.map(toAllocation) },
        etag ? { headers: { "If-Match": etag } } : {},
      ),
    // Compares in the form that is sent, so the entries go through toAllocation here as well.
    isMade: (now, { entries }) => shows(now.goodsAllocations, entries.map(toAllocation)),
  });

  // Unsaved changes are counted against the draft the form began with, not against the stored
  // order, which may change during the edit.
  useUnsavedChanges(edit !== undefined && hasChanges(edit.began, edit.draft), isPending);

  const addresses = waypointAddresses(order);
  // Adds the visible label to each stop; the address is looked up by the index of the waypoint,
  // not by its place in this list.
  const waypoints = allocationWaypoints(order, reachedWaypointIds).map((waypoint) => ({
    ...waypoint,
    label: labelOf(waypoint, order.stops.length, addresses[waypoint.index]),
  }));
  // An order without shipment details gives no lines. The line id serves as the key that entries
  // refer to.
  const lines = (order.shipmentDetails?.lines ?? []).map((line) => ({
    key: line.lineId,
    expectedMilli: expectedLineMilli(line),
    description: line.description,
    unit: unitOf(line),
  }));
  const stored = storedAllocations(order);
  const isAnyLocked = waypoints.some(({ locked }) => locked);

  // Entries name a stop by its key, and the activity is looked up from there. Whatever is not
  // found as a load, an unknown stop included, is sent as an unload.
  function toAllocation({ line, waypoint, quantityMilli }: AllocationEntry) {
    const isLoad = waypoints.find(({ key }) => key === waypoint)?.activity === "load";
    const activity = isLoad ? StopActivity.LOAD : StopActivity.UNLOAD;
    return { lineId: line, waypoint: { waypointId: waypoint }, quantityMilli, activity };
  }

  // Draft and began start as the same object, so a form just opened has no unsaved changes.
  function begin(): void {
    // Clears the error of an earlier attempt, which would otherwise stand in the new form.
    reset();
    const draft = initialAllocationDraft(lines, waypoints, stored);
    setEdit({ draft, began: draft, etag: order.etag, showsIssues: false });
  }

  // Serves both the save and the clear button, which passes an empty list. The edit ends only on
  // success, so a refused request leaves the draft and its error on screen.
  function store(etag: string, entries: Entries): void {
    const onSuccess = () => {
      setEdit(undefined);
      onSaved();
    };
    mutate({ etag, entries }, { onSuccess });
  }

  if (!edit) {
    return (
      <div ref={section} className="flex flex-col items-start gap-3">
        {stored.length === 0 ? (
          <p className="text-trovela-grey">{t("default")}</p>
        ) : (
          <AllocationSummary lines={lines} waypoints={waypoints} entries={stored} />
        )}
        {editable && (
          <Button variant="outline" size="chat" onClick={begin}>
            {t(stored.length === 0 ? "add" : "edit")}
          </Button>
        )}
      </div>
    );
  }

  const { draft, began, etag, showsIssues } = edit;

  // Issues stop the save before anything is parsed or sent.
  function save(): void {
    if (goodsAllocationIssues(lines, waypoints, draft).length > 0) {
      setEdit({ draft, began, etag, showsIssues: true });
      return;
    }
    const { entries } = parseAllocationDraft(lines, draft);
    // A draft that equals the default is reduced to an empty list. If nothing was stored before,
    // that list matches and the form closes without a request; if there were entries, the empty
    // list is sent and replaces them.
    const changed = isDefaultAllocation(lines, waypoints, entries) ? [] : entries;
    if (isSameAllocation(changed, stored)) setEdit(undefined);
    else store(etag, changed);
  }

  return (
    <form
      ref={section}
      className="flex flex-col gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      {isAnyLocked && <p className="text-trovela-grey">{t("lockedHint")}</p>}
      <GoodsAllocationsGrid
        lines={lines}
        waypoints={waypoints}
        value={draft}
        onChange={(changed) => setEdit({ draft: changed, began, etag, showsIssues: false })}
        disabled={isPending}
      />
      {showsIssues && (
        <p role="alert" className="text-destructive">
          {t("fixIssues")}
        </p>
      )}
      {error && (
        <p role="alert" className="text-destructive">
          {t(`errors.${goodsAllocationErrorKey(error)}`, {
            line: lines.find(({ key }) => key === goodsAllocationErrorInfo(error).lineId)?.description ?? "",
          })}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <Button type="submit" size="chat" disabled={isPending}>
          {t("save")}
        </Button>
        {stored.length > 0 && (
          <Button
            type="button"
            variant="outline"
            size="chat"
            disabled={isPending || isAnyLocked}
            onClick={() => store(etag, [])}
          >
            {t("clear")}
          </Button>
        )}
        <Button type="button" variant="secondary" size="chat" disabled={isPending} onClick={() => setEdit(undefined)}>
          {t("cancel")}
        </Button>
      </div>
    </form>
  );
}

/** Keeps the keyboard in a section whose controls give way to others. */
function useFocusOnChange(isEditing: boolean) {
  // Beginning or ending an edit removes the button that had the focus. This hook puts it on the
  // first enabled input or button of the new content.
  const section = useRef<HTMLElement>(null);
  // Remembers the mode that was last handled. At mount it equals isEditing, so the section does
  // not take the focus when the page opens.
  const shown = useRef(isEditing);
  useEffect(() => {
    if (shown.current === isEditing) return;
    shown.current = isEditing;
    // Disabled fields are passed over. With nothing enabled, such as a summary that is not
    // editable, the focus is left alone.
    section.current?.querySelector<HTMLElement>("input:enabled, button:enabled")?.focus();
  }, [isEditing]);
  // A callback takes any HTMLElement, so one hook fits both the div and the form. React attaches
  // refs before effects run, so the effect finds the new element.
  return (element: HTMLElement | null) => {
    section.current = element;
  };
}

type Entries = readonly AllocationEntry[];
/**
 * Lines and waypoints take their types from the grid, which keeps the summary and the grid on the
 * same shape.
 */
type AllocationSummaryProps = Pick<Parameters<typeof GoodsAllocationsGrid>[0], "lines" | "waypoints"> & {
  entries: Entries;
};

function AllocationSummary({ lines, waypoints, entries }: AllocationSummaryProps) {
  const t = useTranslations("goodsAllocations");
  const formatQuantity = useAllocationQuantityFormatter();
  return (
    <ul className="flex flex-col gap-2">
      {lines.map((line) => {
        // Builds the text for one side of a line: stops with that activity and an entry for this
        // line, joined by commas in the order of the waypoints.
        const stopsOf = (side: "load" | "unload") =>
          waypoints
            .filter(({ activity }) => activity === side)
            .flatMap(({ key, label }) => {
              // An entry belongs here if both its line and its stop match; flatMap drops the stops
              // without one.
              const entry = entries.find(({ line: named, waypoint }) => named === line.key && waypoint === key);
              if (!entry) return [];
              // The quantity is added only for a line with an expected amount above zero;
              // otherwise the label of the stop stands alone.
              return line.expectedMilli > 0n ? `${label} (${formatQuantity(entry.quantityMilli, line.unit)})` : label;
            })
            .join(", ");
        return (
          <li key={line.key} className="break-words">
            <p className="font-medium">{line.description || "–"}</p>
            <p className="text-trovela-grey">{t("loadedAt", { stops: stopsOf("load") })}</p>
            <p className="text-trovela-grey">{t("unloadedAt", { stops: stopsOf("unload") })}</p>
          </li>
        );
      })}
    </ul>
  );
}
