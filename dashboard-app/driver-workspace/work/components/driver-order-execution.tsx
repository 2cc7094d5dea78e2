/*
 * Puts the driver's current step into the order details of a host and opens the proof page over
 * them when a stop has to be documented. The execution hook holds the progress, and this component
 * decides what is shown and whether leaving has to wait. Details and capture take turns on screen,
 * but a begun capture stays mounted behind the details. Closing from inside and closing by the
 * host pass through the same check.
 */
import { type ReactNode, type RefObject, useCallback, useImperativeHandle, useMemo, useState } from "react";
import { isOpenOrderStatus } from "#app/orders";
import { createLazyClientComponent } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { keepClear } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelHeader } from "#ui/overlays";
import { createDriverPodUploadAdapter } from "../data/execution-snapshot";
import { useDriverExecution } from "../data/use-driver-execution";
import { isSameWaypoint, type WaypointReference, waypointKey } from "../rules/driver-execution";
import { ExecutionAction } from "./execution-action";
import { ExecutionPanel } from "./execution-panel";
import { LeaveProofDialog } from "./leave-proof-dialog";

/**
 * The dynamic import keeps the proof page out of this module's own imports, so it is loaded
 * separately.
 */
const LazyProofPage = createLazyClientComponent(async () => {
  const { OrderPodUploadPage } = await import("#app/transport-documents/proof");
  return OrderPodUploadPage;
});

/** The pieces of a driver's work that its host puts where they belong. */
export type DriverExecutionSlots = {
  /** At the top of what scrolls. */
  panel?: ReactNode;
  /** At the bottom, always in view. */
  action?: ReactNode;
};

export type DriverOrderExecutionProps = {
  organizationId: string;
  userId: string;
  orderId: string;
  /** Leaves the order. */
  onBack: () => void;
  onOpenOrder?: ((orderId: string) => void) | undefined;
  /** Asked before the host closes; true when there was something to leave first. */
  leaveRef?: RefObject<(() => boolean) | null> | undefined;
  /** `onClose` leaves the order too, but asks when a begun proof would be lost. */
  renderDetails: (slots: DriverExecutionSlots, onClose: () => void) => ReactNode;
};

/** Leads a driver through an order, stop by stop. The host gives it a key of organization, user and order. */
export function DriverOrderExecution(props: DriverOrderExecutionProps) {
  const { organizationId, userId, orderId, onBack, onOpenOrder, leaveRef, renderDetails } = props;
  const execution = useDriverExecution({ orderId, organizationId, userId, onBack });
  const { snapshot, captured, step, isLost, isCapturing, leaveCapture } = execution;
  const [isProofBegun, setProofBegun] = useState(false);
  const [isLeaving, setLeaving] = useState(false);
  // Leaving goes in steps: an open capture is closed first, then a begun proof opens the dialog,
  // and only then is the way free. A lost order does not ask.
  const holdsBack = useCallback(() => {
    if (isCapturing) leaveCapture();
    else if (isProofBegun && !isLost) setLeaving(true);
    // Uses the values of the current render, so the answer is still right after the calls above
    // have requested a change of state.
    return isCapturing || (isProofBegun && !isLost);
  }, [isCapturing, isProofBegun, isLost, leaveCapture]);
  // The host gets the very function that the close below uses, renewed whenever its facts change.
  useImperativeHandle(leaveRef, () => holdsBack, [holdsBack]);
  // The dialog calls onBack directly. Through this function it would only open again.
  const close = () => {
    if (!holdsBack()) onBack();
  };

  const order = snapshot?.order;
  // Until the order has loaded it is taken for the driver's own, so the panel can already be
  // shown.
  const isMine = !order || order.assignment?.driverUserId === userId;
  const isAtWork = !isLost && isMine && (!order || isOpenOrderStatus(order.status));
  // For a lost, closed or reassigned order the slots stay empty and the host still shows the
  // details. The action waits until the order is there.
  const slots = isAtWork
    ? {
        panel: (
          <ExecutionPanel
            execution={execution}
            organizationId={organizationId}
            userId={userId}
            onOpenOrder={onOpenOrder}
          />
        ),
        ...(order && { action: <ExecutionAction execution={execution} /> }),
      }
    : {};
  // What was begun at this stop stays while the driver looks at his order.
  const keepsCapture = captured && (isCapturing || isSameWaypoint(captured, step.next));
  // The details are removed during a capture, whereas the capture is only hidden while the details
  // show. Its key is the stop, so another stop starts with an empty page. Once the next step is a
  // different stop, the hidden capture goes away.
  return (
    <>
      {!isCapturing && renderDetails(slots, close)}
      {keepsCapture && (
        <ProofCapture
          key={waypointKey(captured)}
          orderId={orderId}
          userId={userId}
          waypoint={captured}
          isShown={isCapturing}
          onBack={leaveCapture}
          onUnsavedChange={setProofBegun}
          onCompleted={() => execution.afterProof(captured)}
        />
      )}
      <LeaveProofDialog open={isLeaving} onOpenChange={setLeaving} onLeave={onBack} />
    </>
  );
}

type ProofCaptureProps = {
  orderId: string;
  userId: string;
  waypoint: WaypointReference;
  /**
   * False hides the page without unmounting it, which keeps what was entered.
   */
  isShown: boolean;
  onBack: () => void;
  onUnsavedChange: (isUnsaved: boolean) => void;
  onCompleted: () => Promise<unknown>;
};

/**
 * The remaining props, for unsaved changes and completion, go to the proof page unchanged.
 */
function ProofCapture({ orderId, userId, waypoint, isShown, onBack, ...progress }: ProofCaptureProps) {
  const t = useTranslations("orderPodUpload");
  const tCommon = useTranslations("common");
  const tExecution = useTranslations("fleetDriver.execution");
  // While the page is busy, the header's close button is disabled.
  const [isBusy, setBusy] = useState(false);
  // Keeps the same adapter between renders. It depends on the waypoint object itself, so an equal
  // but new object creates another adapter.
  const adapter = useMemo(() => createDriverPodUploadAdapter(orderId, waypoint), [orderId, waypoint]);
  return (
    <div className={isShown ? "flex min-h-0 flex-1 flex-col" : "hidden"}>
      {isShown && (
        <DrawerPanelHeader
          title={t(waypoint.index === 0 ? "pickupTitle" : "dropoffTitle")}
          closeLabel={tCommon("close")}
          closeDisabled={isBusy}
          onBack={onBack}
          backLabel={t("backToOrder")}
        />
      )}
      <DrawerPanelBody className="relative flex flex-col bg-trovela-surface pb-0 [&>*]:shrink-0">
        <LazyProofPage
          token=""
          scope={userId}
          adapter={adapter}
          loadError={tExecution("loadError")}
          onBusyChange={setBusy}
          {...progress}
          footer={(action) => (
            <div ref={keepClear} data-page-foot="" className="-mx-6 sticky bottom-0 mt-auto pt-4">
              <div className="flex border-t bg-white px-6 py-4">{action}</div>
            </div>
          )}
        />
      </DrawerPanelBody>
    </div>
  );
}
