/*
 * Lets a business merchant search, filter and page through the orders of their shops, and retry
 * imports that failed for good. The filters live in component state, and their debounced form is
 * part of the query key, so each change starts a list of its own. The loaded pages are merged into
 * one row list, which feeds both the table and the lookup after an unanswered retry. A successful
 * retry refetches the query, because the rows come from there and are not edited locally.
 */
import { keepPreviousData, useInfiniteQuery } from "@tanstack/react-query";
import { ShoppingBag } from "lucide-react";
import { useState } from "react";
import { findListed, hasFailedToLoad, pagesByToken, refusalText, useDebouncedValue } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { AdministrationSurface, EmptyState, FilterMenu, LoadFailure, SearchField, Toolbar } from "#ui/tables";
import { toast } from "#ui/toast";
import { fetchCommerceOperations, redriveCommerceImportActivation } from "../data/commerce-operations";
import {
  type CommerceFilters,
  type CommerceOperation,
  mergeCommerceOperations,
  OPERATION_STATES,
  SHOP_PROVIDERS,
  type ShopProvider,
} from "../rules/commerce-operations";
import { CommerceOperationsTable } from "./commerce-operations-table";
import { ShopSection } from "./shop-section";

/**
 * Serves as the starting state, as the target of the clear button and as the base of the lookup
 * after a retry. The type annotation keeps useState from narrowing the filters to these very
 * values.
 */
const NO_FILTERS: CommerceFilters = { provider: "all", state: "all", search: "" };
/**
 * Object.keys is typed as returning plain strings, hence the cast. The menu lists the providers in
 * the order of SHOP_PROVIDERS.
 */
const PROVIDERS = Object.keys(SHOP_PROVIDERS) as ShopProvider[];

/** The orders of a merchant's shops, from import to settlement. */
export function CommerceOperationsSection({ isBusinessAccount }: { isBusinessAccount: boolean }) {
  const t = useTranslations("settingsPage.commerceOperations");
  return (
    <ShopSection title={t("title")} description={t("description")}>
      {isBusinessAccount ? <Operations /> : <AdministrationSurface>{t("businessOnly")}</AdministrationSurface>}
    </ShopSection>
  );
}

/**
 * Kept apart from the section because hooks cannot be called conditionally: for an account that is
 * not a business this component is not mounted, so no orders are asked for.
 */
