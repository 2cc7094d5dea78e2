import { TriangleAlert } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

/** Without the tours nobody can see who is free. */
export function TourDataErrorPanel({ onRetry }: { onRetry: () => void }) {
  const t = useTranslations("fleetScheduler.tourData");
  return (
    <SchedulerNotice title={t("errorTitle")} text={t("errorDescription")} action={t("retry")} onAction={onRetry} />
  );
}

export function OrderDataErrorPanel({ onRetry }: { onRetry: () => void }) {
  const t = useTranslations("fleetScheduler");
  return (
    <SchedulerNotice
      title={t("orderData.errorTitle")}
      text={t("orderData.errorDescription")}
      action={t("tourData.retry")}
      onAction={onRetry}
    />
  );
}

type SchedulerNoticeProps = { title: string; text: string; action: string; onAction: () => void };

function SchedulerNotice({ title, text, action, onAction }: SchedulerNoticeProps) {
  return (
    <div role="alert" className="m-4 flex max-w-xl items-start gap-3 rounded-xl bg-white p-6 text-sm">
      <TriangleAlert aria-hidden="true" className="mt-0.5 size-5 shrink-0 text-amber-text" />
      <div className="flex flex-col items-start gap-2">
        <h2 className="font-semibold text-base">{title}</h2>
        <p className="text-trovela-grey">{text}</p>
        <Button variant="outline" size="chat" onClick={onAction}>
          {action}
        </Button>
      </div>
    </div>
  );
}
