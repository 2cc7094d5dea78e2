import type { InfiniteData, UseInfiniteQueryResult } from "@tanstack/react-query";
import { ReceiptText } from "lucide-react";
import type { ReactNode } from "react";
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
  if (query.isError && items.length === 0) return retry(texts.loadFailed, query.refetch);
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
    <div className="flex flex-col gap-4">
      <ul aria-label={texts.listLabel} className="-my-4 flex flex-col [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {items.slice(0, RENDERED).map((item) => (
          <li key={getKey(item)} className="py-4">
            {renderItem(item)}
          </li>
        ))}
      </ul>
      {more()}
    </div>
  );
}

/** Says that a file could not be opened, wherever in the list it stands. */
export const OpeningFailure = ({ text }: { text: string }) => (
  <p role="alert" className="sticky top-0 z-1 rounded-lg bg-red-bg px-3 py-2 text-red-text text-sm">
    {text}
  </p>
);
