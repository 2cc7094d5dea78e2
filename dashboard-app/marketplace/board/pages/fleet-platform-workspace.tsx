/*
 * Puts the marketplace list, the map and the order overlays on one page and holds the state they
 * share: the group, the selected order, the map focus and the gate. Nothing but a spinner is shown
 * until the organization is known; then the board view mounts. The gate component reports whether
 * the fleet may use the board, and its answer chooses between the full board and the gate alone. A
 * choice in the list goes through `select`, which marks the order and moves the map to its stops.
 */
import { Plus } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import {
  DispatchMap,
  DispatchOverlayHost,
  type MapFocus,
  mapViewOf,
  orderMapStops,
  useDispatchCreateOrderToggle,
  useDispatchOverlays,
} from "#app/dispatch/board/components";
import { useBoardOrders, useJobCounts } from "#app/dispatch/board/live";
import type { FleetDriver } from "#app/fleet/drivers";
import type { MarketplaceBoardGateState } from "#app/marketplace/access";
import { TENDER_SEARCH_PARAM, useAvailableTenderInvitations } from "#app/marketplace/tenders";
import { VehicleTypesProvider } from "#app/order-detail/components";
import type { OrderBoardRow } from "#app/orders/carriers";
import { createLazyClientComponent, useSearchParams } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { MarketOrderList, type MarketplaceGroup } from "../components/market-order-list";
import { type MarketplaceBoard, useMarketplaceBoard } from "../data/use-marketplace-board";

/** Knows the platform's schema, which the board itself does without. */
const BoardGate = createLazyClientComponent(
  async () => (await import("#app/marketplace/access/gate")).MarketplaceBoardGate,
);

/**
 * One shared array, so that the map does not get a new `drivers` value on each render while the
 * drivers are still loading.
 */
const NO_DRIVERS: FleetDriver[] = [];

/** What each fleet was last allowed, so that the board does not open anew to one that may not use it. */
const lastGates = new Map<string, MarketplaceBoardGateState>();

/** Where a fleet finds orders of others: free ones, those it has taken, its own, and tenders, in a list and on the map. */
export function FleetPlatformWorkspace() {
  const t = useTranslations("common");
  const board = useMarketplaceBoard();
  // The view below mounts only with an organization id, so its initial state can look up the last
  // gate by that id.
  if (!board.organizationId) {
    return (
      <div role="status" aria-label={t("loading")} className="flex h-full items-center justify-center">
        <Spinner className="size-6" />
      </div>
    );
  }
  return (
    <VehicleTypesProvider>
      <MarketplaceBoardView board={board} />
    </VehicleTypesProvider>
  );
}

