/*
 * Shows a failed stop with the driver's report and lets the dispatcher settle it. The state of the
 * goods decides which choices are offered, and the choice decides whether a place in the sequence
 * is asked for and whether a question comes first. Saving sends the resolution with the tour's
 * etag; the tour that comes back goes to the host, followed by the request to cancel the order if
 * that was chosen. Failures end in a toast and leave the card as it was.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useId, useState } from "react";
import { formatOrderReference } from "#app/orders";
import { formatLocalDistance } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { StopAttemptResolution } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type Tour, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { RadioGroup, RadioGroupItem, SelectField } from "#ui/fields";
import { Button, Label, Skeleton } from "#ui/foundation";
import { SafeImage } from "#ui/media";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { isDecided, useResolveFailedStop, useStopAttemptPhotos } from "../data/use-resolve-failed-stop";
import { isOrderOnBoard } from "../rules/goods-on-board";
import { STOP_FAILURE_REASON_KEYS } from "../rules/stop-failure-reasons";
import type { StopDecision } from "../rules/tour-decisions";
import { tourErrorFromRpc } from "../rules/tour-error";
import { inSequence, tourStopNumbers } from "../rules/tour-stops";

export type StopAttemptDecisionCardProps = {
  tour: Tour;
  order: Order | undefined;
  decision: StopDecision;
  stopName: string;
  driverName: string;
  vehiclePlate?: string | undefined;
  formatTime: (date: Date) => string;
  /** By stop id. */
  stopNames: ReadonlyMap<string, string>;
  /**
   * Receives the tour that the resolution returned, before `onCancelOrder` is called.
   */
  onTourChange: (tour: Tour) => void;
  /**
   * Called once the stop's resolution has succeeded; the cancellation itself is up to the host.
   */
  onCancelOrder: (orderId: string) => void;
};

type Choice = "retry" | "returnToSender" | "removeFromTour" | "cancelOrder";

const { RETRY_ON_TOUR, RETURN_TO_SENDER, REMOVED_FROM_TOUR } = StopAttemptResolution;
const resolutions = {
  retry: RETRY_ON_TOUR,
  returnToSender: RETURN_TO_SENDER,
  removeFromTour: REMOVED_FROM_TOUR,
  // The order leaves the tour first; its cancellation is a step of its own.
  cancelOrder: REMOVED_FROM_TOUR,
};
/**
 * Message keys for the toast. `cancelOrder` shares the text of a removal, because at that moment
 * only the removal has happened.
 */
const resolvedKeys = {
  retry: "resolved.retry",
  returnToSender: "resolved.return",
  removeFromTour: "resolved.remove",
  cancelOrder: "resolved.remove",
} as const;

/**
 * Stands for "no particular stop" in the select field. It is turned into an empty `afterStopId`
 * before the request is sent.
 */
const AT_END = "end";

