/*
 * Decides from one availability status what stands in the schedule's place: a skeleton while it
 * loads, the Scheduler passed in by the caller once it is enabled, and otherwise a plain page.
 * That page keeps the view switcher on top, so the user can still leave for another view.
 */
import type { ComponentType } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { useInternalOrdersAvailability } from "../data/use-internal-orders-availability";
import type { DispatchView } from "../rules/dispatch-views";
import { DispatchTourDataError, DispatchWorkspaceSkeleton } from "./dispatch-error-boundary";
import { DispatchViewSwitcher } from "./dispatch-view-switcher";

const InternalOrdersUpsellCard = createLazyClientComponent(() =>
  import("#app/plans-payments/upsell").then((upsell) => upsell.InternalOrdersUpsellCard),
);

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
  // Every status besides loading and enabled ends here. Only "unavailable" offers a retry, which
  // calls the hook's own function; whatever remains shows the upsell card.
  return (
    <div className="flex h-full flex-col gap-4 p-4">
      <div className="flex justify-end">
        <DispatchViewSwitcher defaultView={defaultView} variant="inline" />
      </div>
      {status === "unavailable" ? (
        <DispatchTourDataError onRetry={retry} />
      ) : (
        <div className="max-w-xl">
          <InternalOrdersUpsellCard />
        </div>
      )}
    </div>
  );
}
