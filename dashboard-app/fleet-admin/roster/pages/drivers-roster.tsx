/*
 * Draws the roster page: a toolbar with notices, search and tabs, the table of drivers, and the
 * drawers and dialogs over it. The drivers come from one query; ratings and running orders are
 * read separately and joined to them by id. Search and tab then narrow the list in two steps.
 * Which driver is open is kept in the address rather than in state, so the table and the drawer
 * both follow the same parameter.
 */
import { useQuery } from "@tanstack/react-query";
import { IdCard, SearchX } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { driverOnMapHref } from "#app/fleet/driver-presence";
import {
  type FleetDriver,
  fleetDriversQueryOptions,
  selectFleetDrivers,
  useFleetDriverStateStream,
} from "#app/fleet/drivers";
import { openOrdersOfDriver, useDriverRatings } from "#app/fleet/people";
import { FleetJoinRequests, PersonDetailDrawer } from "#app/fleet/people/components";
import {
  MemberSetupNotice,
  MemberSetupReminder,
  PendingInvitationsDialog,
  READ_ON_RETURN,
  useFleetMemberSetupList,
  usePendingInvitations,
} from "#app/fleet-admin/team";
import { platformNow, useActiveOrganization, useDashboardLocation, useDashboardRouter, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { NotRead } from "#app/runtime/reading";
import { canManageFleetJoinRequestsFromRoles, useActiveMemberRoles } from "#app/session";
import { useColleagueChat } from "#app/support-chat/colleague-chat";
import { useTranslations } from "#ui/environment";
import { Button, cn, Tabs, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, EmptyState, LoadFailure, SearchField, Toolbar } from "#ui/tables";
import { DriveMyselfButton } from "../components/drive-myself-button";
import { DriverJoinLinkButton } from "../components/driver-join-link-button";
import { DriversTable } from "../components/drivers-table";
import { InviteDriverButton } from "../components/invite-driver-button";
import { useRefreshRoster } from "../data/use-refresh-roster";
import { useRunningOrders } from "../data/use-running-orders";
import { isOnRosterTab, matchesDriverSearch, ROSTER_TABS, type RosterTab, routeTowns } from "../rules/roster-view";

/**
 * One shared array, because the memos below depend on drivers. A new [] on each render would count
 * as a change and run them all again while the list is loading.
 */
const NO_DRIVERS: FleetDriver[] = [];

/** Who drives for the fleet, as it is now, and every way to bring drivers in. */
export function DriversRoster() {
  const t = useTranslations("fleetDrivers");
  const tView = useTranslations("fleetDriversView");
  const tOrders = useTranslations("ordersList");
  const organizationId = useSession().data?.session.activeOrganizationId ?? null;
  const { data: organization } = useActiveOrganization();
  const { roles } = useActiveMemberRoles();
  const mayAdminister = canManageFleetJoinRequestsFromRoles(roles);
  useFleetDriverStateStream(organizationId);
  const list = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    ...READ_ON_RETURN,
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const drivers = list.data ?? NO_DRIVERS;
  const memberIds = useMemo(() => drivers.map(({ memberId }) => memberId), [drivers]);
  const { data: rated } = useDriverRatings(memberIds);
  // The aggregates are asked for by memberId, and the table looks them up by memberId too, so
  // entry.driverId has to carry that id. Before they arrive the map is empty and the cells show a
  // dash.
  const ratings = useMemo(() => new Map(rated?.aggregates.map((entry) => [entry.driverId, entry])), [rated]);
  // The list does not wait for the orders. Until they are read, no driver has a route, and NotRead
  // stands among the notices in the meantime.
  const orders = useRunningOrders();
  // Maps a userId to the towns of the first open order found for that driver. A driver who is not
  // busy, or has no such order, gets no entry. With three drivers of whom one is busy with two
  // orders, the map holds one entry, and the other two rows fall back to phone or e-mail.
  const routes = useMemo(
    () =>
      new Map(
        drivers.flatMap(({ userId, memberId, status }) => {
          const [order] = status === "busy" && orders.data ? openOrdersOfDriver(orders.data, [userId, memberId]) : [];
          return order ? [[userId, routeTowns(order)] as const] : [];
        }),
      ),
    [drivers, orders.data],
  );

  // Called once for the whole page: the notice, the badges in the table and the reminder at the
  // end share this result, so a click in either of the first two can open the third.
  const setup = useFleetMemberSetupList(organizationId, mayAdminister, "drivers");
  const invited = usePendingInvitations(organizationId, "drivers");
  const { invitations } = invited;
  const refreshRoster = useRefreshRoster(organizationId);
  const [showsInvitations, setShowsInvitations] = useState(false);
  const [search, setSearch] = useState("");
  // The "pending" tab is offered while some driver is pending, whatever the search says. It also
  // stays as long as it is selected, so that the chosen tab does not vanish when the last pending
  // driver leaves it.
  const [tab, setTab] = useState<RosterTab>("all");
  const found = useMemo(() => drivers.filter((driver) => matchesDriverSearch(driver, search)), [drivers, search]);
  // Who is only invited is none of the drivers yet: "Pending 0" would deny him.
  const tabs = ROSTER_TABS.filter(
    (value) => value !== "pending" || value === tab || drivers.some((driver) => isOnRosterTab(driver, value)),
  );
  // The tab is applied after the search and kept apart from it, because the numbers on the tabs
  // are counted from found. They follow the search but not the selected tab.
  const shown = useMemo(() => found.filter((driver) => isOnRosterTab(driver, tab)), [found, tab]);
  const { openId, openDriver } = useOpenDriver();

  const hasFailed = hasFailedToLoad(list);
  // A list still loading counts as having drivers, so search, tabs and the loading table are there
  // from the start. Loaded with 12 drivers it is true, loaded with none it is false and the empty
  // state appears. If the first read fails without any drivers, it is false as well and the
  // toolbar loses its search and tabs.
  const hasDrivers = (list.isPending && !hasFailed) || drivers.length > 0;
  // The order of the cases below matters. Failure comes before emptiness, or a list that could not
  // be read would look like a fleet without drivers. The case for no match asks for a finished
  // read, since shown is also empty during loading.
  return (
    <div className={cn(ADMINISTRATION_SURFACE_CLASS, "parts-4")}>
      <Toolbar
        isSection
        title={t("title")}
        notices={
          <div key="notices" className="flex basis-full flex-col gap-3 empty:hidden">
            {organizationId && mayAdminister && (
              <FleetJoinRequests key={organizationId} organizationId={organizationId} onApproved={refreshRoster} />
            )}
            <MemberSetupNotice
              count={setup.members.length}
              invitationCount={invitations.length}
              onOpenInvitations={() => setShowsInvitations(true)}
              onOpenReminders={setup.openOverview}
              error={setup.query.error}
              onRetry={() => setup.query.refetch()}
            />
            {mayAdminister && list.data && invited.isError && (
              <LoadFailure panel message={t("errors.invitesLoadFailed")} onRetry={invited.refetch} />
            )}
            {list.data && !orders.data && <NotRead of={orders} panel failed={tOrders("loadFailed")} waiting={null} />}
          </div>
        }
        first={hasDrivers && <SearchField label={t("searchPlaceholder")} value={search} onChange={setSearch} />}
        filters={
          hasDrivers && (
            <Tabs value={tab} onValueChange={(next: RosterTab) => setTab(next)}>
              <TabsList aria-label={t("table.status")}>
                <TabsIndicator />
                {tabs.map((value) => (
                  <TabsTrigger key={value} size="tool" value={value}>
                    {t(`tabs.${value}`)}
                    {list.data && (
                      <span className="text-trovela-grey text-xs tabular-nums">
                        {found.filter((driver) => isOnRosterTab(driver, value)).length}
                      </span>
                    )}
                  </TabsTrigger>
                ))}
              </TabsList>
            </Tabs>
          )
        }
        actions={
          <>
            <DriveMyselfButton organizationId={organizationId} roles={roles} />
            <DriverJoinLinkButton organizationId={organizationId} fleetName={organization?.name} roles={roles} />
          </>
        }
        main={<InviteDriverButton />}
      />
      {hasFailed ? (
        <LoadFailure message={t("errors.loadFailed")} onRetry={list.refetch} />
      ) : !hasDrivers ? (
        <div className="rounded-2xl bg-white">
          <EmptyState icon={IdCard} title={t("empty.title")} description={t("empty.description")} />
        </div>
      ) : !list.isPending && shown.length === 0 ? (
        <div className="rounded-2xl bg-white">
          <EmptyState
            icon={SearchX}
            title={tView("noMatch")}
            action={
              <Button variant="outline" size="sm" onClick={() => [setSearch(""), setTab("all")]}>
                {tView("clearFilters")}
              </Button>
            }
          />
        </div>
      ) : (
        <DriversTable
          drivers={shown}
          openId={openId}
          isLoading={list.isPending}
          ratings={ratings}
          routes={routes}
          setup={setup}
          onOpen={openDriver}
        />
      )}

      <OpenDriver
        driver={drivers.find(({ userId }) => userId === openId)}
        personId={openId}
        orders={orders.data}
        onClose={() => openDriver(null)}
      />
      {organizationId && (
        <PendingInvitationsDialog
          open={showsInvitations}
          onOpenChange={setShowsInvitations}
          organizationId={organizationId}
          scope="drivers"
        />
      )}
      <MemberSetupReminder {...setup.drawerProps} />
    </div>
  );
}

/** The driver whose details are open. The address names him, so that the way back closes them. */
function useOpenDriver() {
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  // As a string it compares by value, so openDriver keeps its identity while the query stays the
  // same.
  const query = searchParams.toString();
  const openDriver = useCallback(
    (driver: Pick<FleetDriver, "userId"> | null) => {
      // Works on a copy of the current parameters, so the others in the address survive opening
      // and closing.
      const next = new URLSearchParams(query);
      if (driver) next.set("driver", driver.userId);
      else next.delete("driver");
      // Opening and closing each push an entry to the history. The scroll position is left alone,
      // so the list does not jump behind the drawer.
      router.push(`${pathname}?${next}`, { scroll: false });
    },
    [pathname, query, router],
  );
  return { openId: searchParams.get("driver"), openDriver };
}

/**
 * A personId without a driver is possible: the address may name somebody before the list is read,
 * or somebody who is not in it. A null personId means closed.
 */
type OpenDriverProps = {
  driver: FleetDriver | undefined;
  personId: string | null;
  orders: ReturnType<typeof useRunningOrders>["data"];
  onClose: () => void;
};

/** A driver's details over the list. */
function OpenDriver({ driver, personId, orders, onClose }: OpenDriverProps) {
  const router = useDashboardRouter();
  // They stay readable while their drawer closes.
  const [last, setLast] = useState({ driver, personId });
  // Sets state during the render, which React allows if the condition then turns false; here last
  // equals the props afterwards. Opening "a" stores "a". Closing makes personId null, which skips
  // this line, so the drawer still has "a" to show. A fresh driver object for the same person is
  // taken over as well.
  if (personId && (driver !== last.driver || personId !== last.personId)) setLast({ driver, personId });
  const shown = last.driver;
  const mapHref = shown && driverOnMapHref(shown, platformNow());
  const message = useColleagueChat(
    shown && { userId: shown.userId, name: shown.name, image: shown.profilePhotoUrl, role: "driver" },
    personId !== null,
  );
  // Whether it is open follows from the current personId, but the contents come from last. The
  // drawer can only ask to be closed; opening goes through the address.
  return (
    <PersonDetailDrawer
      open={personId !== null}
      onOpenChange={(open) => open || onClose()}
      driver={shown}
      personId={last.personId}
      orders={orders}
      onOpenOrderDetail={(orderId) => router.push(`/fleet/orders?${new URLSearchParams({ orderId })}`)}
      onMessage={message}
      onShowOnMap={mapHref ? () => router.push(mapHref) : undefined}
    />
  );
}
