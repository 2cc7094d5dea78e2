import { createFileRoute } from "@tanstack/react-router";
import { DispatchWorkspace } from "#app/dispatch/board";
import { DispatchDriverDetail } from "../screens/dispatch-driver-detail";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/dispatch")({ component: DispatchPage });

function DispatchPage() {
  return <DispatchWorkspace Scheduler={UnbuiltPage} DriverDetail={DispatchDriverDetail} />;
}
