import type { ComponentType } from "react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { SCHEDULER_UPSELL_HREF } from "../data/use-dispatch-view-segments";
import { useInternalOrdersAvailability } from "../data/use-internal-orders-availability";
import type { DispatchView } from "../rules/dispatch-views";
import { DispatchTourDataError, DispatchWorkspaceSkeleton } from "./dispatch-error-boundary";
import { DispatchViewSwitcher } from "./dispatch-view-switcher";

export type FleetScheduler = ComponentType<{ defaultView: DispatchView }>;

/** The schedule, for fleets whose plan has it. */
export function DispatchSchedulerGate({
  defaultView,
  Scheduler,
}: {
  defaultView: DispatchView;
  Scheduler: FleetScheduler;
}) {
  const { status, retry } = useInternalOrdersAvailability();
  if (status === "loading") return <DispatchWorkspaceSkeleton />;
  if (status === "enabled") return <Scheduler defaultView={defaultView} />;
  return (
    <div className="flex h-full flex-col gap-4 p-4">
      <div className="flex justify-end">
        <DispatchViewSwitcher defaultView={defaultView} variant="inline" />
      </div>
      {status === "unavailable" ? <DispatchTourDataError onRetry={retry} /> : <SchedulerUpsell />}
    </div>
  );
}

function SchedulerUpsell() {
  const t = useTranslations("dispatchBoard.upsell");
  return (
    <section className="flex max-w-xl flex-col items-start gap-3 rounded-xl bg-white p-6">
      <h2 className="font-semibold text-lg">{t("title")}</h2>
      <p className="text-sm text-trovela-grey">{t("text")}</p>
      <DashboardLink href={SCHEDULER_UPSELL_HREF} className={cn(buttonVariants({ size: "sm" }))}>
        {t("action")}
      </DashboardLink>
    </section>
  );
}
