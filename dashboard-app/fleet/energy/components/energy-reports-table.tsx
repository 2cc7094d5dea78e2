/*
 * Lists receipts with filters for status and vehicle, and lets the user approve or reject each
 * one. The reports given are filtered on every render, cut to the number currently shown, and laid
 * out by the column definitions. A decision goes through a single mutation shared by all rows; the
 * table keeps no copy of the receipts, so a new status appears when the reports prop changes.
 * Names of vehicles and drivers are looked up from the props, with the id as the fallback.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { Check, Fuel, type LucideIcon, X } from "lucide-react";
import { useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { FleetEnergyReportStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Badge, Button, cn } from "#ui/foundation";
import { EmptyState, FilterMenu, RecordTable, type RecordTableColumn, Toolbar } from "#ui/tables";
import { toast } from "#ui/toast";
import { useReviewEnergyReport } from "../data/use-energy";
import { type EnergyReport, energyStatusLook, energyTypeKey, energyUnitKey } from "../rules/energy-report";
import { useEnergyFormats } from "./use-energy-formats";

const { SUBMITTED, IN_REVIEW, APPROVED, REJECTED, EXPORTED, LOCKED } = FleetEnergyReportStatus;
/**
 * The order of the choices in the status filter. A receipt whose status is not in this list can
 * still be seen while the filter stands at all.
 */
const STATUSES = [SUBMITTED, IN_REVIEW, APPROVED, REJECTED, EXPORTED, LOCKED];
/**
 * Stands for no restriction in both filters. The other status choices are numbers written as
 * strings, so none of them can equal it.
 */
const ALL = "all";
/**
 * Both the first batch and the step of the button. With 120 receipts found, 50 are shown and the
 * button announces 70 more, then 100 with 20 more, then all 120 without a button.
 */
const SHOWN_AT_ONCE = 50;

/** Leaves first where the table has little room. As a card a report has room for all. */
const WIDE_ONLY = "@min-[40rem]:@max-5xl:hidden";

type EnergyReportsTableProps = {
  organizationId: string | null;
  /**
   * Filtering and counting cover only what is in this array, so the figures grow while further
   * receipts are still being loaded.
   */
  reports: readonly EnergyReport[];
  vehicleNames: ReadonlyMap<string, string>;
  drivers: readonly FleetDriver[];
};