function MarketplaceBoardView({ board }: { board: MarketplaceBoard }) {
  const t = useTranslations("marketplaceBoard");
  const tDispatch = useTranslations("fleetDispatch");
  const createOrder = useDispatchCreateOrderToggle("workspace");
  const { organizationId, drivers, mapCenter } = board;
  // Starts from the last answer kept in memory for this organization, or from "loading" if there
  // is none.
  const [gate, showGate] = useState(() => lastGates.get(organizationId) ?? "loading");
  const setGate = useCallback(
    (state: MarketplaceBoardGateState) => {
      // The blocked page and the board hold the gate at different places in the tree, so changing
      // between them mounts it anew. If its "loading" were let through, a blocked fleet would be
      // shown the board again, which would mount the gate anew once more.
      if (state === "loading") return;
      lastGates.set(organizationId, state);
      showGate(state);
    },
    [organizationId],
  );
  // The address is consulted for the first render only; later changes come from the chips or from
  // `onOpen` of the tenders.
  const [group, setGroup] = useState<MarketplaceGroup>(
    useSearchParams().has(TENDER_SEARCH_PARAM) ? "tenders" : "available",
  );
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [focus, setFocus] = useState<MapFocus>();
  const { overlays, dispatch, openOrder, closeOrder } = useDispatchOverlays();
  const tenders = useAvailableTenderInvitations({ organizationId, onOpen: () => setGroup("tenders") });
  // The organization id is handed over only while the assign dialog is open. Both hooks still run
  // on every render, as hooks must, with an empty id the rest of the time.
  const jobCounts = useJobCounts(useBoardOrders(overlays.dialog.kind === "assign" ? organizationId : ""));

  // Takes in every column, not just the chosen group, so `select` and the overlays can still find
  // an order after the group changes.
  const orders = useMemo(
    () => Object.values(board.board).flatMap((column) => column.map(({ order }) => order)),
    [board.board],
  );
  const shownRows: readonly OrderBoardRow[] = group === "tenders" ? [] : board.board[group];
  // Part of the map's `frameKey`, so the key changes when the first data of a group arrives and
  // not just when the group does. Tenders have no reading on the board and count as read.
  const isRead = group === "tenders" || board.readings[group].data !== undefined;
  // An order without stops is still selected, but the map keeps its focus. Otherwise `count` goes
  // up by one, so choosing the same order twice gives 1 and then 2 and the second focus differs
  // from the first.
  const select = (id: string) => {
    setSelectedId(id);
    const order = orders.find((entry) => entry.id === id);
    const places = order ? orderMapStops(order) : [];
    if (places.length > 0) setFocus((before) => ({ ...mapViewOf(places), count: (before?.count ?? 0) + 1 }));
  };

  // The gate stays mounted here as well, because its next report is what can bring the board back.
  if (gate === "blocked") {
    return (
      <div className="h-[calc(100dvh-var(--dashboard-header-height))] lg:h-full">
        <h1 className="sr-only">{t("title")}</h1>
        <BoardGate onStateChange={setGate} />
      </div>
    );
  }
  // Since "blocked" has returned above, `canAccept` just waits for the first answer of the gate.
  // Clicking a marker sets the selection alone, while the list uses `select` and so moves the map
  // too.
  return (
    <div className="flex h-[calc(100dvh-var(--dashboard-header-height))] bg-white lg:h-full">
      <h1 className="sr-only">{t("title")}</h1>
      <div className="flex w-full shrink-0 flex-col border-trovela-creme lg:w-[28vw] lg:min-w-90 lg:border-e">
        <BoardGate onStateChange={setGate} className="m-2" />
        <MarketOrderList
          board={board}
          group={group}
          canAccept={gate !== "loading"}
          onGroupChange={setGroup}
          selectedId={selectedId}
          tenders={tenders.extraList}
          onSelect={select}
          onOpenDetail={openOrder}
          onOpenAssign={(orderId) => dispatch({ type: "openAssign", orderId })}
        />
      </div>
      <div className="relative min-w-0 flex-1 max-lg:hidden">
        <DispatchMap
          organizationId={organizationId}
          drivers={drivers.data ?? NO_DRIVERS}
          mapCenter={mapCenter}
          orders={shownRows.map(({ order }) => order)}
          pins={tenders.pins}
          tours={[]}
          selectedOrderId={selectedId}
          frameKey={`${group} ${isRead} ${tenders.openTenderId ?? ""} ${tenders.pins.length}`}
          focus={focus}
          onMapClick={() => setSelectedId(null)}
          onMarkerClick={(type, id) => type === "order" && setSelectedId(id)}
        >
          {createOrder.visible && !createOrder.active && (
            <Button
              data-create-order=""
              size="chat"
              className="absolute start-4 top-4 h-10"
              onClick={createOrder.toggle}
            >
              <Plus aria-hidden="true" />
              {tDispatch("toolbar.createOrder")}
            </Button>
          )}
        </DispatchMap>
      </div>
      <DispatchOverlayHost
        board={{ organizationId, drivers, jobCounts, orders: { orders } }}
        overlays={overlays}
        dispatch={dispatch}
        onCloseOrder={closeOrder}
        onOpenOrder={openOrder}
        isTourOpen={false}
      />
      {tenders.drawer}
    </div>
  );
}
