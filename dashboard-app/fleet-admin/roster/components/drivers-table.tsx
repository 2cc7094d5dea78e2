/*
 * Lays out the drivers as a table whose columns are fixed, while the data behind the cells
 * changes. What a row needs beyond its driver travels through a context: the table puts the
 * ratings, routes, setup entries and the opening callback in, and the cells look up their own
 * driver there. A row opens its driver either when it is activated or through the button in its
 * last cell, and both end in the same onOpen.
 */
import { ChevronRight, Star } from "lucide-react";
import { createContext, useContext, useMemo } from "react";
import { resolveDriverPresence } from "#app/fleet/driver-presence";
import { DriverAvatar, type FleetDriver } from "#app/fleet/drivers";
import { formatLastActivity, toMemberDisplay } from "#app/fleet/people";
import { MemberSetupBadge, type useFleetMemberSetupList } from "#app/fleet-admin/team";
import { formatPhoneNumber } from "#app/runtime/phones";
import type { RatingAggregate } from "#sdk/gen/orders/v1/order_pb";
import { useFormatter, useLocale, useTranslations } from "#ui/environment";
import { AdministrationRowAction, DataTable, type DataTableColumn } from "#ui/tables";
import { RosterStatusBadge } from "./roster-status-badge";

/**
 * The maps have different keys: routes go by userId, while ratings and setup.byMemberId go by
 * memberId. A lookup with the wrong id finds nothing and raises no error.
 */
type RowTools = {
  ratings: ReadonlyMap<string, RatingAggregate>;
  /** What each driver is doing, by his account. */
  routes: ReadonlyMap<string, string>;
  setup: Pick<ReturnType<typeof useFleetMemberSetupList>, "byMemberId" | "openMember">;
  onOpen: (driver: FleetDriver) => void;
};

type DriversTableProps = RowTools & {
  drivers: FleetDriver[];
  /**
   * The userId of the driver whose details are open, or null. It has to be the same id that
   * getRowId returns, or no row is marked as selected.
   */
  openId: string | null;
  isLoading: boolean;
};

const RowContext = createContext<RowTools | null>(null);

/**
 * Throws rather than returning null, so the cells can use the tools without a check of their own.
 * They work only below the provider in DriversTable.
 */
function useRowTools(): RowTools {
  const tools = useContext(RowContext);
  if (!tools) throw new Error("A driver's row stands in its table");
  return tools;
}

const idOf = ({ userId }: FleetDriver) => userId;

/** The fleet's drivers: who is at work, where he is heading, how customers rate him. */
export function DriversTable({ drivers, openId, isLoading, ...tools }: DriversTableProps) {
  const t = useTranslations("fleetDrivers");
  // Depends on the translations alone. The cells read ratings, routes and setup from the context,
  // so new data redraws them without building new columns. A value used directly in here would
  // have to join the dependencies, or the cells would show an old one.
  const columns = useMemo<DataTableColumn<FleetDriver>[]>(
    () => [
      {
        id: "driver",
        header: t("table.driver"),
        meta: { className: "w-full max-w-0", lines: 2 },
        cell: ({ row }) => <NameCell driver={row.original} />,
      },
      {
        id: "rating",
        header: t("table.rating"),
        meta: { headerClassName: "@max-2xl:hidden", className: "min-w-28 @max-2xl:hidden" },
        cell: ({ row }) => <RatingCell driver={row.original} />,
      },
      {
        id: "status",
        header: t("table.status"),
        meta: { className: "min-w-32" },
        cell: ({ row }) => <RosterStatusBadge status={row.original.status} />,
      },
      {
        id: "lastActive",
        header: t("table.lastActive"),
        meta: {
          headerClassName: "@max-4xl:hidden",
          className: "min-w-48 whitespace-nowrap tabular-nums @max-4xl:hidden",
        },
        cell: ({ row }) => <ActivityCell driver={row.original} />,
      },
      {
        id: "actions",
        header: () => <span className="sr-only">{t("actions.manage")}</span>,
        meta: { headerClassName: "w-14", className: "w-14" },
        cell: ({ row }) => <ManageCell driver={row.original} />,
      },
    ],
    [t],
  );
  // The row height is given twice and has to agree: h-13 is 13 × 0.25rem, which is 52px at a root
  // size of 16px, the same as rowHeight.
  return (
    <RowContext value={tools}>
      <DataTable
        ariaLabel={t("title")}
        appearance="administration"
        size="compact"
        data={drivers}
        columns={columns}
        getRowId={idOf}
        rowSelection={openId ? { [openId]: true } : {}}
        isLoading={isLoading}
        rowClassName="h-13"
        rowHeight={52}
        onRowActivate={({ original }) => tools.onOpen(original)}
      />
    </RowContext>
  );
}

type CellProps = { driver: FleetDriver };

const labelOf = ({ id, userId, name, email, phone }: FleetDriver) =>
  toMemberDisplay({ id, userId, user: { name, email, phone } }).label;

function NameCell({ driver }: CellProps) {
  const { routes, setup } = useRowTools();
  const label = labelOf(driver);
  // Undefined for a driver without a setup entry. The click handler below checks for that before
  // it opens anything.
  const entry = setup.byMemberId.get(driver.memberId);
  // The second line shows the first of these that there is: the route, the formatted phone number,
  // the e-mail address. An empty phone number counts as none, so the address follows.
  const detail = routes.get(driver.userId) ?? (driver.phone ? formatPhoneNumber(driver.phone) : driver.email);
  return (
    <span className="flex min-w-0 items-center gap-3">
      <DriverAvatar name={label} photoUrl={driver.profilePhotoUrl} presence={resolveDriverPresence(driver)} alt="" />
      <span className="min-w-0">
        <span className="block truncate font-medium">{label}</span>
        <span className="block truncate text-trovela-grey text-xs tabular-nums">{detail}</span>
      </span>
      <MemberSetupBadge entry={entry} onClick={() => entry && setup.openMember(entry)} />
    </span>
  );
}

function RatingCell({ driver }: CellProps) {
  const format = useFormatter();
  const rating = useRowTools().ratings.get(driver.memberId);
  // The count is a bigint, so it has to be compared with 0n; a strict comparison with 0 would not
  // match. Without ratings a dash stands here instead of an average. Otherwise one decimal is
  // shown: 4 becomes 4.0, with the separator of the locale.
  if (!rating || rating.count === 0n) return "—";
  return (
    <span className="inline-flex items-center gap-1 tabular-nums">
      <Star aria-hidden="true" className="size-3.5 fill-amber-progress text-amber-progress" />
      {format.number(rating.average, { minimumFractionDigits: 1, maximumFractionDigits: 1 })}
    </span>
  );
}

function ActivityCell({ driver }: CellProps) {
  return formatLastActivity(driver.lastSeenAt, useLocale());
}

/**
 * The icon is hidden from screen readers, so the label carries the driver's name as well. Without
 * it all these buttons would sound alike.
 */
function ManageCell({ driver }: CellProps) {
  const t = useTranslations("fleetDrivers.actions");
  const { onOpen } = useRowTools();
  return (
    <AdministrationRowAction label={`${t("manage")}: ${labelOf(driver)}`} onClick={() => onOpen(driver)}>
      <ChevronRight aria-hidden="true" className="size-4" />
    </AdministrationRowAction>
  );
}
