/*
 * Opens the dispatch workspace with the scheduler as its first view, provided that the calendar is
 * switched on.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DispatchWorkspace } from "#app/dispatch/board";
import { FleetScheduler } from "#app/dispatch/scheduler";
import { DispatchTenderInvitations } from "#app/marketplace/tenders";
import { isFleetCalendarEnabled } from "#app/runtime";
import { guardedBy, requireSwitchedOn } from "../guards";
import { DispatchDriverDetail } from "../screens/dispatch-driver-detail";

/**
 * The check is handed over uncalled, so that the guard can ask it on each visit instead of once
 * when the module loads.
 */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/calendar")({
  beforeLoad: guardedBy(requireSwitchedOn(isFleetCalendarEnabled)),
  component: CalendarPage,
});

function CalendarPage() {
  return (
    <DispatchWorkspace
      defaultView="scheduler"
      Scheduler={FleetScheduler}
      DriverDetail={DispatchDriverDetail}
      Tenders={DispatchTenderInvitations}
    />
  );
}