/** What the driver has reported of a stop that was not possible, and how it is to go on. */
export function StopAttemptDecisionCard(props: StopAttemptDecisionCardProps) {
  const { tour, order, decision, stopName, driverName, vehiclePlate, formatTime, stopNames } = props;
  const { stop, attempt } = decision;
  const t = useTranslations("tourExecution");
  const tPhotos = useTranslations("bannerProgramme");
  const locale = useLocale();
  // Prefix for the ids of the controls, so that labels still point to their own inputs when
  // several cards are on one page.
  const id = useId();
  const photos = useStopAttemptPhotos(tour.id, attempt);
  const resolve = useResolveFailedStop();
  // "retry" is the one choice that both lists below contain, so it is a valid start whether or not
  // goods are on board.
  const [choice, setChoice] = useState<Choice>("retry");
  const [afterStopId, setAfterStopId] = useState(AT_END);
  const [isConfirming, setConfirming] = useState(false);

  const numbers = tourStopNumbers(tour);
  const sequence = numbers.get(stop.stopId) ?? "–";
  // Without an order the map is empty, and `isOrderOnBoard` then answers false.
  const hasGoods = isOrderOnBoard(tour.stops, stop.orderId, new Map(order && [[order.id, order]]));
  // Goods in the vehicle have to be delivered or brought back, so removal and cancellation are
  // offered only while nothing is on board.
  const choices: Choice[] = hasGoods ? ["retry", "returnToSender"] : ["retry", "removeFromTour", "cancelOrder"];
  // Stops behind which the failed one can be placed: those still planned, in driving order,
  // without the failed stop itself.
  const ahead = inSequence(tour.stops).filter(
    ({ status, stopId }) => stopId !== stop.stopId && status === TourStopStatus.PLANNED,
  );
  const goods = !hasGoods
    ? t("decision.goodsAtOrigin")
    : vehiclePlate
      ? t("decision.goodsOnBoardWithPlate", { driver: driverName, plate: vehiclePlate })
      : t("decision.goodsOnBoard", { driver: driverName });
  // Parts that are missing become undefined or false entries. The distance is compared with
  // undefined, so that 0 m still counts as a fact; 1500 m is passed to the formatter as 1.5.
  const facts = [
    attempt.occurredAt && formatTime(timestampDate(attempt.occurredAt)),
    attempt.distanceToStopM !== undefined &&
      t("decision.distance", { distance: formatLocalDistance(attempt.distanceToStopM / 1000, locale) }),
    attempt.photoCount > 0 && t("decision.photos", { count: attempt.photoCount }),
    goods,
  ];

  // Callers do not await this, so errors are handled here. The dialog closes first, and the save
  // button stays disabled while the request runs.
  async function decide(): Promise<void> {
    setConfirming(false);
    try {
      // A place picked earlier stays in the state when the choice changes. Someone who picks stop
      // "s4" for a retry and then switches to `removeFromTour` sends an empty `afterStopId`, not
      // "s4".
      const place = choice === "retry" || choice === "returnToSender" ? afterStopId : AT_END;
      const next = await resolve.mutateAsync({
        ...{ id: tour.id, etag: tour.etag, stopId: stop.stopId, attemptId: attempt.id },
        ...{ resolution: resolutions[choice], afterStopId: place === AT_END ? "" : place },
      });
      toast.success(t(`decision.${resolvedKeys[choice]}`));
      props.onTourChange(next);
      if (choice === "cancelOrder") props.onCancelOrder(stop.orderId);
    } catch (error) {
      // The kind of error decides the message. For kinds other than the two named here,
      // `isDecided` is asked whether the attempt has been settled meanwhile; if that question
      // fails too, it counts as no and the general message appears.
      const kind = tourErrorFromRpc(error)?.kind;
      if (kind === "resolution_not_allowed") toast.error(t("decision.errors.notAllowed"));
      else if (kind === "failed_stop_not_found" || (await isDecided(tour.id, attempt.id).catch(() => false)))
        toast.error(t("decision.errors.alreadyDecided"));
      else toast.error(t("decision.failed"));
    }
  }

  // Retrying and removing are saved at once; returning the goods and cancelling the order go
  // through the dialog.
  const needsQuestion = choice === "returnToSender" || choice === "cancelOrder";
  // Also yields "cancel" for choices that need no question. That text stays unseen, since the
  // dialog opens only when `needsQuestion` holds.
  const question = choice === "returnToSender" ? "return" : "cancel";
  return (
    <section
      aria-label={t("decision.label", { sequence, name: stopName })}
      className="flex flex-col gap-3 rounded-lg border border-amber-border bg-amber-surface p-4 text-sm"
    >
      <div>
        <p className="font-semibold">
          {t("decision.stopTitle", { sequence, name: stopName, reference: formatOrderReference(stop.orderId) })}
        </p>
        <p className="text-amber-text">
          {joinFacts([t(`reasons.${STOP_FAILURE_REASON_KEYS[attempt.reason] ?? "other"}`), attempt.note])}
        </p>
        <p className="text-trovela-grey">{joinFacts(facts)}</p>
      </div>
      {attempt.photoCount > 0 && !photos.data && (
        <NotRead of={photos} inline failed={tPhotos("proofsFailed")} waiting={<Skeleton className="size-20" />} />
      )}
      {photos.data && (
        <ul className="flex flex-wrap gap-2">
          {photos.data.map((photo) => (
            <li key={photo.id}>
              <SafeImage src={photo.downloadUrl} alt="" className="size-20 rounded-md object-cover" />
            </li>
          ))}
        </ul>
      )}
      <RadioGroup value={choice} onValueChange={(value) => setChoice(value as Choice)}>
        {choices.map((option) => (
          <Label key={option} htmlFor={`${id}-${option}`} className="flex items-center gap-2 font-normal text-sm">
            <RadioGroupItem id={`${id}-${option}`} value={option} />
            {t(`decision.${option}`)}
          </Label>
        ))}
      </RadioGroup>
      {(choice === "retry" || choice === "returnToSender") && (
        <SelectField
          id={`${id}-place`}
          label={t("decision.position")}
          size="sm"
          value={afterStopId}
          options={[
            { value: AT_END, label: t("decision.atEnd") },
            ...ahead.map(({ stopId }) => ({
              value: stopId,
              label: t("decision.afterStop", {
                sequence: numbers.get(stopId) ?? "–",
                name: stopNames.get(stopId) ?? "",
              }),
            })),
          ]}
          onValueChange={setAfterStopId}
        />
      )}
      <Button
        size="sm"
        className="self-start"
        disabled={resolve.isPending}
        onClick={() => (needsQuestion ? setConfirming(true) : decide())}
      >
        {t("decision.save")}
      </Button>
      <ConfirmDialog
        open={isConfirming}
        title={t(`decision.confirm.${question}.title`)}
        description={t(`decision.confirm.${question}.description`, { name: stopName })}
        cancelLabel={t("decision.confirm.keep")}
        confirmLabel={t(`decision.confirm.${question}.action`)}
        onConfirm={() => {
          setConfirming(false);
          decide();
        }}
        onClose={() => setConfirming(false)}
      />
    </section>
  );
}
