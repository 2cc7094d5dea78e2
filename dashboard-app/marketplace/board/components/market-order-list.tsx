/*
 * Renders the list side of the marketplace board: group chips, a search field and the cards of the
 * chosen group. The rows arrive already grouped in `board`, and the parent owns the chosen group
 * and the selection, so just the search text and two order mutations live here. Each row's
 * `primaryAction` decides which button its card gets: claiming runs here, while naming a driver
 * goes back to the parent through `onOpenAssign`. Tenders bypass the cards and show the ready-made
 * content of `tenders`.
 */
import { useState } from "react";
import {
  DispatchFilterChip,
  ListFrame,
  ListNotice,
  ListPlaceholder,
  matchesBoardSearch,
  type OrderCardAction,
  useOrderCardTexts,
} from "#app/dispatch/board/components";
import { useAutoAssignMarketplaceOrder, useClaimMarketplaceOrder } from "#app/marketplace/orders";
import type { TendersTab } from "#app/marketplace/tenders";
import type { OrderBoardRow } from "#app/orders/carriers";
import { NotRead } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { SearchField, VirtualizedCardList } from "#ui/tables";
import type { MarketplaceBoard } from "../data/use-marketplace-board";
import { MarketOrderCard } from "./market-order-card";

/**
 * Tenders are not a column of the order board, so code that indexes `board.board` or
 * `board.readings` has to rule this value out first.
 */
export type MarketplaceGroup = OrderBoardRow["role"] | "tenders";

type MarketOrderListProps = {
  board: MarketplaceBoard;
  group: MarketplaceGroup;
  /** It is known that the fleet may take orders. */
  canAccept: boolean;
  onGroupChange: (group: MarketplaceGroup) => void;
  selectedId: string | null;
  /**
   * While this is undefined there is no tenders chip, and a chosen tenders group is shown as the
   * available one.
   */
  tenders: TendersTab | undefined;
  onSelect: (orderId: string) => void;
  onOpenDetail: (orderId: string) => void;
  onOpenAssign: (orderId: string) => void;
};

/**
 * Sets the order of the chips. Each name indexes `board.board` and completes a `groups.`
 * translation key, so a new entry needs both.
 */
const GROUPS = ["available", "captured", "placed"] as const;
/**
 * In pixels. It equals the `h-35` of the placeholder rows under Tailwind's default spacing (35 × 4
 * = 140), so keep the two in step.
 */
const CARD_HEIGHT = 140;

