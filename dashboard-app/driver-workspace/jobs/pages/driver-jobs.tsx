/*
 * Lists the jobs a driver can take, shows them on a map beside the list, and lets him accept one
 * from its card or from the detail sheet. Orders come from one query that a realtime topic keeps
 * fresh; they are filtered and sorted once, and both the list and the map draw from that result.
 * The selected order id is shared by the cards, the map and the sheet. Accepting runs through a
 * single function, which first sends jobs that need equipment to a vehicle dialog. Independent
 * drivers also see tenders, while fleet drivers are bound by their role and the fleet's settings.
 */
import { RefreshCw, Truck } from "lucide-react";
import { useMemo, useState } from "react";
import {
  DispatchFilterChip,
  DispatchMap,
  ListNotice,
  ListPlaceholder,
  type MapFocus,
  mapViewOf,
  orderMapStops,
  useOrderCardTexts,
} from "#app/dispatch/board/components";
import { useFleetSettings } from "#app/fleet/settings";
import { useAvailableOrders, useAvailableOrdersRealtime } from "#app/marketplace/orders";
import { useAvailableTenderInvitations } from "#app/marketplace/tenders";
import { OrderDetailSheet, VehicleTypesProvider } from "#app/order-detail/components";
import { DashboardLink, useNow, useOnboardingStatus, useSession } from "#app/runtime";
import { NotRead, readTogether } from "#app/runtime/reading";
import { useActiveMemberRoles } from "#app/session";
import { buildChatInboxTopic, buildDispatchQueueTopic } from "#sdk/gateway";
import type { Order, RichOrder } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { ToggleGroup } from "#ui/fields";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";
import { VirtualizedCardList } from "#ui/tables";
import { DriverJobCard } from "../components/driver-job-card";
import { JobVehicleDialog } from "../components/job-vehicle-dialog";
import { useDriverAcceptOrder } from "../data/use-driver-accept-order";
import { isOpenForAcceptance, requiredEquipmentOf } from "../rules/driver-job";

type DriverJobsProps = {
  /** Whose jobs; those of the active organization when left out. */
  organizationId?: string;
  /** `fleet` for somebody who drives for a company. */
  mode?: "independent" | "fleet";
};

/** Where a driver finds jobs and takes one. */
export function DriverJobs({ organizationId, mode = "independent" }: DriverJobsProps) {
  // Stays an empty string until the status has loaded or when no organization is active; the
  // realtime feed and the tenders are switched off for that value.
  const active = useOnboardingStatus().data?.activeOrganizationId ?? "";
  return (
    <VehicleTypesProvider>
      <DriverJobsView organizationId={organizationId || active} isFleet={mode === "fleet"} />
    </VehicleTypesProvider>
  );
}

/** The same for a driver of the fleet that is open. */
export function FleetDriverJobs() {
  // Unlike the independent page this one draws nothing without an organization, so the fleet view
  // never starts with an empty id.
  const organizationId = useOnboardingStatus().data?.activeOrganizationId;
  return organizationId ? <DriverJobs organizationId={organizationId} mode="fleet" /> : <div className="h-full" />;
}

/**
 * The generated message may lack its order. The filter below proves that it is there, so cards and
 * sorting can read it without checks.
 */
type Job = RichOrder & { order: Order };

/**
 * The height in pixels that the list assumes for a card before it is measured. The placeholder
 * rows use h-35, which is the same 140 pixels at Tailwind's default spacing, so change the two
 * together.
 */
const CARD_HEIGHT = 140;

/**
 * Holds all state of the page. It must sit inside the VehicleTypesProvider that the exported
 * component puts around it, and it expects an organization id that may still be empty.
 */
