/*
 * Turns the step that the execution has worked out into one main control, with the support actions
 * and the dialog for an impossible stop beside it. The step decides which control appears and
 * which kinds of help are offered; the execution carries out what the driver confirms. One busy
 * flag covers all of them, so no second request starts from here while one is running.
 */
import { useOpened } from "#app/runtime/records";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import type { DriverExecution, ReportedStop, SupportAction } from "../data/use-driver-execution";
import { StopNotPossibleDialog } from "./stop-not-possible-dialog";
import { SupportActions } from "./support-actions";
import { SwipeConfirmButton } from "./swipe-confirm-button";

const completeLabels = {
  [WaypointKind.PICKUP]: "slidePickup",
  [WaypointKind.DROPOFF]: "slideDelivery",
  [WaypointKind.STOP]: "slideStop",
  [WaypointKind.UNSPECIFIED]: "slideStop",
} as const;

/** On phones its text takes two lines. */
const MAIN_BUTTON_CLASS = "h-auto min-h-14 w-full text-balance whitespace-normal py-2 leading-tight max-sm:text-base";

/** The driver's next step, as one large control, and help beside it. */
export function ExecutionAction({ execution }: { execution: DriverExecution }) {
  // Holds the stop as it was when the dialog was opened. The step can move on with a refresh while
  // the driver is still typing, and the report must go to the stop that he meant.
  const reporting = useOpened<ReportedStop>();
  const { step, isBusy, failures, activity } = execution;
  const { action, next, tourStep } = step;
  const isAtPickup = action === "complete" && next?.index === 0;
  const isOnBoard = execution.snapshot?.order.status === OrderStatus.IN_TRANSIT;
  // Being on board outweighs the index: an order in transit never counts as before pickup, even if
  // its next stop is still index 0. Without a next stop, an order that is not in transit does
  // count.
  const isBeforePickup = !isOnBoard && (next === undefined || next.index === 0);
  const offered: SupportAction[] = [
    "issue",
    // With the goods on board, only the dispatcher can let somebody else go on.
    ...(isBeforePickup ? (["release"] as const) : []),
    ...(isAtPickup ? (["noShow"] as const) : []),
  ];
  return (
    <div className="flex items-start gap-3">
      <div className="min-w-0 flex-1">
        <MainControl execution={execution} />
      </div>
      <SupportActions
        offered={offered}
        busy={isBusy}
        error={failures.support}
        onConfirm={execution.support}
        onNotPossible={tourStep?.kind === "work" ? () => reporting.open({ ...tourStep, activity }) : undefined}
      />
      <StopNotPossibleDialog
        open={reporting.isOpen}
        activity={reporting.content?.activity ?? activity}
        busy={isBusy}
        error={failures.notPossible}
        onClose={reporting.close}
        onSubmit={async (report) => {
          // Without a held stop nothing is sent and the answer is false. The dialog closes only
          // for a taken report; the same answer tells the form whether it may clear its fields.
          const isTaken = reporting.content !== null && (await execution.reportNotPossible(reporting.content, report));
          if (isTaken) reporting.close();
          return isTaken;
        }}
      />
    </div>
  );
}

function MainControl({ execution }: { execution: DriverExecution }) {
  const t = useTranslations("fleetDriver.execution");
  const { step, requirements, isBusy, confirm, takeOverTour } = execution;
  const { action, next, tourStep } = step;
  // Taking over the tour comes before each action of the order, so a changed tour hides the slider
  // until the driver has accepted it.
  if (tourStep?.kind === "takeover") {
    return (
      <Button className={MAIN_BUTTON_CLASS} size="lg" disabled={isBusy} onClick={takeOverTour}>
        {isBusy && <Spinner className="size-5" />}
        {t(tourStep.changed ? "tour.takeOverChange" : "tour.takeOver")}
      </Button>
    );
  }
  // Where proof is required, a plain button replaces the slider but calls the same confirm. Cash
  // that is still to be recorded blocks both.
  if (action === "complete" && requirements?.podRequired) {
    return (
      <Button className={MAIN_BUTTON_CLASS} size="lg" disabled={isBusy || requirements.cashRequired} onClick={confirm}>
        {t("addProof")}
      </Button>
    );
  }
  // Nothing to confirm leaves this place empty, while the support actions beside it remain.
  if (!action) return null;
  // Completing a drop-off gives "slideDelivery"; a step without a next stop is labelled like a
  // plain stop, "slideStop".
  const labels = {
    acknowledge: "slideAcknowledge",
    arrived: "slideArrived",
    complete: completeLabels[next?.kind ?? WaypointKind.STOP],
  } as const;
  return (
    <SwipeConfirmButton
      label={t(labels[action])}
      disabled={isBusy || (action === "complete" && requirements?.cashRequired)}
      onConfirm={confirm}
    />
  );
}
