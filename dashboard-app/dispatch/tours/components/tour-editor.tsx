/*
 * Edits a draft of a tour and brings it to the server in one of two ways. The draft lives in
 * useTourEditor; the hours check, the route preview and the text on what has changed are derived
 * from it on each render. A tour not yet released is saved directly, while a released one passes
 * through a confirmation and sendChanges. The optimiser works on a saved tour, so pending edits
 * are saved before it starts. A successful answer goes through take(), which resets the draft and
 * informs the parent.
 */
import { ArrowDownUp } from "lucide-react";
import { useMemo, useState } from "react";
import { formatDriveDuration } from "#app/order-creation";
import { formatTourLabel } from "#app/orders";
import { useOnboardingStatus } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import type { OrdersById, TourChoices } from "#app/tours";
import {
  formatStopConstraintError,
  hasGoodsOnBoard,
  type TourEditorState,
  TourResourceFields,
  tourDraftStops,
  useDriverHoursCheck,
  useSaveTour,
  useTourDateFormatters,
  useTourDraftActions,
  useTourEditor,
  useTourEditorPreview,
  useTourOptimization,
  useTourPlannerErrorToast,
  useTourRevision,
} from "#app/tours";
import type { Tour, TourRouteMetrics } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { AddTourOrders } from "./add-tour-orders";
import { ConfirmTourChange } from "./confirm-tour-change";
import { ROUTE_OPTIMIZATION_MODULE, RouteOptimizationUpsell } from "./route-optimization-upsell";
import { TourDriverHoursStatus } from "./tour-driver-hours";
import { TourEditorStops } from "./tour-editor-stops";
import { TourOptimizationPanel } from "./tour-optimization-panel";

export type TourEditorProps = {
  tour: Tour;
  orders: OrdersById;
  organizationId: string;
  choices: TourChoices;
  onTourChange: (tour: Tour) => void;
  onClose: () => void;
};