function DriverJobsView({ organizationId, isFleet }: { organizationId: string; isFleet: boolean }) {
  const t = useTranslations("driverJobs");
  const tScreen = useTranslations("driverJobsScreen");
  const tVehicles = useTranslations("driverVehicles");
  // Read once here and handed to the cards, so that they all reckon with the same moment.
  const nowMs = useNow();
  const texts = useOrderCardTexts();
  const userId = useSession().data?.user?.id ?? "";
  const { roles, isLoading: isRoleLoading } = useActiveMemberRoles(isFleet);
  // An independent driver needs no role. For a fleet this is also false while the roles load,
  // which is why the notice about the wrong role waits for isRoleLoading.
  const isDriver = !isFleet || roles.includes("driver");
  const settings = useFleetSettings(isFleet ? organizationId : null);
  // Compared with true on purpose: settings that have not arrived give undefined, and then no
  // accept button is offered. A fleet driver needs both the role and the setting.
  const mayAccept = isDriver && (!isFleet || settings.data?.allowDriverSelf === true);
  const available = useAvailableOrders(organizationId);
  // For a fleet the list waits for orders and settings together, so the cards do not appear first
  // and gain their buttons later. An independent driver has no settings to wait for and passes
  // false.
  const reading = readTogether({ available, settings: isFleet && settings });
  const { richOrders, refetch } = available;
  // A fleet's drivers do not hear what its dispatchers hear.
  const topic = isFleet ? buildChatInboxTopic(organizationId, userId) : buildDispatchQueueTopic(organizationId);
  // Both ids go into the topic for a fleet, so nothing is subscribed until the organization and
  // the user are known.
  useAvailableOrdersRealtime({
    enabled: organizationId !== "" && userId !== "",
    queryKey: available.queryKey,
    refetch: available.refresh,
    topics: [topic],
  });
  const tenders = useAvailableTenderInvitations({ organizationId, enabled: !isFleet && organizationId !== "" });
  const extra = tenders.extraList;
  // Read on the first render only. Somebody who arrives with a tender open starts on that tab;
  // afterwards only the toggle changes it. Should the tender list be absent, the jobs are shown
  // whatever this says.
  const [showsTenders, setShowsTenders] = useState(tenders.openTenderId !== undefined);
  // One mutation serves the cards, the sheet and the dialog, so while one acceptance runs the
  // others are held back too.
  const accept = useDriverAcceptOrder({ isFleet });
  // The one selection of the page: it marks the card, selects the order on the map and opens the
  // sheet. Null closes the sheet.
  const [openId, setOpenId] = useState<string | null>(null);
  const [focus, setFocus] = useState<MapFocus>();
  const [choosingFor, setChoosingFor] = useState<Order>();

  // Earliest pickup first. A job without a readable time counts as 0 and so comes before every
  // dated one of today. The filter makes a new array, which matters because sort works in place
  // and would otherwise reorder the array held by the query.
  const jobs = useMemo(
    () =>
      richOrders
        .filter((rich): rich is Job => rich.order !== undefined && isOpenForAcceptance(rich.order))
        .sort((a, b) => pickupMs(a) - pickupMs(b)),
    [richOrders],
  );
  // Kept in a memo so that the map gets the same array until the jobs change, and not a new one
  // with each tick of the clock.
  const orders = useMemo(() => jobs.map(({ order }) => order), [jobs]);
  // Looked up afresh on each render. When the open job leaves the list this turns undefined: the
  // sheet stays, as it goes by openId, but loses its accept button.
  const opened = orders.find(({ id }) => id === openId);

  // Used by the cards. A click on a map marker sets only the id, so it opens the sheet without
  // asking the map for a new view.
  function open(order: Order): void {
    setOpenId(order.id);
    const places = orderMapStops(order);
    // The count makes every request differ from the last, even for the same places: the first card
    // gives 1, a second press on it gives 2. A job without places leaves the former view as it is.
    if (places.length > 0) setFocus((before) => ({ ...mapViewOf(places), count: (before?.count ?? 0) + 1 }));
  }
  // May run twice for one job. If it needs equipment and no vehicle is given, the first call only
  // opens the dialog; the dialog then calls again with the chosen vehicle, and that call goes
  // through to the mutation.
  function take(order: Order, driverVehicleId?: string): void {
    const needsChoice = requiredEquipmentOf(order).length > 0 && !driverVehicleId;
    if (needsChoice) {
      setChoosingFor(order);
      return;
    }
    // The vehicle key is left out altogether when none was chosen. The dialog closes on success
    // and on failure, but the sheet closes only on success, so that after a refusal the driver
    // still sees the job.
    accept.mutate(
      { order, ...(driverVehicleId && { driverVehicleId }) },
      {
        // The driver may look at another job by then.
        onSettled: () => setChoosingFor((now) => (now?.id === order.id ? undefined : now)),
        onSuccess: () => setOpenId((now) => (now === order.id ? null : now)),
      },
    );
  }

  return (
    <div className="-mx-(--frame-side,0px) flex h-[calc(100dvh-var(--dashboard-header-height))] bg-white lg:h-full">
      <section
        aria-labelledby="driver-jobs-title"
        className="flex w-full shrink-0 flex-col border-trovela-creme lg:w-[28vw] lg:min-w-90 lg:border-e"
      >
        <header className="flex min-h-14 shrink-0 items-center gap-2 border-trovela-creme border-b py-2 ps-4 pe-2">
          {isFleet ? (
            <FleetJobsTitle />
          ) : (
            <h1 id="driver-jobs-title" className="flex-1 font-semibold text-base">
              {t("title")}
            </h1>
          )}
          {!isFleet && (
            <DashboardLink
              href="/driver/vehicles"
              aria-label={tVehicles("title")}
              title={tVehicles("title")}
              className={cn(buttonVariants({ variant: "ghost", size: "icon" }), "size-9")}
            >
              <Truck aria-hidden="true" className="size-4" />
            </DashboardLink>
          )}
          <Button
            variant="ghost"
            size="icon"
            className="size-9"
            aria-label={t("refresh")}
            disabled={available.isFetching}
            onClick={() => refetch()}
          >
            <RefreshCw aria-hidden="true" className={cn("size-4", available.isFetching && "animate-spin")} />
          </Button>
        </header>
        {!isDriver && !isRoleLoading && <WrongRole />}
        {extra && (
          <ToggleGroup
            aria-label={t("title")}
            value={showsTenders ? "tenders" : "jobs"}
            onValueChange={(next) => setShowsTenders(next === "tenders")}
            className="shrink-0 gap-0 rounded-none border-trovela-creme border-b bg-white px-2 py-1.5"
          >
            <DispatchFilterChip value="jobs" label={tScreen("jobs")} count={jobs.length} />
            <DispatchFilterChip
              value={extra.value}
              label={extra.label}
              count={extra.count}
              showZero={extra.count !== undefined}
            />
          </ToggleGroup>
        )}
        {showsTenders && extra ? (
          <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto bg-trovela-surface p-2">{extra.content}</div>
        ) : !reading.data ? (
          <NotRead
            of={reading}
            failed={tScreen("failed")}
            waiting={<ListPlaceholder rowClassName="h-35 shrink-0 rounded-lg" />}
          />
        ) : (
          <VirtualizedCardList
            className="bg-trovela-surface p-2"
            label={t(isFleet ? "fleetTitle" : "title")}
            items={jobs}
            estimateSize={CARD_HEIGHT}
            getKey={keyOf}
            shownKey={openId}
            footer={jobs.length === 0 && <ListNotice>{t("empty")}</ListNotice>}
            renderItem={(job) => (
              <DriverJobCard
                job={job}
                nowMs={nowMs}
                time={texts(job.order).time}
                isSelected={job.order.id === openId}
                onAccept={mayAccept ? () => take(job.order) : undefined}
                isAccepting={accept.isPending && accept.variables.order.id === job.order.id}
                isBlocked={accept.isPending}
                onOpen={() => open(job.order)}
              />
            )}
          />
        )}
      </section>
      <div className="relative min-w-0 flex-1 max-lg:hidden">
        <DispatchMap
          organizationId={organizationId}
          drivers={[]}
          orders={orders}
          pins={tenders.pins}
          tours={[]}
          selectedOrderId={openId}
          frameKey={`${available.isPending} ${tenders.pins.length}`}
          focus={focus}
          onMarkerClick={(type, id) => type === "order" && setOpenId(id)}
        />
      </div>
      <OrderDetailSheet
        orderId={openId}
        open={openId !== null}
        onOpenChange={(isOpen) => !isOpen && setOpenId(null)}
        context={isFleet ? "fleet-driver" : "driver"}
        variant="default"
        action={
          opened &&
          mayAccept && (
            <Button className="w-full" disabled={accept.isPending} onClick={() => take(opened)}>
              {accept.isPending && <Spinner />}
              {t(accept.isPending ? "accepting" : "accept")}
            </Button>
          )
        }
      />
      {tenders.drawer}
      {choosingFor && (
        <JobVehicleDialog
          order={choosingFor}
          organizationId={organizationId}
          isPending={accept.isPending}
          onAccept={(vehicleId) => take(choosingFor, vehicleId)}
          onClose={() => setChoosingFor(undefined)}
        />
      )}
    </div>
  );
}