/** The marketplace as a fleet works through it. */
export function MarketOrderList({
  board,
  group,
  canAccept,
  onGroupChange,
  selectedId,
  tenders,
  onSelect,
  onOpenDetail,
  onOpenAssign,
}: MarketOrderListProps) {
  const t = useTranslations("marketplaceBoard");
  const tDispatch = useTranslations("fleetDispatch");
  const texts = useOrderCardTexts();
  const claim = useClaimMarketplaceOrder();
  const autoAssign = useAutoAssignMarketplaceOrder();
  // Kept across group changes, as one text serves all groups. The field is hidden for tenders, but
  // the text is still there on return.
  const [search, setSearch] = useState("");
  // The last tender may end while its list is open.
  const shownGroup = group === "tenders" && !tenders ? "available" : group;
  const all = shownGroup === "tenders" ? [] : board.board[shownGroup];
  // Tenders have no reading here. The available one fills the gap so that `reading` is always
  // defined; the tenders branch below is tested before it is looked at.
  const reading = board.readings[shownGroup === "tenders" ? "available" : shownGroup];
  // Stays undefined until the group has been read, so an unread group does not pass for an empty
  // one. It counts rows before the search: with 12 rows and 3 matches the title still gets 12.
  const shownCount = shownGroup === "tenders" ? tenders?.count : reading.data && all.length;
  const shown = all.filter(({ order }) => matchesBoardSearch(order, search));
  // One mutation object serves all cards, so being pending is not enough: the order it was started
  // with must also be this one.
  const isWorkedOn = (mutation: { isPending: boolean; variables: Order | undefined }, { id }: Order) =>
    mutation.isPending && mutation.variables?.id === id;

  /** The step that comes next for an order. */
  function orderCardPrimaryAction(row: OrderBoardRow): OrderCardAction | undefined {
    const { order } = row;
    const openAssign = () => onOpenAssign(order.id);
    switch (row.primaryAction) {
      case "assign-driver":
        return { label: tDispatch("detail.assignDriver"), onClick: openAssign };
      case "claim":
        // While one claim runs, the accept button of every card is disabled, but only the claimed
        // order shows the spinner. Starting a second claim would replace `variables`, and the
        // first card would lose its pending state.
        return {
          label: tDispatch("detail.acceptOrder"),
          pendingLabel: (
            <>
              <Spinner className="size-3" />
              {tDispatch("detail.acceptOrder")}
            </>
          ),
          isPending: isWorkedOn(claim, order),
          disabled: claim.isPending || !canAccept,
          onClick: () => claim.mutate(order),
        };
      case "accept-and-assign":
        // Nothing is claimed by this click. It opens the same assign step as `assign-driver`, but
        // needs `canAccept` because the order is not yet taken.
        return { label: tDispatch("detail.acceptAndAssignDriver"), disabled: !canAccept, onClick: openAssign };
      case null:
        return undefined;
    }
  }

  // Tenders come first, then the unread state, then the cards. An empty card list explains itself:
  // a search that matches none of 12 rows gives `empty.found`, while a group without rows gives
  // its own text even if a search is typed. A search of blanks does not count as one.
  return (
    <ListFrame
      title={t("title")}
      count={shownCount}
      group={shownGroup}
      onGroupChange={onGroupChange}
      search={
        shownGroup !== "tenders" && (
          <SearchField label={tDispatch("board.search")} value={search} onChange={setSearch} />
        )
      }
      chips={
        <>
          {GROUPS.map((name) => (
            <DispatchFilterChip key={name} value={name} label={t(`groups.${name}`)} count={board.board[name].length} />
          ))}
          {tenders && (
            <DispatchFilterChip
              value={tenders.value}
              label={tenders.label}
              count={tenders.count}
              showZero={tenders.count !== undefined}
            />
          )}
        </>
      }
    >
      {shownGroup === "tenders" && tenders ? (
        <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto bg-trovela-surface p-2">{tenders.content}</div>
      ) : !reading.data ? (
        <NotRead
          of={reading}
          failed={t("failed")}
          waiting={<ListPlaceholder rowClassName="h-35 shrink-0 rounded-lg" />}
        />
      ) : (
        <VirtualizedCardList
          className="bg-trovela-surface p-2"
          label={t("title")}
          items={shown}
          estimateSize={CARD_HEIGHT}
          getKey={keyOf}
          shownKey={selectedId}
          footer={
            shown.length === 0 &&
            shownGroup !== "tenders" && (
              <ListNotice>{t(`empty.${search.trim() && all.length > 0 ? "found" : shownGroup}`)}</ListNotice>
            )
          }
          renderItem={(row) => (
            <MarketOrderCard
              row={row}
              isSelected={row.order.id === selectedId}
              {...texts(row.order)}
              action={orderCardPrimaryAction(row)}
              onSelect={() => onSelect(row.order.id)}
              onOpenDetail={() => onOpenDetail(row.order.id)}
              onAssignBest={row.role === "captured" ? () => autoAssign.mutate(row.order) : undefined}
              isAssigningBest={isWorkedOn(autoAssign, row.order)}
            />
          )}
        />
      )}
    </ListFrame>
  );
}

/**
 * Lives outside the component so that the list gets the same function on each render. The key is
 * the order id, as in `selectedId`, which the list receives as `shownKey`.
 */
const keyOf = ({ order }: OrderBoardRow) => order.id;
