/*
 * Draws the notice that replaces a note when a link fails, and picks its texts and retry button
 * for the inspection and verification pages. FailureNotice knows nothing of kinds of failure, so
 * the page for signing uses it too with texts of its own.
 */
import { CircleX } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { type LinkPageFailure, linkPageFailureKey } from "../rules/failures";

type FailureNoticeProps = {
  title: string;
  body: string;
  retryLabel?: string | undefined;
  /**
   * Decides whether there is a button at all: without it retryLabel is not shown.
   */
  onRetry?: (() => void) | undefined;
};

/** Stands in place of what a link should have shown. */
export const FailureNotice = ({ title, body, retryLabel, onRetry }: FailureNoticeProps) => (
  <div role="alert" className="flex flex-col items-center gap-3 py-12 text-center">
    <CircleX aria-hidden="true" className="size-14 text-destructive" strokeWidth={1.5} />
    <h1 className="font-semibold text-xl">{title}</h1>
    <p className="max-w-sm text-trovela-grey">{body}</p>
    {onRetry && (
      <Button variant="outline" size="sm" className="mt-2 px-6" onClick={onRetry}>
        {retryLabel}
      </Button>
    )}
  </div>
);

type LinkFailureViewProps = { page: "inspect" | "verify"; failure: LinkPageFailure; onRetry: () => void };

/** Why a note can't be inspected or verified. Only what may pass by itself can be tried again. */
export function LinkFailureView({ page, failure, onRetry }: LinkFailureViewProps) {
  const t = useTranslations("consignments");
  const key = linkPageFailureKey(page, failure);
  // The label is handed over in any case, and leaving out onRetry is what removes the button.
  // "unknown", for example, gets a title and a body but no way to try again.
  const mayRetry = failure === "unavailable" || failure === "rateLimited";
  return (
    <FailureNotice
      title={t(`${key}.title`)}
      body={t(`${key}.body`)}
      retryLabel={t("inspect.retry")}
      onRetry={mayRetry ? onRetry : undefined}
    />
  );
}
