import { RotateCw } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type LoadFailureProps = { message: string; onRetry: () => unknown };

/** Stands where something could not be loaded; the rest of the page goes on. */
export function LoadFailure({ message, onRetry }: LoadFailureProps) {
  const t = useTranslations("fleetManagement.services");
  return (
    <div role="alert" className="flex flex-wrap items-center gap-4 rounded-xl bg-white px-6 py-4 text-sm">
      <p className="min-w-0 flex-1">{message}</p>
      <Button variant="outline" size="chat" onClick={() => onRetry()}>
        <RotateCw aria-hidden="true" />
        {t("retry")}
      </Button>
    </div>
  );
}