/** Changes the stops, orders, driver, vehicle and shift of a tour; a released one is sent to its driver again. */
export function TourEditor(props: TourEditorProps) {
  const { organizationId, choices, onTourChange, onClose } = props;
  const t = useTranslations("tourSheet");
  const tPlanner = useTranslations("fleetScheduler.tourPlanner");
  const tCommon = useTranslations("common");
  const tPlace = useTranslations("dashboardPlaceOrder");
  // Holds the draft that the rest of the component reads. tour is the version it rests on, stops
  // are the edited ones.
  const editor = useTourEditor(props.tour, choices);
  const { tour, stops, hasChanges, isReleased, missing } = editor;
  // Orders added in the draft are not among the parent's orders yet, but the rows and error texts
  // need them. They come last, so for the same id the added one wins.
  const orders = useMemo(
    () => new Map([...props.orders, ...editor.addedOrders.map((order) => [order.id, order] as const)]),
    [props.orders, editor.addedOrders],
  );
  const formatters = useTourDateFormatters(editor.timeZone);
  // The check is asked about the draft's stops, shift and vehicle, so its verdict speaks of the
  // edits and not of the saved tour.
  const check = useDriverHoursCheck({
    organizationId,
    tourId: tour.id,
    stops: tourDraftStops(stops),
    shiftStart: editor.shift?.start,
    vehicleId: editor.resources.vehicleId,
  });
  const { preview, isPreviewing, hasFailed, retry } = useTourEditorPreview(editor);
  // Changed stops of a released tour are sent by means of their preview, so without one there is
  // nothing to apply. A change of driver or vehicle alone needs no preview.
  const cannotSend = isReleased && editor.hasStopChanges && !preview;
  const optimization = useTourOptimization(tour);
  const { save, isSaving } = useSaveTour();
  const { apply, isApplying } = useTourRevision();
  const { planDraft, isPlanning } = useTourDraftActions();
  const showFailure = useTourPlannerErrorToast();
  const [isConfirming, setConfirming] = useState(false);
  // Any of the three calls locks the footer button and the resource fields, and tells the
  // unsaved-changes guard that work is under way.
  const isBusy = isSaving || isApplying || isPlanning;
  const driverName = editor.driver?.name ?? "";

  useUnsavedChanges(hasChanges, isBusy);

  // Used after success alone. The draft is reset to the new tour before the parent hears of it;
  // after a failure rebase is used instead.
  function take(next: Tour): void {
    editor.reset(next);
    onTourChange(next);
  }

  /** Answers the saved tour, or nothing when something is left to do. */
  async function saveChanges(): Promise<Tour | undefined> {
    // save() reports its failures as a kind of result, so there is no catch here. There are three
    // outcomes: saved, failed with an error, or refused with a check that is written out as a
    // text.
    const result = await save({ tour, stops, plan: editor.plan });
    if (result.kind === "saved") {
      toast.success(result.wasPlanned ? tPlanner("messages.planned") : t("edit.saved"));
      take(result.tour);
      return result.tour;
    }
    // An unsuccessful result also brings a tour, which becomes the new basis of the draft and goes
    // to the parent, so that the next attempt starts from it.
    editor.rebase(result.tour);
    onTourChange(result.tour);
    if (result.kind === "failed") showFailure(result.error);
    else toast.error(formatStopConstraintError(result.tour, result.check, orders, tPlanner, ""));
    // Both callers rely on this: the footer button leaves the drawer open, and optimize() does not
    // start.
    return undefined;
  }

  /** One change for the driver, however much was edited. */
  async function sendChanges(): Promise<void> {
    // Closes the question first, so that an error is not shown behind it and it cannot be
    // confirmed twice.
    setConfirming(false);
    // The latest version the server has answered with; the catch block compares it with tour to
    // see how far the sending got.
    let next = tour;
    try {
      // Asked again here, because the draft's preview can go away while the question is open.
      if (cannotSend) return;
      // The order matters: planDraft has to work on the tour that apply returned. With stops and
      // driver both changed, both calls run; with only the driver changed there may be no preview,
      // and planDraft gets the tour as it was.
      if (preview) next = await apply(next, preview);
      if (editor.plan && editor.hasResourceChanges) next = await planDraft({ tour: next, ...editor.plan });
      toast.success(t("edit.sent"));
      take(next);
      onClose();
    } catch (error) {
      // If apply succeeded and planDraft then failed, the server already holds the new stops. The
      // draft is put on that version, so a second try does not start from the old one. If apply
      // itself failed, next is still tour and the draft is left alone.
      if (next !== tour) editor.rebase(next);
      showFailure(error);
    }
  }

  async function optimize(): Promise<void> {
    // An earlier proposal or message is removed before the new run.
    optimization.clear();
    // Without changes the tour is used as it stands. When saving fails the result is undefined and
    // the optimiser is not started, as it would work on stops the user has already changed.
    const saved = hasChanges ? await saveChanges() : tour;
    if (saved) await optimization.start(saved);
  }

  async function applyOptimization(previewId: string): Promise<void> {
    try {
      // The tour is taken over before the proposal is cleared, so a failed apply leaves the
      // proposal on screen for another try.
      take(await optimization.apply(previewId));
      optimization.clear();
      toast.success(isReleased ? t("edit.sent") : tPlanner("optimizer.applied"));
    } catch (error) {
      showFailure(error);
    }
  }

  const hasGoods = hasGoodsOnBoard(stops, orders);
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  // Locked only when the entitlement is listed and switched off. While the status is loading, or
  // when the module is not listed, the result is not true and the optimise button is offered
  // rather than the upsell.
  const isOptimizerLocked = entitlements?.some(
    ({ module, enabled }) => module === ROUTE_OPTIMIZATION_MODULE && enabled === false,
  );
  const { proposal, message, isRunning } = optimization;
  const changesText = useChangesText(editor);
  // One text for each value of missing. While something is missing, the footer shows its text in
  // place of the changes and the preview, and the main button stays disabled.
  const missingText = {
    driver: t("edit.missingForDriver"),
    shift: t("edit.missingShift"),
    times: tPlanner("messages.invalid"),
    order: t("edit.keepsOrder"),
    stops: t("subtitle.missing", { gaps: t("gaps.stops") }),
  };

  // Optimising is offered from three stops upwards, as long as no proposal is waiting. On a
  // released tour pending edits disable it, because saving them first would bypass the driver's
  // confirmation. A proposal is hidden while there are changes, since it was worked out for the
  // tour without them. The main button opens the question for a released tour; otherwise it saves
  // and closes the drawer only if a tour came back.
  return (
    <>
      <DrawerPanelHeader title={t("edit.title", { tour: formatTourLabel(tour) })} closeLabel={t("edit.close")} />
      <DrawerPanelBody className="flex flex-col gap-6">
        <TourEditorStops editor={editor} orders={orders} check={check} formatTime={formatters.time} />
        <div className="flex flex-wrap items-start gap-2">
          <AddTourOrders editor={editor} choices={choices} />
          {!isOptimizerLocked && stops.length > 2 && !proposal && (
            <Button
              variant="outline"
              size="chat"
              className="h-10 border"
              disabled={isBusy || isRunning || (isReleased && hasChanges) || (hasChanges && missing !== undefined)}
              aria-busy={isRunning}
              onClick={optimize}
            >
              <ArrowDownUp aria-hidden="true" />
              {tPlace(isRunning ? "optimizingRoute" : "optimizeRoute")}
            </Button>
          )}
        </div>
        {isReleased && hasChanges && !isOptimizerLocked && (
          <p className="text-sm text-trovela-grey">{t("edit.optimizeAfterSend")}</p>
        )}
        {isOptimizerLocked && <RouteOptimizationUpsell />}
        {message && (
          <p
            role={message.isAlert ? "alert" : "status"}
            className={cn("text-sm", message.isAlert ? "text-destructive" : "text-trovela-grey")}
          >
            {message.text}
          </p>
        )}
        {proposal && !hasChanges && (
          <TourOptimizationPanel
            tour={tour}
            orders={orders}
            proposal={proposal}
            isApplying={optimization.isApplying}
            onApply={() => applyOptimization(proposal.previewId)}
            onDiscard={optimization.clear}
          />
        )}
        <section className="flex flex-col gap-3">
          <h3 className="font-semibold">{t("edit.resources")}</h3>
          <TourResourceFields
            resources={editor.resources}
            choices={choices}
            onChange={editor.setResources}
            disabled={isBusy}
            lockedReason={hasGoods ? t("edit.resourcesLocked") : undefined}
          />
        </section>
        <section className="flex flex-col gap-2">
          <h3 className="font-semibold">{t("driverHours.title")}</h3>
          <TourDriverHoursStatus check={check} />
        </section>
      </DrawerPanelBody>
      <DrawerPanelFooter className="items-center gap-4 py-4">
        <Button
          size="sm"
          disabled={!hasChanges || isBusy || missing !== undefined || cannotSend || (isReleased && isPreviewing)}
          onClick={() => (isReleased ? setConfirming(true) : saveChanges().then((saved) => saved && onClose()))}
        >
          {isBusy ? t("edit.saving") : t(isReleased ? "edit.send" : "edit.save")}
        </Button>
        <div role="status" className="min-w-0 flex-1 text-sm">
          {missing ? (
            <p className="text-amber-text">{missingText[missing]}</p>
          ) : (
            <>
              <p>{changesText}</p>
              {isPreviewing && <p className="text-trovela-grey">{t("edit.previewing")}</p>}
              {isReleased && hasFailed && !isPreviewing && (
                <p className="text-amber-text">
                  {t("edit.previewFailed")}{" "}
                  <Button variant="link" size="auto" className="text-sm" onClick={retry}>
                    {tCommon("retry")}
                  </Button>
                </p>
              )}
              {preview && !isPreviewing && (
                <p className="text-trovela-grey">
                  <Metrics metrics={preview.proposedMetrics} before={preview.currentMetrics} />
                </p>
              )}
              {isReleased && hasChanges && driverName && (
                <p className="text-trovela-grey">{t("edit.driverTakesOver", { driver: driverName })}</p>
              )}
            </>
          )}
        </div>
      </DrawerPanelFooter>
      <ConfirmTourChange
        open={isConfirming}
        driverName={driverName}
        check={check}
        onConfirm={sendChanges}
        onClose={() => setConfirming(false)}
      />
    </>
  );
}

