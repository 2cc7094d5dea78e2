/*
 * Draws the orders of a statement as a table and lets the reader load more of them. The query
 * belongs to StatementDetail and supplies status and paging here, while the rows arrive already
 * flattened. Failure, loading and emptiness are tested before the table is built, and a failure
 * with rows at hand is shown beneath them and not in their place.
 */
import { formatOrderReference } from "#app/orders";
import { hasFailedToLoad } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { LoadFailure, RecordTable, type RecordTableColumn } from "#ui/tables";
import { useStatementFormats } from "../data/use-statement-formats";
import type { useStatementLines } from "../data/use-statements";
import type { BillingStatementLine } from "../rules/billing-statement";

type StatementLinesProps = { query: ReturnType<typeof useStatementLines>; lines: readonly BillingStatementLine[] };

/** The orders that a statement is made of. */
export function StatementLines({ query, lines }: StatementLinesProps) {
  const t = useTranslations("businessBilling.statements");
  const { day, money } = useStatementFormats();
  // A failed further page is asked for again on its own; any other failure repeats the query
  // itself.
  const retry = query.isFetchNextPageError ? query.fetchNextPage : query.refetch;
  const hasFailed = query.isFetchNextPageError || hasFailedToLoad(query);
  const failure = hasFailed && <LoadFailure inline message={t("errors.lines")} onRetry={retry} />;
  // Has to come before the test for emptiness, or a failed first load would look like a statement
  // without orders.
  if (failure && lines.length === 0) return failure;
  if (query.isPending) {
    return (
      <p role="status" className="text-sm text-trovela-grey">
        {t("loadingLines")}
      </p>
    );
  }
  if (lines.length === 0) return <p className="text-sm text-trovela-grey">{t("empty.lines")}</p>;
  const columns: RecordTableColumn<BillingStatementLine>[] = [
    { id: "date", header: t("fields.date"), cell: ({ completedAt }) => day(completedAt) },
    {
      id: "order",
      header: t("fields.order"),
      cell: ({ orderId, expenseMemo }) => (
        <>
          {formatOrderReference(orderId)}
          {expenseMemo && <span className="block text-trovela-grey text-xs">{expenseMemo}</span>}
        </>
      ),
    },
    { id: "expenseCode", header: t("fields.expenseCode"), cell: ({ expenseCode }) => expenseCode ?? "—" },
    { id: "projectCode", header: t("fields.projectCode"), cell: ({ projectCode }) => projectCode ?? "—" },
    {
      id: "amount",
      header: t("fields.amount"),
      headerClassName: "text-end",
      className: "text-end tabular-nums",
      // The discount is a positive number of cents and is negated for display, so 500 goes to
      // money as -500. It is information only: nothing is taken off the total here.
      cell: ({ totalAmountCents, currency, discountTotalCents }) => (
        <>
          {money(totalAmountCents, currency)}
          {discountTotalCents > 0 && (
            <span className="block text-green-text text-xs">
              {money(-discountTotalCents, currency)} {t("fields.discount")}
            </span>
          )}
        </>
      ),
    },
  ];
  // The button for more rows gives way to a failure, whose retry asks for the same page, so the
  // two are never offered together. The table's label counts the loaded rows, not all orders of
  // the statement.
  return (
    <div className="flex flex-col items-start gap-4">
      <RecordTable
        ariaLabel={t("orders", { count: lines.length })}
        columns={columns}
        records={lines}
        getId={({ id }) => id}
        rowClassName="text-sm"
      />
      {failure}
      {!failure && query.hasNextPage && (
        <Button
          variant="outline"
          size="chat"
          disabled={query.isFetchingNextPage}
          onClick={() => void query.fetchNextPage()}
        >
          {query.isFetchingNextPage ? t("loadingMoreLines") : t("loadMoreLines")}
        </Button>
      )}
    </div>
  );
}
