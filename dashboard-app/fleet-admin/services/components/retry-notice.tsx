import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

/** Something could not be loaded, inside the panel where it would stand. */
export function RetryNotice({ message, onRetry }: { message: string; onRetry: () => unknown }) {
  const t = useTranslations("fleetManagement.services");
  return (
    <div
      role="alert"
      className="flex flex-wrap items-center gap-3 rounded-lg bg-amber-surface px-4 py-3 text-amber-strong text-sm"
    >
      <p className="min-w-0 flex-1">{message}</p>
      <Button variant="outline" size="chat" onClick={() => onRetry()}>
        {t("retry")}
      </Button>
    </div>
  );
}