/** "Changed: stop order, 1 order added" */
function useChangesText({ changes, hasChanges, hasResourceChanges, driver, tour }: TourEditorState): string {
  const t = useTranslations("tourSheet.edit");
  if (!hasChanges) return t("none");
  // No driver in the draft does not count as another driver; such a change falls under the general
  // text on resources.
  const isOtherDriver = driver !== null && driver.userId !== tour.assignedDriverUserId;
  // Parts that do not apply are false. Driver and vehicle share one part: if both change, the text
  // names the new driver and does not mention the vehicle.
  const parts = [
    changes.reordered && t("changes.route"),
    changes.added.length > 0 && t("changes.added", { count: changes.added.length }),
    changes.removed.length > 0 && t("changes.removed", { count: changes.removed.length }),
    hasResourceChanges && (isOtherDriver ? t("changes.driver", { driver: driver.name }) : t("changes.resources")),
  ];
  return t("changed", { changes: joinWords(parts) });
}

type MetricsProps = { metrics?: TourRouteMetrics | undefined; before?: TourRouteMetrics | undefined };

function Metrics({ metrics, before }: MetricsProps) {
  const t = useTranslations("tourSheet.edit");
  const locale = useLocale();
  // Metres become whole kilometres and seconds whole minutes: 123,400 m is 123.4 and reads 123 km
  // in English, and 5,430 s is 90.5 and is rounded to 91 minutes.
  const textOf = ({ distanceMeters, durationSeconds }: TourRouteMetrics) => {
    const kilometers = new Intl.NumberFormat(locale, { style: "unit", unit: "kilometer", maximumFractionDigits: 0 });
    const duration = formatDriveDuration(Math.round(durationSeconds / 60), locale);
    return joinFacts([kilometers.format(distanceMeters / 1000), duration]);
  };
  // The preview may come without metrics, and then the line stays empty.
  if (!metrics) return null;
  const now = t("metrics", { metrics: textOf(metrics) });
  // The former values follow only when they are known, so the new ones can also stand alone.
  return <>{before ? `${now} ${t("metricsBefore", { metrics: textOf(before) })}` : now}</>;
}
