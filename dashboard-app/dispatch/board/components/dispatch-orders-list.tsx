/*
 * Shows the board's orders as a list of cards with search and group filters, and derives the time
 * and price texts for them. The rows pass through both filters, while the title and the chips
 * count the unfiltered orders. Group and search text are local state and are lost when the list
 * unmounts; selection, loading and pending assignments come from the props. The texts come from a
 * hook that returns a function, so that one hook call serves all rows.
 */
import { type ReactNode, useCallback, useMemo, useState } from "react";
import { useOrderPricing, useOrderViewer } from "#app/order-detail/components";
import { plannedPickup } from "#app/orders";
import {
  addDaysToDateKey,
  DISPLAY_TIME_ZONE,
  dateFormats,
  formatMoney,
  formatZonedDateKey,
  formatZonedTime,
  useToday,
} from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinWords } from "#sdk/locale";
import { useLocale, useSomeTranslations, useTranslations } from "#ui/environment";
import { LoadFailure, SearchField, VirtualizedCardList } from "#ui/tables";
import { BOARD_ORDER_GROUPS, type BoardOrder, type BoardOrderGroup, matchesBoardSearch } from "../rules/board-orders";
import { DispatchFilterChip } from "./dispatch-filter-chip";
import { DispatchOrderCard, type OrderCardActions } from "./dispatch-order-card";
import { ListFrame, ListNotice, ListPlaceholder } from "./list-frame";

export type DispatchOrdersListProps = {
  /**
   * Kept in the order given. The filters do not sort, so orders without a driver stand first only
   * if the caller puts them there.
   */
  orders: readonly BoardOrder[];
  isLoading: boolean;
  /** The orders could not be loaded; older ones may still be shown. */
  hasFailed: boolean;
  onRetry: () => void;
  organizationId: string;
  /**
   * May name an order that the filters leave out; no card is marked then.
   */
  selectedOrderId: string | null;
  /**
   * Looked up by order id for each card, so several assignments can run at once.
   */
  assigningOrderIds: ReadonlySet<string>;
  actions: OrderCardActions;
  /** Stands before the orders. */
  header?: ReactNode;
  onClose?: (() => void) | undefined;
};

/**
 * An estimate in pixels for the virtualised list. It matches the h-31 of the placeholder rows: 31
 * steps of 4 pixels are 124. Change the two together, or the list jumps when loading ends.
 */
const CARD_HEIGHT = 124;

/** The orders that the fleet has to see to, those without a driver first. */
export function DispatchOrdersList({
  orders,
  isLoading,
  hasFailed,
  onRetry,
  organizationId,
  selectedOrderId,
  assigningOrderIds,
  actions,
  header,
  onClose,
}: DispatchOrdersListProps) {
  const t = useTranslations("dispatchBoard");
  const tDispatch = useSomeTranslations("fleetDispatch", "orders", "board");
  const [group, setGroup] = useState<BoardOrderGroup | "all">("all");
  const [search, setSearch] = useState("");
  // Fetched here because renderItem is a plain callback, in which hooks must not be called.
  const texts = useOrderCardTexts();
  // An order must pass both the group and the search. The memo keeps the same array when only the
  // selection or a pending assignment changes.
  const shown = useMemo(
    () =>
      orders.filter((entry) => (group === "all" || entry.group === group) && matchesBoardSearch(entry.order, search)),
    [orders, group, search],
  );
  // Ignores the search, so the numbers on the chips hold still while the user types. With 5
  // orders, 2 of them open, they read 5 and 2 even if the search leaves one row.
  const countOf = (wanted: BoardOrderGroup) => orders.filter((entry) => entry.group === wanted).length;

  // Loading goes before failure, and a failure replaces the list only when there are no orders to
  // show. With older orders at hand the list stays under a notice. The footer explains an empty
  // result: no orders at all, nothing found, or an empty group. A search of blanks alone counts as
  // no search there.
  return (
    <ListFrame
      title={tDispatch("orders")}
      count={isLoading || hasFailed ? undefined : orders.length}
      group={group}
      onGroupChange={setGroup}
      onClose={onClose}
      search={<SearchField label={tDispatch("board.search")} value={search} onChange={setSearch} />}
      chips={
        <>
          <DispatchFilterChip value="all" label={t("orderGroups.all")} count={orders.length} />
          {BOARD_ORDER_GROUPS.map((name) => (
            <DispatchFilterChip key={name} value={name} label={t(`orderGroups.${name}`)} count={countOf(name)} />
          ))}
        </>
      }
    >
      {hasFailed && orders.length > 0 && (
        <p role="status" className="border-trovela-creme border-b bg-amber-surface px-4 py-2 text-amber-text text-xs">
          {t("stale")}
        </p>
      )}
      {isLoading ? (
        <ListPlaceholder rowClassName="h-31 shrink-0 rounded-lg" />
      ) : hasFailed && orders.length === 0 ? (
        <LoadFailure message={t("ordersFailed")} onRetry={onRetry} />
      ) : (
        <VirtualizedCardList
          className="bg-trovela-surface p-2"
          label={tDispatch("orders")}
          items={shown}
          estimateSize={CARD_HEIGHT}
          getKey={keyOf}
          shownKey={selectedOrderId}
          header={header}
          footer={
            shown.length === 0 && (
              <ListNotice>
                {orders.length === 0 ? (
                  <p>
                    <span className="block font-semibold text-trovela-navy">{t("noOrders.title")}</span>
                    {t("noOrders.text")}
                  </p>
                ) : (
                  t(search.trim() ? "noOrdersFound" : "noOrdersInGroup")
                )}
              </ListNotice>
            )
          }
          renderItem={({ order, group: ownGroup, isStuck }) => (
            <DispatchOrderCard
              order={order}
              group={ownGroup}
              isStuck={isStuck}
              organizationId={organizationId}
              isSelected={order.id === selectedOrderId}
              isAssigning={assigningOrderIds.has(order.id)}
              {...texts(order)}
              actions={actions}
            />
          )}
        />
      )}
    </ListFrame>
  );
}

