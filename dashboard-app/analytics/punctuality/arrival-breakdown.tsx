/*
 * Breaks a punctuality summary down by executor or by customer in one table. Both kinds of entry
 * are mapped to a common row shape, so the columns don't need to know which grouping is shown.
 * Each row carries the filter that selects its own arrivals, and activating it hands that filter
 * to the parent, which narrows the arrival list.
 */
import { useState } from "react";
import { formatLatenessDuration } from "#app/orders";
import { type ArrivalCounts, ArrivalExecutorKind, type WaypointPunctualitySummary } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import { NUMERIC_COLUMN } from "../components/numeric-column";
import { ReportPanel } from "../components/report-panel";
import { arrivalEvaluatedTotal, arrivalOnTimeRate, formatRate } from "../rules/punctuality-rates";
import type { ArrivalFilter } from "./arrivals-query";
import { Choice } from "./report-parts";

/** Whose arrivals the list shows. */
export type ArrivalGroup = {
  /**
   * Used for display; the filter alone decides which arrivals are fetched.
   */
  name: string;
  filter: Pick<ArrivalFilter, "executorKind" | "executorId" | "crmAccountId">;
};

/**
 * The counts may be unset in the response, so every cell has to cope with undefined. The kind is
 * filled for executors only.
 */
type Row = ArrivalGroup & { id: string; kind?: string | undefined; counts: ArrivalCounts | undefined; delay: number };

/**
 * Maps each kind to the last part of its translation key. UNSPECIFIED is absent, so it has to be
 * ruled out before the lookup.
 */
const KINDS = {
  [ArrivalExecutorKind.DRIVER]: "driver",
  [ArrivalExecutorKind.SUBCONTRACTOR]: "subcontractor",
  [ArrivalExecutorKind.PARTNER_FLEET]: "partnerFleet",
  [ArrivalExecutorKind.MARKETPLACE_DRIVER]: "marketplace",
} as const;

type ArrivalBreakdownProps = { summary: WaypointPunctualitySummary; onSelect: (group: ArrivalGroup) => void };

/** Who was punctual, and for whom. A row narrows the list below to its own arrivals. */
export function ArrivalBreakdown({ summary, onSelect }: ArrivalBreakdownProps) {
  const t = useTranslations("fleetPunctuality");
  const locale = useLocale();
  const [by, setBy] = useState<"executors" | "customers">("executors");

  // Functions rather than ready arrays, so only the grouping on display is mapped. Adding a
  // grouping means extending the state's type, this record and the options of the switch.
  const rows: Record<typeof by, () => Row[]> = {
    // The row id joins kind and executor id, which keeps rows apart when two kinds share the same
    // id. The filter sends both parts for the same reason.
    executors: () =>
      summary.executors.map(({ executorKind, executorId, name, counts, typicalDelayMinutes }) => ({
        id: `${executorKind}/${executorId}`,
        name: name || t("unknownExecutor"),
        kind: executorKind === ArrivalExecutorKind.UNSPECIFIED ? undefined : t(`kinds.${KINDS[executorKind]}`),
        filter: { executorKind, executorId },
        counts,
        delay: typicalDelayMinutes,
      })),
    // Arrivals without a customer account form a row of their own, with a translated name in place
    // of the one sent. The filter still passes the account id on unchanged, so this row can be
    // activated like the others.
    customers: () =>
      summary.customers.map(({ crmAccountId, name, counts, typicalDelayMinutes }) => ({
        id: crmAccountId,
        name: crmAccountId ? name : t("noCustomer"),
        filter: { crmAccountId },
        counts,
        delay: typicalDelayMinutes,
      })),
  };

  // The shared numeric settings are spread first, so that id, header and cell take precedence over
  // them.
  const numeric = (id: string, header: string, cell: (row: Row) => string): RecordTableColumn<Row> => ({
    ...NUMERIC_COLUMN,
    id,
    header,
    cell,
  });
  // The default covers unset counts, which then read as 0. The values are bigint and are formatted
  // directly, without a detour through number.
  const count = (value = 0n) => value.toLocaleString(locale);
  // The typical delay is shown only where something was late: a late count of 0n is falsy, so the
  // cell gets a dash rather than a duration of zero that would look like a measurement.
  const columns: RecordTableColumn<Row>[] = [
    {
      id: "name",
      header: t(by === "executors" ? "columns.executor" : "columns.customer"),
      cell: ({ name, kind }) => (
        <>
          <span className="font-medium">{name}</span>
          {kind && <span className="block text-trovela-grey text-xs">{kind}</span>}
        </>
      ),
    },
    numeric("arrivals", t("columns.arrivals"), ({ counts }) => count(arrivalEvaluatedTotal(counts ?? {}))),
    numeric("onTimeRate", t("columns.onTimeRate"), ({ counts }) => formatRate(arrivalOnTimeRate(counts ?? {}), locale)),
    numeric("late", t("columns.late"), ({ counts }) => count(counts?.late)),
    numeric("early", t("columns.early"), ({ counts }) => count(counts?.early)),
    numeric("typicalDelay", t("columns.typicalDelay"), ({ counts, delay }) =>
      counts?.late ? formatLatenessDuration(delay, locale) : "—",
    ),
  ];

  return (
    <ReportPanel
      title={t("breakdown")}
      actions={
        <Choice
          label={t("breakdown")}
          value={by}
          onChange={setBy}
          options={[
            { value: "executors", label: t("breakdownExecutors") },
            { value: "customers", label: t("breakdownCustomers") },
          ]}
        />
      }
    >
      <RecordTable
        ariaLabel={t("breakdown")}
        columns={columns}
        records={rows[by]()}
        getId={({ id }) => id}
        getRowProps={({ name }) => ({ title: t("showArrivals", { name }) })}
        onActivate={({ name, filter }) => onSelect({ name, filter })}
        size="compact"
        tone="brand"
      />
    </ReportPanel>
  );
}
