import { formatOrderReference } from "#app/orders";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import {
  LoadFailure,
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from "#ui/tables";
import { useStatementFormats } from "../data/use-statement-formats";
import type { useStatementLines } from "../data/use-statements";
import type { BillingStatementLine } from "../rules/billing-statement";

type StatementLinesProps = { query: ReturnType<typeof useStatementLines>; lines: readonly BillingStatementLine[] };

/** The orders that a statement is made of. */
export function StatementLines({ query, lines }: StatementLinesProps) {
  const t = useTranslations("businessBilling.statements");
  const { day, money } = useStatementFormats();
  if (query.isPending) {
    return (
      <p role="status" className="text-sm text-trovela-grey">
        {t("loadingLines")}
      </p>
    );
  }
  const retry = query.isFetchNextPageError ? query.fetchNextPage : query.refetch;
  const failure = query.isError && <LoadFailure inline message={t("errors.lines")} onRetry={retry} />;
  if (failure && lines.length === 0) return failure;
  if (lines.length === 0) return <p className="text-sm text-trovela-grey">{t("empty.lines")}</p>;
  return (
    <div className="flex flex-col items-start gap-4">
      <Table className="text-sm">
        <TableHeader>
          <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
            <TableHead>{t("fields.date")}</TableHead>
            <TableHead>{t("fields.order")}</TableHead>
            <TableHead>{t("fields.expenseCode")}</TableHead>
            <TableHead>{t("fields.projectCode")}</TableHead>
            <TableHead className="text-end">{t("fields.amount")}</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {lines.map((line) => (
            <TableRow key={line.id}>
              <TableCell>{day(line.completedAt)}</TableCell>
              <TableCell>
                {formatOrderReference(line.orderId)}
                {line.expenseMemo && <span className="block text-trovela-grey text-xs">{line.expenseMemo}</span>}
              </TableCell>
              <TableCell>{line.expenseCode ?? "—"}</TableCell>
              <TableCell>{line.projectCode ?? "—"}</TableCell>
              <TableCell className="text-end tabular-nums">
                {money(line.totalAmountCents, line.currency)}
                {line.discountTotalCents > 0 && (
                  <span className="block text-green-text text-xs">
                    −{money(line.discountTotalCents, line.currency)} {t("fields.discount")}
                  </span>
                )}
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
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
