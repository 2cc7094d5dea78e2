import { Code, ConnectError } from "@connectrpc/connect";
import { Check, Fuel, type LucideIcon, X } from "lucide-react";
import { useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { FleetEnergyReportStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Badge, Button } from "#ui/foundation";
import {
  EmptyState,
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from "#ui/tables";
import { toast } from "#ui/toast";
import { useReviewEnergyReport } from "../data/use-energy";
import { type EnergyReport, energyStatusLook, energyTypeKey, energyUnitKey } from "../rules/energy-report";
import { useEnergyFormats } from "./use-energy-formats";

const { SUBMITTED, IN_REVIEW, APPROVED, REJECTED, EXPORTED, LOCKED } = FleetEnergyReportStatus;
const STATUSES = [SUBMITTED, IN_REVIEW, APPROVED, REJECTED, EXPORTED, LOCKED];
const ALL = "all";
const SHOWN_AT_ONCE = 50;

type EnergyReportsTableProps = {
  organizationId: string | null;
  reports: readonly EnergyReport[];
  vehicleNames: ReadonlyMap<string, string>;
  drivers: readonly FleetDriver[];
};

/** The fleet's receipts, each to be approved or rejected. */
export function EnergyReportsTable({ organizationId, reports, vehicleNames, drivers }: EnergyReportsTableProps) {
  const t = useTranslations("fleetEnergy");
  const { number, money, moment } = useEnergyFormats();
  const [status, setStatus] = useState(ALL);
  const [vehicleId, setVehicleId] = useState(ALL);
  const [shownCount, setShownCount] = useState(SHOWN_AT_ONCE);
  const review = useReviewEnergyReport();
  const found = reports.filter(
    (report) =>
      (status === ALL || report.status === Number(status)) &&
      (vehicleId === ALL || report.fleetVehicleId === vehicleId),
  );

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
          const isWithAccounting = ConnectError.from(error).code === Code.FailedPrecondition;
          toast.error(t(isWithAccounting ? "actions.withAccounting" : "actions.reviewFailed"));
        },
      },
    );
  }

  return (
    <section className="flex flex-col gap-4">
      <div className="flex flex-wrap items-end gap-3">
        <SelectField
          id="energy-status"
          size="sm"
          label={t("table.status")}
          value={status}
          options={[
            { value: ALL, label: t("filters.allStatuses") },
            ...STATUSES.map((value) => ({ value: String(value), label: t(`status.${energyStatusLook(value).key}`) })),
          ]}
          onValueChange={setStatus}
          className="w-48"
        />
        <SelectField
          id="energy-vehicle-filter"
          size="sm"
          label={t("table.vehicle")}
          value={vehicleId}
          options={[
            { value: ALL, label: t("filters.allVehicles") },
            ...[...vehicleNames].map(([value, label]) => ({ value, label })),
          ]}
          onValueChange={setVehicleId}
          className="w-56"
        />
      </div>
      <div className="rounded-2xl bg-white shadow-xs">
        {found.length === 0 ? (
          <EmptyState
            icon={Fuel}
            title={t(reports.length === 0 ? "table.empty" : "table.nothingFound")}
            description={t(reports.length === 0 ? "table.emptyHint" : "table.nothingFoundHint")}
          />
        ) : (
          <Table aria-label={t("table.title")} className="text-sm [&_:is(td,th)]:px-3">
            <TableHeader>
              <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
                <TableHead size="compact">{t("table.occurredAt")}</TableHead>
                <TableHead size="compact">{t("table.vehicle")}</TableHead>
                <TableHead size="compact">{t("table.driver")}</TableHead>
                <TableHead size="compact">{t("table.energy")}</TableHead>
                <TableHead size="compact" className="text-end">
                  {t("table.odometer")}
                </TableHead>
                <TableHead size="compact">{t("table.vendor")}</TableHead>
                <TableHead size="compact" className="text-end">
                  {t("table.amount")}
                </TableHead>
                <TableHead size="compact">{t("table.status")}</TableHead>
                <TableHead size="compact" />
              </TableRow>
            </TableHeader>
            <TableBody>
              {found.slice(0, shownCount).map((report) => {
                const vehicle = vehicleNames.get(report.fleetVehicleId);
                const driver = drivers.find(({ userId }) => userId === report.driverId)?.name;
                const { key, variant } = energyStatusLook(report.status);
                return (
                  <TableRow key={report.id} tone="brand">
                    <TableCell size="compact" className="whitespace-nowrap">
                      {moment(report.occurredAt)}
                    </TableCell>
                    <TableCell size="compact">
                      <TwoLines first={vehicle} second={report.fleetVehicleId} isId />
                    </TableCell>
                    <TableCell size="compact">
                      {report.driverId ? <TwoLines first={driver} second={report.driverId} isId /> : "—"}
                    </TableCell>
                    <TableCell size="compact">
                      <TwoLines
                        first={t(`energyTypes.${energyTypeKey(report.energyType)}`)}
                        second={`${number(report.quantity, 2)} ${t(`units.${energyUnitKey(report.quantityUnit)}`)}`}
                      />
                    </TableCell>
                    <TableCell size="compact" className="whitespace-nowrap text-end tabular-nums">
                      {report.odometerValue === null ? "—" : `${number(report.odometerValue)} km`}
                    </TableCell>
                    <TableCell size="compact">
                      <TwoLines first={report.vendorName ?? "—"} second={report.vendorCountry ?? ""} />
                    </TableCell>
                    <TableCell size="compact" className="text-end tabular-nums">
                      {money(report.grossAmountCents, report.currency)}
                    </TableCell>
                    <TableCell size="compact">
                      <Badge variant={variant}>{t(`status.${key}`)}</Badge>
                      {report.anomalyCount > 0 && (
                        <p className="mt-1 text-amber-text text-xs">
                          {t("overview.anomalies", { count: report.anomalyCount })}
                        </p>
                      )}
                    </TableCell>
                    <TableCell size="compact">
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
                    </TableCell>
                  </TableRow>
                );
              })}
            </TableBody>
          </Table>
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

function ReviewButton({ icon: Icon, label, ...button }: ReviewButtonProps) {
  return (
    <Button variant="ghost" size="icon" aria-label={label} title={label} className="size-8" {...button}>
      <Icon aria-hidden="true" />
    </Button>
  );
}

/** What people call something, and below it what tells it apart. */
function TwoLines({ first, second, isId = false }: { first: string | undefined; second: string; isId?: boolean }) {
  return (
    <>
      {first && <span className="block max-w-36 truncate font-medium">{first}</span>}
      <span title={second} className={`block max-w-36 truncate text-trovela-grey text-xs ${isId ? "font-mono" : ""}`}>
        {second}
      </span>
    </>
  );
}