function Operations() {
  const t = useTranslations("settingsPage.commerceOperations");
  const [filters, setFilters] = useState(NO_FILTERS);
  // The field shows the raw text at once, while the query gets the trimmed text after the delay.
  // Trimming comes first, so a space typed at the end does not cause a new request.
  const search = useDebouncedValue(filters.search.trim());
  // A new object on each render, which does no harm: the query library compares keys by their
  // content.
  const asked = { ...filters, search };
  // Each set of filters has rows of its own: a late page of the last one finds no place.
  const operations = useInfiniteQuery({
    queryKey: ["commerce-operations", asked],
    // The first page is asked for with a null cursor, later ones with the cursor of the page
    // before. The signal lets a request be aborted once its filters are no longer wanted.
    queryFn: ({ pageParam, signal }) => fetchCommerceOperations(asked, pageParam, signal),
    initialPageParam: null as string | null,
    // A missing cursor ends the list: hasNextPage turns false and the button for more rows
    // disappears.
    getNextPageParam: ({ nextCursor }) => nextCursor,
    placeholderData: keepPreviousData,
    staleTime: 0,
    meta: { silent: true },
  });
  const pages = operations.data?.pages ?? [];
  // Folds the pages into one list from first to last, so the order of the pages decides what the
  // merge sees as earlier rows.
  const rows = pages.reduce<CommerceOperation[]>((all, { items }) => mergeCommerceOperations(all, items), []);
  const retry = useChange({
    send: async (activationId: string, attempt): Promise<unknown> =>
      redriveCommerceImportActivation(activationId, attempt),
    // Finds out whether the retry took effect by reading the order again. An order still in
    // "dead_letter" gives undefined, as does one that is not found, while any other activation
    // status returns the order as proof.
    async ifUnanswered(retried) {
      const isIt = ({ activationId }: CommerceOperation) => activationId === retried;
      // The order number narrows the lookup, and the activation id then picks the exact row, since
      // a search may match several orders.
      const search = rows.find(isIt)?.externalOrderNumber ?? "";
      // Provider and state are left open on purpose: a retry can move the order to another state,
      // and the filter chosen on screen might then hide it.
      const pages = pagesByToken((cursor) => fetchCommerceOperations({ ...NO_FILTERS, search }, cursor));
      const now = await findListed("items", pages, isIt);
      return now && now.activationStatus !== "dead_letter" ? now : undefined;
    },
    onSuccess: () => {
      toast.success(t("retried"));
      // For an infinite query this loads again each page fetched so far, so with three pages open
      // the retried row is refreshed wherever it stands.
      return operations.refetch();
    },
    onError: (error) => toast.error(refusalText(error.cause) ?? t("errors.retry")),
  });
  // Pages may come without a summary, so the latest loaded page that has one is used. If only the
  // first of three pages carries it, that one stays on screen.
  const summary = pages.findLast((page) => page.summary)?.summary;
  // Reads the debounced search, not the raw field, so the wording of an empty list changes
  // together with the query and not with each key.
  const isFiltered = filters.provider !== "all" || filters.state !== "all" || search !== "";
  // Overwrites only the filters named and carries the others over, so choosing a provider keeps
  // the state and the search text.
  const change = (changes: Partial<CommerceFilters>) => setFilters({ ...filters, ...changes });

  function content() {
    // Must be asked first: after a failed first load there are no rows either, and the later check
    // would tell the merchant that there are no orders.
    if (hasFailedToLoad(operations)) {
      return (
        <LoadFailure message={refusalText(operations.error?.cause) ?? t("errors.load")} onRetry={operations.refetch} />
      );
    }
    // True only while there is nothing to show. Rows kept from the previous filters count as data,
    // so a change of filter leaves the table up and marks it busy instead of returning to the
    // skeleton.
    if (operations.isPending) return <Skeleton className="h-80 w-full rounded-xl" />;
    if (rows.length === 0) {
      return (
        <div className="rounded-2xl bg-white">
          <EmptyState
            icon={ShoppingBag}
            title={t(isFiltered ? "noMatches" : "empty")}
            description={t(isFiltered ? "noMatchesText" : "emptyText")}
            action={
              isFiltered && (
                <Button variant="outline" size="chat" onClick={() => setFilters(NO_FILTERS)}>
                  {t("clear")}
                </Button>
              )
            }
          />
        </div>
      );
    }
    // A failure to load more is reported below the table, so the rows already loaded stay
    // readable. The id passed as retrying is the argument of the running change, and null once it
    // has ended.
    return (
      <>
        <div
          aria-busy={operations.isPlaceholderData}
          className="overflow-hidden rounded-xl border border-trovela-creme bg-white"
        >
          <CommerceOperationsTable
            operations={rows}
            retryingActivationId={retry.isPending ? retry.variables : null}
            onRetry={retry.mutate}
          />
        </div>
        {operations.isFetchNextPageError && (
          <p role="alert" className="text-destructive">
            {refusalText(operations.error.cause) ?? t("errors.loadMore")}
          </p>
        )}
        {operations.hasNextPage && (
          <Button
            variant="outline"
            size="chat"
            className="self-center"
            disabled={operations.isFetchingNextPage}
            onClick={() => operations.fetchNextPage()}
          >
            {operations.isFetchingNextPage && <Spinner className="size-4" />}
            {t(operations.isFetchingNextPage ? "loadingMore" : "loadMore")}
          </Button>
        )}
      </>
    );
  }

  return (
    <>
      <Toolbar
        first={<SearchField label={t("search")} value={filters.search} onChange={(text) => change({ search: text })} />}
        filters={
          <>
            <FilterMenu
              name={t("provider")}
              value={filters.provider}
              choices={[
                { value: "all", title: t("allProviders") },
                ...PROVIDERS.map((value) => ({ value, title: SHOP_PROVIDERS[value] })),
              ]}
              onChoose={(provider) => change({ provider })}
            />
            <FilterMenu
              name={t("table.state")}
              value={filters.state}
              choices={[
                { value: "all", title: t("allStates") },
                ...OPERATION_STATES.map((value) => ({ value, title: t(`states.${value}`) })),
              ]}
              onChoose={(state) => change({ state })}
            />
          </>
        }
      />
      {summary && (
        <p className="text-trovela-grey">{t("summary", { total: summary.total, attention: summary.attention })}</p>
      )}
      {content()}
    </>
  );
}