/**
 * Stands outside the component, so the list gets the same function on every render.
 */
const keyOf = ({ order }: Job) => order.id;

/** Without a time the goods are ready. */
const pickupMs = ({ order }: Job) => Date.parse(order.scheduledTime) || 0;

/**
 * Its heading carries the same id as the one for independent drivers, because the section takes
 * its accessible name from that id. Exactly one of the two is drawn.
 */
function FleetJobsTitle() {
  const t = useTranslations("fleetDriver.jobs");
  const { data: status } = useOnboardingStatus();
  // Undefined until the status has loaded or if the active organization is not in the list; the
  // title then falls back to a text without a name.
  const organization = status?.organizations.find(({ id }) => id === status.activeOrganizationId)?.name;
  return (
    <div className="min-w-0 flex-1">
      <h1 id="driver-jobs-title" className="truncate font-semibold text-base">
        {organization ? t("title", { organization }) : t("titleFallback")}
      </h1>
      <p className="text-trovela-grey text-xs">{t("description")}</p>
    </div>
  );
}

/** Dispatchers look at the list, but only drivers take jobs here. */
function WrongRole() {
  // Shares its texts with the fleet title. The list below stays visible; only the accept actions
  // are missing for this user.
  const t = useTranslations("fleetDriver.jobs");
  return (
    <div role="status" className="border-trovela-creme border-b bg-amber-surface px-4 py-3 text-amber-text text-sm">
      <p className="font-semibold">{t("wrongRoleTitle")}</p>
      <p>{t("wrongRoleDescription")}</p>
    </div>
  );
}
