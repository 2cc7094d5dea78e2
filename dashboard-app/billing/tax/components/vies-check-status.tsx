/*
 * Shows the result of a VAT ID check as one line of text, coloured and marked up by its outcome.
 * An unusable answer or a missing one gets a button that calls `onRetry`, which is disabled while
 * `retrying` is true.
 */
import { CircleCheck } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/**
 * The known results; each is also a translation key, as is `unchecked`.
 */
const STATUSES = ["valid", "invalid", "pending", "unavailable"] as const;

type ViesCheckStatusProps = { status: string | undefined; retrying: boolean; onRetry: () => void };

/** What the European register says about a VAT ID. */
export function ViesCheckStatus({ status: given, retrying, onRetry }: ViesCheckStatusProps) {
  const t = useTranslations("fleetMarketplaceReadiness.taxProfile.vies");
  // Undefined and any unknown text become `unchecked`, so a new status from outside shows a retry
  // button instead of a missing translation.
  const status = STATUSES.find((known) => known === given) ?? "unchecked";
  return (
    <p
      role={status === "invalid" ? "alert" : "status"}
      className={cn(
        "flex flex-wrap items-center gap-2 text-sm text-trovela-grey",
        status === "valid" && "text-green-text",
        status === "invalid" && "text-destructive",
      )}
    >
      {status === "valid" && <CircleCheck aria-hidden="true" className="size-4" />}
      {t(status)}
      {(status === "unavailable" || status === "unchecked") && (
        <button
          type="button"
          className="font-medium text-trovela-blue underline disabled:opacity-50"
          disabled={retrying}
          onClick={onRetry}
        >
          {t("retry")}
        </button>
      )}
    </p>
  );
}
