import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";

/** The order is being sent, or its page is about to open. */
export function OrderUnderWay({ className }: { className?: string }) {
  const t = useTranslations("dashboardOrderConfirm");
  return (
    <div role="status" className={cn("flex flex-col items-center justify-center gap-3", className)}>
      <Spinner className="size-8" />
      {t("processing")}
    </div>
  );
}
