import type { InfiniteData, UseInfiniteQueryResult } from "@tanstack/react-query";
import { ReceiptText } from "lucide-react";
import type { ReactNode } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { Button } from "#ui/foundation";
import { EmptyState, LoadFailure } from "#ui/tables";

/** So many documents are shown; who looks for older ones asks for their month. */
const RENDERED = 200;

type Texts = {
  listLabel: string;
  loading: string;
  loadingMore: string;
  loadMore: string;
  loadFailed: string;
  loadMoreFailed: string;
  retry: string;
  emptyTitle: string;
  emptyBody: string;
  renderLimit: (count: number) => string;
};

type DocumentListProps<Page, Item> = {
  query: UseInfiniteQueryResult<InfiniteData<Page>>;
  items: readonly Item[];
  isWaiting?: boolean;
  texts: Texts;
  getKey: (item: Item) => string;
  renderItem: (item: Item) => ReactNode;
};

/** A list that grows by pages, with what it says while it is empty, loads or fails. */
export function DocumentList<Page, Item>({
  query,
  items,
  isWaiting = false,
  texts,
  getKey,
  renderItem,
}: DocumentListProps<Page, Item>) {
  const retry = (label: string, again: () => unknown) => <LoadFailure inline message={label} onRetry={again} />;
  if (hasFailedToLoad(query)) return retry(texts.loadFailed, query.refetch);
  if (isWaiting || query.isPending) {
    return (
      <p role="status" aria-live="polite" className="text-sm text-trovela-grey">
        {texts.loading}
      </p>
    );
  }
  if (items.length === 0) {
    return <EmptyState icon={ReceiptText} title={texts.emptyTitle} description={texts.emptyBody} />;
  }

  function more() {
    if (query.isFetchNextPageError) return retry(texts.loadMoreFailed, query.fetchNextPage);
    if (!query.hasNextPage) return null;
    if (items.length >= RENDERED) return <p className="text-sm text-trovela-grey">{texts.renderLimit(RENDERED)}</p>;
    return (
      <Button
        variant="outline"
        size="sm"
        className="w-full"
        disabled={query.isFetchingNextPage}
        onClick={() => void query.fetchNextPage()}
      >
        {query.isFetchingNextPage ? texts.loadingMore : texts.loadMore}
      </Button>
    );
  }
  return (
    <div className="@container flex flex-col gap-4">
      <ul
        aria-label={texts.listLabel}
        className="-my-4 grid @2xl:grid-cols-[minmax(0,1fr)_auto_fit-content(45%)] gap-x-6 [&>*+*]:border-trovela-creme [&>*+*]:border-t"
      >
        {items.slice(0, RENDERED).map((item) => (
          <li key={getKey(item)} className="col-span-full grid grid-cols-subgrid py-4">
            {renderItem(item)}
          </li>
        ))}
      </ul>
      {more()}
    </div>
  );
}

type DocumentRowProps = {
  amount: ReactNode;
  files: ReactNode;
  /** What stands below, as wide as the list. */
  further?: ReactNode;
  children: ReactNode;
};

/** One document. Amounts and files stand in columns that the whole list shares, so that amounts can be compared. */
export const DocumentRow = ({ amount, files, further, children }: DocumentRowProps) => (
  <article className="col-span-full grid grid-cols-subgrid items-start gap-y-3 text-sm text-trovela-grey">
    <div className="min-w-0">{children}</div>
    <p className="@2xl:text-end font-semibold text-base text-trovela-navy tabular-nums">{amount}</p>
    <div className="flex flex-wrap gap-2">{files}</div>
    {further && <div className="col-span-full flex flex-wrap gap-x-6 gap-y-2">{further}</div>}
  </article>
);

/** Says that a file could not be opened, wherever in the list it stands. */
export const OpeningFailure = ({ text }: { text: string }) => (
  <p role="alert" className="sticky top-0 z-1 rounded-lg bg-red-bg px-3 py-2 text-red-text text-sm">
    {text}
  </p>
);
