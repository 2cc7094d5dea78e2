/*
 * Shows the statements of the active organization as a list beside the chosen one. Loaded pages
 * are flattened into one list, the choice is kept as an id and looked up there on each render, and
 * StatementDetail draws the result. A failed load, a running load and an empty list each take the
 * place of both columns, while a failed further page has its own message within the list.
 */
import { ReceiptText } from "lucide-react";
import { useState } from "react";
import {
  DISPLAY_TIME_ZONE,
  hasFailedToLoad,
  todayDateKey,
  useDashboardLocation,
  useDashboardRouter,
  useSession,
} from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, EmptyState, LoadFailure } from "#ui/tables";
import { useStatementFormats } from "../data/use-statement-formats";
import { useStatements } from "../data/use-statements";
import { type BillingStatement, statementPaymentState } from "../rules/billing-statement";
import { StatementDetail } from "./statement-detail";

const CARD = "rounded-2xl bg-white p-5";

/** What a business owes that pays once a month. */
export function BillingStatementsSection() {
  const t = useTranslations("businessBilling.statements");
  const { pathname } = useDashboardLocation();
  const router = useDashboardRouter();
  // Hooks have to run on every render, so this one is called even before the session is known,
  // then with an empty id.
  const query = useStatements(useSession().data?.session.activeOrganizationId ?? "");
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const statements = query.data?.pages.flatMap((page) => page.statements) ?? [];
  // Before anything is chosen, or when the chosen id is not among the loaded statements, the first
  // one is shown. The result is undefined only when the list is empty.
  const selected = statements.find(({ id }) => id === selectedId) ?? statements[0];

  function content() {
    // The order of these checks matters: without data the list is empty as well, so a failed or
    // running load would be taken for an organization without statements if emptiness were tested
    // first.
    if (hasFailedToLoad(query)) {
      return <LoadFailure message={t("errors.load")} onRetry={query.refetch} />;
    }
    if (query.isPending) {
      return (
        <p role="status" aria-live="polite" className={cn(CARD, "text-sm text-trovela-grey")}>
          {t("loading")}
        </p>
      );
    }
    if (!selected) {
      return (
        <div className={CARD}>
          <EmptyState icon={ReceiptText} title={t("empty.title")} description={t("empty.description")} />
        </div>
      );
    }
    // The detail is keyed by the statement's id, so another choice mounts it anew and no running
    // or failed export carries over. The list can compare by identity because the selected
    // statement comes from the same array; the first entry is therefore marked even when nobody
    // has pressed it.
    return (
      <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-6 xl:grid-cols-[320px_minmax(0,1fr)]">
        <section className={cn(CARD, "flex flex-col gap-2 px-3")}>
          <h2 className="px-2 font-semibold text-base">{t("listTitle")}</h2>
          {statements.map((statement) => (
            <StatementButton
              key={statement.id}
              statement={statement}
              isSelected={statement === selected}
              onSelect={() => setSelectedId(statement.id)}
            />
          ))}
          {query.isFetchNextPageError && (
            <p role="alert" className="px-2 text-destructive text-sm">
              {t("errors.load")}
            </p>
          )}
          {query.hasNextPage && (
            <Button
              variant="outline"
              size="chat"
              disabled={query.isFetchingNextPage}
              onClick={() => void query.fetchNextPage()}
            >
              {query.isFetchingNextPage ? t("loadingMore") : t("loadMore")}
            </Button>
          )}
        </section>
        <section className={CARD}>
          <StatementDetail key={selected.id} statement={selected} />
        </section>
      </div>
    );
  }

  // The body is called as a function and not rendered as a component: it is created anew on each
  // render, and as a component type it would lose the state of everything below it each time.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        isPage
        title={t("title")}
        description={
          <>
            {t("subtitle")}{" "}
            <button
              type="button"
              className="cursor-pointer rounded-sm text-trovela-navy underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
              onClick={() => router.replace(`${pathname}?tab=invoices`)}
            >
              {t("invoicesLink")}
            </button>
          </>
        }
      />
      {content()}
    </div>
  );
}

type StatementButtonProps = { statement: BillingStatement; isSelected: boolean; onSelect: () => void };

/**
 * The state is worked out for today's date in DISPLAY_TIME_ZONE, by the same call as in
 * StatementDetail, so the list and the badge agree. Pressing a selected entry again keeps it
 * selected.
 */
function StatementButton({ statement, isSelected, onSelect }: StatementButtonProps) {
  const t = useTranslations("businessBilling.statements");
  const { money, period } = useStatementFormats();
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onSelect}
      className={cn(
        "flex cursor-pointer items-center justify-between gap-3 rounded-lg px-2 py-2.5 text-start text-sm outline-none",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue",
        isSelected ? "bg-trovela-creme" : "hover:bg-trovela-creme/50",
      )}
    >
      <span className="min-w-0">
        <span className="block font-medium">{period(statement.billingPeriod)}</span>
        <span className="block text-trovela-grey">
          {t("orders", { count: statement.lineCount })} ·{" "}
          {t(`states.${statementPaymentState(statement, todayDateKey(DISPLAY_TIME_ZONE))}`)}
        </span>
      </span>
      <span className="font-semibold tabular-nums">{money(statement.totalAmountCents, statement.currency)}</span>
    </button>
  );
}
