/*
 * Lays out a punctuality list for any row type that has an order id: filter chip, outcome choice,
 * export button, table and page buttons. The caller owns the query, the pager and the filters and
 * passes them in; this component reports choices back through callbacks and keeps just the export
 * state. A second hook formats timestamps in a given zone, for use in the caller's columns.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import type { UseQueryResult } from "@tanstack/react-query";
import { useEffect, useMemo, useRef } from "react";
import { dateFormats } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useLocale, useTranslations } from "#ui/environment";
import { LoadFailure, RecordTable, type RecordTableColumn } from "#ui/tables";
import { PageTokenPagination } from "../components/page-token-pagination";
import { ReportPanel } from "../components/report-panel";
import type { usePageTokenPagination } from "../data/use-page-token-pagination";
import type { AnalyticsRange } from "../rules/analytics-range";
import { Choice, ExportButton, FilterChip } from "./report-parts";
import { useCsvExport } from "./use-csv-export";

type PunctualityListProps<Row, Outcome extends string> = {
  /**
   * Both sets of texts must hold the keys used below, such as `error`, `export` and
   * `columns.open`.
   */
  namespace: "fleetPunctuality" | "facilityPunctuality";
  title: string;
  emptyText: string;
  range: Pick<AnalyticsRange, "fromDate" | "toDate">;
  /** Whose rows are shown; null for everybody's. */
  group: { name: string } | null;
  onClearGroup: () => void;
  outcome: Outcome;
  outcomes: readonly { value: Outcome; label: string }[];
  onOutcomeChange: (outcome: Outcome) => void;
  page: UseQueryResult<{ nextPageToken: string }>;
  pager: ReturnType<typeof usePageTokenPagination>;
  /**
   * Undefined until a page has loaded, which is different from an empty page.
   */
  rows: Row[] | undefined;
  columns: RecordTableColumn<Row>[];
  getId: (row: Row) => string;
  onOpenOrder: ((orderId: string) => void) | undefined;
  buildCsv: () => Promise<string>;
};

/** What is behind a report's numbers, page by page and as a file. */
export function PunctualityList<Row extends { orderId: string }, Outcome extends string>({
  namespace,
  title,
  emptyText,
  range,
  group,
  page,
  pager,
  rows,
  onOpenOrder,
  ...props
}: PunctualityListProps<Row, Outcome>) {
  const t = useTranslations(namespace);
  const { state, exportCsv } = useCsvExport();
  const heading = useRef<HTMLDivElement>(null);
  // Brings the list into view when a row elsewhere selects a group; "nearest" does not scroll if
  // it is already visible. The effect compares object identity, so `group` must come from state:
  // an object built on each render would scroll each time.
  useEffect(() => {
    if (group) heading.current?.scrollIntoView({ block: "nearest" });
  }, [group]);

  // A plain function and not a component, so the table is not remounted on each render.
  function list() {
    if (hasFailedToLoad(page)) return <LoadFailure inline message={t("error")} onRetry={page.refetch} />;
    // Undefined rows fail this test and go on to the table, so the empty text is not shown before
    // a page has arrived.
    if (rows?.length === 0) return <p className="py-6 text-sm text-trovela-grey">{emptyText}</p>;
    // Without `onOpenOrder` the spread adds nothing, and rows get neither the hint nor the action.
    return (
      <RecordTable
        ariaLabel={title}
        columns={props.columns}
        records={rows}
        getId={props.getId}
        {...(onOpenOrder && {
          getRowProps: () => ({ title: t("columns.open") }),
          onActivate: ({ orderId }: Row) => onOpenOrder(orderId),
        })}
        size="compact"
        tone="brand"
      />
    );
  }

  // The page buttons sit outside `list`, so a reader can still go back from a page that failed or
  // came back empty. `buildCsv` is handed over uncalled and runs as part of an export.
  return (
    <div ref={heading}>
      <ReportPanel
        title={title}
        actions={
          <div className="flex flex-wrap items-center gap-2">
            {group && (
              <FilterChip
                name={group.name}
                removeLabel={t("clearFilter", { name: group.name })}
                onRemove={props.onClearGroup}
              />
            )}
            <Choice
              label={t("columns.result")}
              value={props.outcome}
              onChange={props.onOutcomeChange}
              options={props.outcomes}
            />
            <ExportButton
              state={state}
              label={t("export")}
              busyLabel={t("exporting")}
              failureText={t("exportFailed")}
              onExport={() => exportCsv(props.buildCsv, `termintreue-${range.fromDate}-${range.toDate}.csv`)}
            />
          </div>
        }
      >
        {list()}
        <PageTokenPagination
          previousLabel={t("previous")}
          nextLabel={t("next")}
          canGoBack={pager.canGoBack}
          nextPageToken={page.data?.nextPageToken}
          busy={page.isFetching}
          onBack={pager.goBack}
          onForward={pager.goForward}
        />
      </ReportPanel>
    </div>
  );
}

/** Writes days and times as they are where the trucks arrive. */
export function useArrivalFormats(timeZone: string) {
  const locale = useLocale();
  // Keeps both functions the same between renders until the locale or the zone changes.
  return useMemo(() => {
    const { date, time } = dateFormats(locale, timeZone);
    // Wraps a date format so that it takes a protobuf timestamp and gives an empty text when there
    // is none.
    const write = (format: (instant: Date) => string) => (at: Timestamp | undefined) =>
      at ? format(timestampDate(at)) : "";
    return { day: write(date), time: write(time) };
  }, [locale, timeZone]);
}