/** The fleet's receipts, each to be approved or rejected. */
export function EnergyReportsTable({ organizationId, reports, vehicleNames, drivers }: EnergyReportsTableProps) {
  const t = useTranslations("fleetEnergy");
  const { number, money, moment } = useEnergyFormats();
  // Kept as a string because the menu's choices are strings; the filter below turns it back into a
  // number for the comparison.
  const [status, setStatus] = useState(ALL);
  const [vehicleId, setVehicleId] = useState(ALL);
  // Choosing another filter leaves this count as it is, so a list that was extended to 100 stays
  // at 100.
  const [shownCount, setShownCount] = useState(SHOWN_AT_ONCE);
  // One mutation serves the whole table. While a decision is on its way, isPending disables the
  // review buttons in every row, which keeps a second decision from starting.
  const review = useReviewEnergyReport();
  // A receipt must pass both filters. The test for all comes first, so Number is applied only to a
  // real status.
  const found = reports.filter(
    (report) =>
      (status === ALL || report.status === Number(status)) &&
      (vehicleId === ALL || report.fleetVehicleId === vehicleId),
  );

  // Sends the status together with a note in the user's language. Success needs no message here,
  // since useReviewEnergyReport writes the answered receipt into the cached lists.
  function decide(report: EnergyReport, decision: "approved" | "rejected") {
    review.mutate(
      {
        organizationId: organizationId ?? "",
        id: report.id,
        status: decision === "approved" ? APPROVED : REJECTED,
        note: t(`reviewNotes.${decision}`),
      },
      {
        onError: (error) => {
          // ConnectError.from turns whatever was thrown into an error with a code, so a failure
          // without one takes the general message. Only FailedPrecondition is told as the receipt
          // being with accounting.
          const isWithAccounting = ConnectError.from(error).code === Code.FailedPrecondition;
          toast.error(t(isWithAccounting ? "actions.withAccounting" : "actions.reviewFailed"));
        },
      },
    );
  }

  // Built on each render, because the cells read the current translations, names and pending
  // state.
  const columns: RecordTableColumn<EnergyReport>[] = [
    {
      id: "occurredAt",
      header: t("table.occurredAt"),
      className: "@min-5xl:whitespace-nowrap",
      cell: ({ occurredAt }) => moment(occurredAt),
    },
    {
      id: "vehicle",
      header: t("table.vehicle"),
      // A vehicle without a known name shows its id alone, as TwoLines leaves out an absent first
      // line.
      cell: ({ fleetVehicleId }) => <TwoLines first={vehicleNames.get(fleetVehicleId)} second={fleetVehicleId} isId />,
    },
    {
      id: "driver",
      header: t("table.driver"),
      // A dash means that the receipt names no driver. A driver who is named but not in the list
      // still shows as an id.
      cell: ({ driverId }) =>
        driverId ? (
          <TwoLines first={drivers.find(({ userId }) => userId === driverId)?.name} second={driverId} isId />
        ) : (
          "—"
        ),
    },
    {
      id: "energy",
      header: t("table.energy"),
      // The unit is the one stored with the receipt, not the default for its energy type.
      cell: ({ energyType, quantity, quantityUnit }) => (
        <TwoLines
          first={t(`energyTypes.${energyTypeKey(energyType)}`)}
          second={`${number(quantity, 2)} ${t(`units.${energyUnitKey(quantityUnit)}`)}`}
        />
      ),
    },
    {
      id: "odometer",
      header: t("table.odometer"),
      headerClassName: cn("text-end", WIDE_ONLY),
      className: cn("whitespace-nowrap text-end tabular-nums", WIDE_ONLY),
      // Compares with null so that a reading of zero appears as 0 km and not as a dash.
      cell: ({ odometerValue }) => (odometerValue === null ? "—" : `${number(odometerValue)} km`),
    },
    {
      id: "vendor",
      header: t("table.vendor"),
      headerClassName: WIDE_ONLY,
      className: WIDE_ONLY,
      cell: ({ vendorName, vendorCountry }) => <TwoLines first={vendorName ?? "—"} second={vendorCountry ?? ""} />,
    },
    {
      id: "amount",
      header: t("table.amount"),
      headerClassName: "text-end",
      className: "text-end tabular-nums",
      // Uses the receipt's own currency; nothing is converted.
      cell: ({ grossAmountCents, currency }) => money(grossAmountCents, currency),
    },
    {
      id: "status",
      header: t("table.status"),
      cell: (report) => {
        // The key chooses the wording and the variant the badge's colour. The status filter takes
        // its titles from the same keys, so both use the same words.
        const { key, variant } = energyStatusLook(report.status);
        return (
          <>
            <Badge variant={variant}>{t(`status.${key}`)}</Badge>
            {report.anomalyCount > 0 && (
              <p className="mt-1 text-amber-text text-xs">{t("overview.anomalies", { count: report.anomalyCount })}</p>
            )}
          </>
        );
      },
    },
    {
      id: "actions",
      header: null,
      // Only the decision that already stands is hidden: an approved receipt can still be rejected
      // and a rejected one approved. Every other status offers both buttons, and a refusal from
      // the service comes back through decide.
      cell: (report) => (
        <span className="flex justify-end gap-1">
          {report.status !== APPROVED && (
            <ReviewButton
              icon={Check}
              label={t("actions.approve")}
              disabled={review.isPending}
              onClick={() => decide(report, "approved")}
            />
          )}
          {report.status !== REJECTED && (
            <ReviewButton
              icon={X}
              label={t("actions.reject")}
              disabled={review.isPending}
              onClick={() => decide(report, "rejected")}
            />
          )}
        </span>
      ),
    },
  ];

  // An empty table has two wordings: one for a fleet without receipts, judged by reports, and one
  // for filters that match nothing, judged by found.
  return (
    <section className="flex flex-col gap-4">
      <Toolbar
        filters={
          <>
            <FilterMenu
              name={t("table.status")}
              value={status}
              choices={[
                { value: ALL, title: t("filters.allStatuses") },
                ...STATUSES.map((value) => ({
                  value: String(value),
                  title: t(`status.${energyStatusLook(value).key}`),
                })),
              ]}
              onChoose={setStatus}
            />
            <FilterMenu
              name={t("table.vehicle")}
              value={vehicleId}
              choices={[
                { value: ALL, title: t("filters.allVehicles") },
                ...[...vehicleNames].map(([value, title]) => ({ value, title })),
              ]}
              onChoose={setVehicleId}
            />
          </>
        }
      />
      <div className="overflow-clip rounded-2xl bg-white shadow-xs [&_:is(td,th)]:px-3">
        {found.length === 0 ? (
          <EmptyState
            icon={Fuel}
            title={t(reports.length === 0 ? "table.empty" : "table.nothingFound")}
            description={t(reports.length === 0 ? "table.emptyHint" : "table.nothingFoundHint")}
          />
        ) : (
          <RecordTable
            ariaLabel={t("table.title")}
            columns={columns}
            records={found.slice(0, shownCount)}
            getId={({ id }) => id}
            rowClassName="text-sm"
            size="compact"
            tone="brand"
          />
        )}
      </div>
      {found.length > shownCount && (
        <Button
          variant="outline"
          size="chat"
          className="self-center"
          onClick={() => setShownCount(shownCount + SHOWN_AT_ONCE)}
        >
          {t("table.more", { count: found.length - shownCount })}
        </Button>
      )}
    </section>
  );
}

type ReviewButtonProps = { icon: LucideIcon; label: string; disabled: boolean; onClick: () => void };

/**
 * The button shows only an icon, so the label is both its accessible name and its tooltip, and the
 * icon is hidden from screen readers.
 */
function ReviewButton({ icon: Icon, label, ...button }: ReviewButtonProps) {
  return (
    <Button variant="ghost" size="icon" aria-label={label} title={label} className="size-8" {...button}>
      <Icon aria-hidden="true" />
    </Button>
  );
}

/** What people call something, and below it what tells it apart. */
function TwoLines({ first, second, isId = false }: { first: string | undefined; second: string; isId?: boolean }) {
  // An undefined or empty first line is left out. The second is cut off when long, so its title
  // carries the full text.
  return (
    <>
      {first && <span className="block max-w-36 truncate @min-[40rem]:@max-5xl:max-w-24 font-medium">{first}</span>}
      <span
        title={second}
        className={cn(
          "block max-w-36 truncate text-trovela-grey text-xs @min-[40rem]:@max-5xl:max-w-24",
          isId && "font-mono",
        )}
      >
        {second}
      </span>
    </>
  );
}
