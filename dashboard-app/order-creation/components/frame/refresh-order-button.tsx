/*
 * Draws a button that hands its click to the caller and, while refreshing, is disabled and turns
 * its icon.
 */
import { RefreshCw } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";

type RefreshOrderButtonProps = { onRefresh: () => void; isRefreshing: boolean };

/** Asks the platform again for what the form offers. */
export function RefreshOrderButton({ onRefresh, isRefreshing }: RefreshOrderButtonProps) {
  const t = useTranslations("dashboardPlaceOrder");
  // It is also the accessible name, so phones, which show only the short text, still tell
  // assistive technology whether a refresh is running.
  const label = t(isRefreshing ? "refreshingOrder" : "refreshOrder");
  return (
    <Button
      variant="ghost"
      aria-label={label}
      disabled={isRefreshing}
      onClick={onRefresh}
      className="h-8 gap-1.5 px-2 text-sm text-trovela-grey"
    >
      <RefreshCw aria-hidden="true" className={cn("size-4", isRefreshing && "animate-spin")} />
      <span className="max-sm:hidden">{label}</span>
      <span className="sm:hidden">{t("refreshOrderShort")}</span>
    </Button>
  );
}
