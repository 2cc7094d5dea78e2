/*
 * Shows the two buttons that lead through a list whose pages are named by tokens. It keeps no
 * state: the caller remembers the way back and passes in the token of the next page.
 */
import { Button } from "#ui/foundation";

type PageTokenPaginationProps = {
  previousLabel: string;
  nextLabel: string;
  canGoBack: boolean;
  /** Empty on the last page. */
  nextPageToken: string | undefined;
  busy: boolean;
  onBack: () => void;
  onForward: (token: string) => void;
};

export function PageTokenPagination({
  previousLabel,
  nextLabel,
  canGoBack,
  nextPageToken,
  busy,
  onBack,
  onForward,
}: PageTokenPaginationProps) {
  // An empty token and a missing one both count as the end. The click handler checks once more,
  // which also narrows the type to the string that `onForward` takes.
  return (
    <div className="flex justify-end gap-2">
      <Button variant="outline" size="chat" disabled={!canGoBack || busy} onClick={onBack}>
        {previousLabel}
      </Button>
      <Button
        variant="outline"
        size="chat"
        disabled={!nextPageToken || busy}
        onClick={() => nextPageToken && onForward(nextPageToken)}
      >
        {nextLabel}
      </Button>
    </div>
  );
}
