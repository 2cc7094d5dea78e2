/*
 * Shows one loading site at a time, with its day schedule or, where the caller supplies a report
 * component, its punctuality. The page first waits for the organization's status and shows a
 * locked notice unless the facility module is enabled. After that the address bar holds the site,
 * day, view, period and open order: controls write changes there, and the next render reads them
 * back. Only the site dialog has local state. The member's roles decide who may edit sites and who
 * may open or create orders.
 */
import { Pencil, Plus } from "lucide-react";
import { type ComponentType, type ReactNode, Suspense, useState } from "react";
import { ANALYTICS_RANGE_DAYS, type AnalyticsRangeDays, parseAnalyticsRangeDays } from "#app/analytics";
import { OrderDetailSheet } from "#app/order-detail/components";
import { type OperationsSearch, operationsHref, useFacilities, useFacilityDaySchedule } from "#app/orders/facilities";
import {
  formatZonedDateKey,
  openSupportEmail,
  platformDate,
  resolveTimeZone,
  useDashboardLocation,
  useDashboardRouter,
  useOnboardingStatus,
  zonedDayRange,
} from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { calendarDate, choice, numberChoice, recordId, searchScheme, useSearchValues } from "#app/runtime/search";
import {
  canAccessBusinessOrdersFromRoles,
  canManageBusinessOperationsFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import type { Facility } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, Tabs, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { FacilityDayBoard } from "../components/facility-day-board";
import { FacilityDayNavigator } from "../components/facility-day-navigator";
import { FacilityNewOrderMenu, FacilitySitePicker } from "../components/facility-header-controls";
import { FacilitySiteDialog } from "../components/facility-site-dialog";

/**
 * The search values that this page reads from its address. "punctuality" is the one accepted view;
 * leaving it out means the schedule.
 */
const siteAndDateSearch = searchScheme({
  site: recordId,
  date: calendarDate,
  orderId: recordId,
  view: choice("punctuality"),
  period: numberChoice(...ANALYTICS_RANGE_DAYS),
});

/** How punctual the trucks at a site are, as its area shows it. */
export type PunctualityReport = ComponentType<{
  facility: Facility;
  period: AnalyticsRangeDays;
  onPeriodChange: (days: AnalyticsRangeDays) => void;
  /**
   * Left undefined for members who may not work with orders, so a report must do without it.
   */
  onOpenOrder?: ((orderId: string) => void) | undefined;
}>;

/** Where a business runs its own loading sites: who is expected at the docks, and who is there. */
export function FacilityOperationsPage({ Punctuality }: { Punctuality?: PunctualityReport }) {
  const { data: status, isPending } = useOnboardingStatus();
  // The entry must be present and its flag exactly true. No status, no list or no entry leaves
  // this falsy, which leads to the locked notice.
  const isEnabled = status?.organizationEntitlements?.some(
    ({ module, enabled }) => module === "facility_operations" && enabled === true,
  );
  // The skeleton stands only until there is a first status. A status already at hand keeps the
  // page in place even when the query is pending, so the views below don't lose their state.
  return (
    <div className="mx-auto flex w-full max-w-6xl flex-col gap-4 p-4 sm:p-6">
      {isPending && !status ? (
        <>
          <Skeleton className="h-8 w-56" />
          <DayPlanSkeleton />
        </>
      ) : isEnabled && status?.activeOrganizationId ? (
        <Operations Punctuality={Punctuality} />
      ) : (
        <FacilityOperationsLocked />
      )}
    </div>
  );
}

/**
 * A support mail that can't be opened is ignored here, and the empty catch keeps it from ending as
 * an unhandled rejection.
 */
function FacilityOperationsLocked() {
  const t = useTranslations("facilityOperations");
  return (
    <>
      <h1 className="font-semibold text-xl">{t("title")}</h1>
      <section className="flex flex-col items-start gap-4 rounded-xl bg-white p-6">
        <p>{t("locked")}</p>
        <Button variant="outline" size="sm" onClick={() => openSupportEmail().catch(() => {})}>
          {t("contactSupport")}
        </Button>
      </section>
    </>
  );
}

/**
 * Reads everything it shows from the address, so a reload or a shared link gives the same site,
 * day and view. Children get callbacks that change the address and no setters of their own.
 */
function Operations({ Punctuality }: { Punctuality: PunctualityReport | undefined }) {
  const t = useTranslations("facilityOperations");
  const { searchParams } = useDashboardLocation();
  const address = useSearchValues(siteAndDateSearch);
  const router = useDashboardRouter();
  const { roles } = useActiveMemberRoles();
  // The two rights are separate: this one gives the edit and add buttons and the site dialog, the
  // next one gives order creation and order details.
  const managesSites = canManageBusinessOperationsFromRoles(roles);
  const worksOrders = canAccessBusinessOrdersFromRoles(roles);
  const query = useFacilities();
  const facilities = query.data?.facilities ?? [];
  // A site id that is absent or not in the list falls back to the first site. This is undefined
  // only while the list is empty, and the header and body both check for that.
  const facility = facilities.find(({ id }) => id === address.site) ?? facilities[0];
  /** The id of the site whose dialog is open; empty for a new one. */
  const [dialog, setDialog] = useState<{ isOpen: boolean; facilityId: string }>({ isOpen: false, facilityId: "" });

  // Replaces the current address, so paging through days or tabs doesn't fill the history. A key
  // given as undefined is how callers here clear a value.
  const updateOperationsSearch = (changes: OperationsSearch) =>
    router.replace(operationsHref(searchParams, changes), { scroll: false });
  // Without the right to orders there is no callback at all, and the board and the report receive
  // undefined in its place.
  const openOrder = worksOrders ? (orderId: string) => updateOperationsSearch({ orderId }) : undefined;
  // The right is checked here too, because an order id can also arrive in a link. Without the
  // right it becomes null and the sheet stays closed.
  const orderId = (worksOrders && address.orderId) || null;
  // An address that asks for punctuality falls back to the schedule when no report was supplied,
  // as there would be no tabs to leave it by.
  const showsReport = Punctuality !== undefined && address.view === "punctuality";

  // The order matters: facility is also undefined while the sites load or after a failure, so the
  // message that there are no sites may come only after both checks.
  function body(): ReactNode {
    if (query.isPending) return <DayPlanSkeleton />;
    if (hasFailedToLoad(query)) return <LoadFailure message={t("sitesLoadFailed")} onRetry={query.refetch} />;
    if (!facility) return <p className="rounded-xl bg-white p-6 text-trovela-grey">{t("noSites")}</p>;
    // The report is keyed by site, so its inner state starts afresh when the site changes.
    // Suspense allows it to be a lazily loaded component and shows the skeleton meanwhile. Its
    // period passes through the parser first, since the address may hold none.
    return (
      <>
        {Punctuality && (
          <Tabs
            value={showsReport ? "punctuality" : "schedule"}
            onValueChange={(view) => updateOperationsSearch({ view: view === "punctuality" ? view : undefined })}
          >
            <TabsList>
              <TabsTrigger size="tool" value="schedule">
                {t("views.schedule")}
              </TabsTrigger>
              <TabsTrigger size="tool" value="punctuality">
                {t("views.punctuality")}
              </TabsTrigger>
              <TabsIndicator />
            </TabsList>
          </Tabs>
        )}
        {showsReport ? (
          <Suspense fallback={<DayPlanSkeleton />}>
            <Punctuality
              key={facility.id}
              facility={facility}
              period={parseAnalyticsRangeDays(address.period)}
              onPeriodChange={(days) => updateOperationsSearch({ period: String(days) })}
              onOpenOrder={openOrder}
            />
          </Suspense>
        ) : (
          <DayPlan
            facility={facility}
            date={address.date}
            onDateChange={(date) => updateOperationsSearch({ date })}
            onOpenOrder={openOrder}
          />
        )}
      </>
    );
  }

  // Picking another site also clears the day, so the new site opens on its own today. The add
  // button waits for the site list, and it carries a visible label only when there is no site yet.
  // The dialog finds its site by id: an empty id matches none, which makes it a dialog for a new
  // site. Closing changes only isOpen, so the dialog keeps its site and doesn't turn into an empty
  // form as it closes.
  return (
    <>
      <header className="flex flex-wrap items-center gap-2">
        <div className="flex min-w-0 items-center gap-1 sm:gap-2">
          {facility ? (
            <FacilitySitePicker
              facilities={facilities}
              selected={facility}
              onSelect={(site) => updateOperationsSearch({ site, date: undefined })}
            />
          ) : (
            <h1 className="font-semibold text-xl">{t("title")}</h1>
          )}
          {managesSites && (
            <>
              {facility && (
                <Button
                  variant="ghost"
                  size="chat"
                  aria-label={t("editSite")}
                  title={t("editSite")}
                  onClick={() => setDialog({ isOpen: true, facilityId: facility.id })}
                >
                  <Pencil aria-hidden="true" />
                </Button>
              )}
              {query.data && (
                <Button
                  variant={facility ? "ghost" : "default"}
                  size="chat"
                  aria-label={t("addSite")}
                  title={facility && t("addSite")}
                  onClick={() => setDialog({ isOpen: true, facilityId: "" })}
                >
                  <Plus aria-hidden="true" />
                  {!facility && t("addSite")}
                </Button>
              )}
            </>
          )}
        </div>
        <span className="flex-1" />
        {facility && worksOrders && <FacilityNewOrderMenu facility={facility} />}
      </header>
      {body()}
      {managesSites && (
        <FacilitySiteDialog
          open={dialog.isOpen}
          facility={facilities.find(({ id }) => id === dialog.facilityId)}
          onOpenChange={(isOpen) => setDialog((current) => ({ ...current, isOpen }))}
          onArchived={() => {
            // An archived site must not stay selected in the dialog or the address. With the site
            // cleared, the page falls back to the first in the list.
            setDialog({ isOpen: false, facilityId: "" });
            updateOperationsSearch({ site: undefined, date: undefined });
          }}
        />
      )}
      <OrderDetailSheet
        orderId={orderId}
        open={orderId !== null}
        context="business"
        variant="default"
        onOpenChange={(isOpen) => !isOpen && updateOperationsSearch({ orderId: undefined })}
      />
    </>
  );
}

type DayPlanProps = {
  facility: Facility;
  /**
   * A calendar day in the site's time zone; undefined stands for today.
   */
  date: string | undefined;
  onDateChange: (date: string | undefined) => void;
  onOpenOrder: ((orderId: string) => void) | undefined;
};

/**
 * Shows one day at one site. The day, its start and end and the schedule query all follow from the
 * site's time zone, so a dispatcher elsewhere sees the same day as the dock.
 */
function DayPlan({ facility, date, onDateChange, onOpenOrder }: DayPlanProps) {
  const t = useTranslations("facilityOperations");
  const timeZone = resolveTimeZone(facility.timeZone);
  // Today is taken at the site: at 23:30 UTC a site two hours ahead is at 01:30 and already shows
  // the next day. Without a day in the address, it moves on with the calendar.
  const day = date ?? formatZonedDateKey(platformDate(), timeZone);
  // May be undefined when the day gives no range, hence the optional reads of start and end below.
  const range = zonedDayRange(day, timeZone);
  const schedule = useFacilityDaySchedule(facility.id, range?.start, range?.end);
  // Data is checked before failure, so a refresh that fails leaves the last loaded board standing;
  // the failure message appears only when there is nothing to show. The board prefers the facility
  // that came with the schedule over the one from the list, and its key resets it when the site
  // changes.
  return (
    <>
      <FacilityDayNavigator
        day={day}
        dayStart={range?.start}
        timeZone={timeZone}
        isFetching={schedule.isFetching}
        onChange={onDateChange}
        onRefresh={schedule.refetch}
      />
      {schedule.isPending ? (
        <DayPlanSkeleton />
      ) : schedule.data ? (
        <FacilityDayBoard
          key={facility.id}
          facility={schedule.data.facility ?? facility}
          bookings={schedule.data.bookings}
          onOpenOrder={onOpenOrder}
        />
      ) : (
        <LoadFailure message={t("scheduleLoadFailed")} onRetry={schedule.refetch} />
      )}
    </>
  );
}

/**
 * Used for each wait on this page: the status, the sites, the report and the schedule.
 */
const DayPlanSkeleton = () => (
  <div role="status" aria-busy="true" className="flex flex-col gap-3">
    {["first", "second", "third", "fourth"].map((lane) => (
      <Skeleton key={lane} className="h-24 rounded-xl bg-white" />
    ))}
  </div>
);