/**
 * Has to stay the order id, since selectedOrderId is passed as shownKey and is compared with these
 * keys.
 */
const keyOf = ({ order }: BoardOrder) => order.id;

/** When an order is due and what it brings in, as cards say it. */
export function useOrderCardTexts(): (order: Order) => { time: string; total: string | undefined } {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const dayOf = useDayLabel();
  const pricing = useOrderPricing(useOrderViewer({ context: "fleet" }));
  return useCallback(
    (order) => {
      // Either end of the window may be missing, and the start goes first. With neither there is
      // no day and no time, and the text for "asap" is used.
      const { start, end } = plannedPickup(order);
      const due = start ?? end;
      // The total is left out only for null or the hidden mode. A total of 0 cents is still
      // formatted and shown.
      const { totalCents, currency, mode } = pricing(order);
      const day = due && dayOf(due);
      // On other days it is early enough to know when the window opens.
      const moments = day ? [due] : [start, end];
      // A missing end is dropped, and the Set folds equal times. A window today from 09:00 to
      // 11:00 reads 09:00–11:00, one from 09:00 to 09:00 just 09:00, and tomorrow's shows the day
      // and 09:00.
      const times = moments.flatMap((moment) => (moment ? formatZonedTime(moment, DISPLAY_TIME_ZONE) : []));
      return {
        time: due ? joinWords([day, [...new Set(times)].join("–")]) : t("asap"),
        total: totalCents === null || mode === "hidden" ? undefined : formatMoney(totalCents, currency, locale),
      };
    },
    [t, locale, dayOf, pricing],
  );
}

/** Names a day, as long as it is not today. */
function useDayLabel(): (moment: Date) => string | undefined {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const today = useToday(DISPLAY_TIME_ZONE);
  // Days are compared as date keys in the display time zone, not in the browser's. In a zone two
  // hours ahead of UTC, 22:30 UTC already belongs to the next day. The memo depends on today, so
  // the labels move on when the date does.
  return useMemo(() => {
    const format = dateFormats(locale).day;
    const tomorrow = addDaysToDateKey(today, 1);
    return (moment) => {
      const day = formatZonedDateKey(moment, DISPLAY_TIME_ZONE);
      // Undefined also tells the card texts to show the whole window instead of a day and its
      // start.
      if (day === today) return undefined;
      return day === tomorrow ? t("tomorrow") : format(moment);
    };
  }, [t, locale, today]);
}
