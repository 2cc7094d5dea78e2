/*
 * Shows one punctuality summary as a table grouped by carrier, resource or direction, with the
 * grouping held in local state. That choice picks the rows, the heading of the first column and
 * the `groupOf` function that turns a row into a name and a filter. Activating a row hands this
 * pair to `onSelect`. Nothing is fetched here, and changing the grouping leaves an earlier
 * selection with the parent as it was.
 */
import { useState } from "react";
import { formatLatenessDuration } from "#app/orders";
import {
  FacilityFlowDirection,
  type FacilityPunctualityBreakdown,
  type FacilityPunctualitySummary,
  FacilityVisitorType,
} from "#sdk/gen/facilities/v1/facilities_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import { NUMERIC_COLUMN } from "../components/numeric-column";
import { ReportPanel } from "../components/report-panel";
import { facilityEvaluatedTotal, facilityOnTimeRate, formatRate } from "../rules/punctuality-rates";
import { Choice } from "./report-parts";

/** Whose visits the list shows. */
export type VisitGroup = {
  /**
   * Display text, translated where the row has no name of its own; matching is left to `filter`.
   */
  name: string;
  filter: { carrierName?: string; resourceId?: string; direction?: FacilityFlowDirection };
};

/**
 * These values are also field names of the summary and parts of translation keys, so a new one
 * needs a list in the summary, a `groupOf` entry and its texts.
 */
const BREAKDOWNS = ["carriers", "resources", "directions"] as const;
type Breakdown = (typeof BREAKDOWNS)[number];

/**
 * Types without an entry give undefined, and their rows get no second line.
 */
const CARRIER_TYPES = new Map<FacilityVisitorType, "company" | "driver">([
  [FacilityVisitorType.COMPANY, "company"],
  [FacilityVisitorType.DRIVER, "driver"],
]);

type FacilityBreakdownProps = { summary: FacilityPunctualitySummary; onSelect: (group: VisitGroup) => void };

/** Which carriers, docks and directions are punctual. A row narrows the list below to its own visits. */
export function FacilityBreakdown({ summary, onSelect }: FacilityBreakdownProps) {
  const t = useTranslations("facilityPunctuality");
  const locale = useLocale();
  const [by, setBy] = useState<Breakdown>("carriers");

  // The filter keeps the row's raw value even where the name is replaced, so a translated label
  // for an unknown carrier never ends up in a query.
  const groupOf: Record<Breakdown, (row: FacilityPunctualityBreakdown) => VisitGroup> = {
    carriers: ({ name }) => ({ name: name || t("unknownCarrier"), filter: { carrierName: name } }),
    resources: ({ id, name }) => ({ name: id ? name : t("noResource"), filter: { resourceId: id } }),
    directions: ({ direction }) => ({
      name: t(direction === FacilityFlowDirection.INBOUND ? "directions.inbound" : "directions.outbound"),
      filter: { direction },
    }),
  };

  type Row = FacilityPunctualityBreakdown;
  const numeric = (id: string, header: string, cell: (row: Row) => string): RecordTableColumn<Row> => ({
    ...NUMERIC_COLUMN,
    id,
    header,
    cell,
  });
  // Counts are bigint, hence `0n`; a row without counts arrives as undefined and is written as
  // zero.
  const count = (value = 0n) => value.toLocaleString(locale);
  // Typical delay needs a late visit, and typical wait a check-in, late or on time. Since `0n` is
  // falsy, a row of nothing but no-shows gets a dash in both columns.
  const columns: RecordTableColumn<Row>[] = [
    {
      id: "name",
      header: t(`columns.${by}`),
      cell: (row) => {
        const type = by === "carriers" && CARRIER_TYPES.get(row.carrierType);
        return (
          <>
            <span className="font-medium">{groupOf[by](row).name}</span>
            {type && <span className="block text-trovela-grey text-xs">{t(`carrierTypes.${type}`)}</span>}
          </>
        );
      },
    },
    numeric("visits", t("columns.visits"), ({ counts }) => count(facilityEvaluatedTotal(counts ?? {}))),
    numeric("onTimeRate", t("columns.onTimeRate"), ({ counts }) =>
      formatRate(facilityOnTimeRate(counts ?? {}), locale),
    ),
    numeric("late", t("columns.late"), ({ counts }) => count(counts?.late)),
    numeric("noShow", t("columns.noShow"), ({ counts }) => count(counts?.noShow)),
    numeric("typicalDelay", t("columns.typicalDelay"), ({ counts, typicalDelayMinutes }) =>
      counts?.late ? formatLatenessDuration(typicalDelayMinutes, locale) : "—",
    ),
    numeric("typicalWait", t("columns.typicalWait"), ({ counts, typicalWaitMinutes }) =>
      counts?.late || counts?.onTime ? formatLatenessDuration(typicalWaitMinutes, locale) : "—",
    ),
  ];

  // The grouping is part of each record id, so rows of two groupings that share an id and a name
  // still count as different records.
  return (
    <ReportPanel
      title={t("breakdown")}
      actions={
        <Choice
          label={t("breakdown")}
          value={by}
          onChange={setBy}
          options={BREAKDOWNS.map((value) => ({ value, label: t(`breakdowns.${value}`) }))}
        />
      }
    >
      <RecordTable
        ariaLabel={t("breakdown")}
        columns={columns}
        records={summary[by]}
        getId={({ id, name, direction }) => [by, id, name, direction].join("/")}
        getRowProps={(row) => ({ title: t("showVisits", { name: groupOf[by](row).name }) })}
        onActivate={(row) => onSelect(groupOf[by](row))}
        size="compact"
        tone="brand"
      />
    </ReportPanel>
  );
}
