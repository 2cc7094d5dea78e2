/*
 * Shows one change to a customer's tour and sends the dispatcher's decision about it. The change
 * is queried by order and change id; its state picks the chip, the notes and the buttons, and its
 * items become before-and-after lines. Applying, discarding and undoing share one mutation, which
 * looks up its call and messages in a table by the decision's name. After a decision the change is
 * read again, so the card follows the state that the service holds.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { orderRefusalReason } from "#app/orders";
import { DashboardLink, DISPLAY_TIME_ZONE, orderTransport, timeWindowLabels } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  OrderService,
  IntakeTourChangeReviewReason as Reason,
  IntakeTourChangeState as State,
} from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import { InboxEventCard, InboxEventChip } from "./inbox-event-card";
import { tourChangeLines } from "./tour-change-lines";

const orders = createClient(OrderService, orderTransport);

/**
 * Keeps together, for each decision, the call to send, the state that it leads to and the message
 * keys for success and failure. The state must match what the service reports afterwards, because
 * ifUnanswered compares the two.
 */
const DECISIONS = {
  apply: {
    send: orders.applyIntakeTourChange,
    state: State.APPLIED,
    done: "resolvedApplied",
    failed: "applyFailed",
  },
  discard: {
    send: orders.discardIntakeTourChange,
    state: State.DISCARDED,
    done: "resolvedDiscarded",
    failed: "discardFailed",
  },
  undo: { send: orders.undoIntakeTourChange, state: State.UNDONE, done: "resolvedUndone", failed: "undoFailed" },
} as const;

const CHIPS = {
  [State.UNSPECIFIED]: "chipReview",
  [State.REVIEW]: "chipReview",
  [State.APPLIED]: "chipApplied",
  [State.UNDONE]: "chipUndone",
  [State.DISCARDED]: "chipDiscarded",
} as const;

/**
 * An undefined entry means that no reason is written above the lines.
 */
const REASONS = {
  [Reason.UNSPECIFIED]: undefined,
  [Reason.ROUTE_CHANGED]: "reviewRouteChanged",
  [Reason.STOP_REACHED]: "reviewStopReached",
  [Reason.ORDER_CLOSED]: "reviewOrderClosed",
  [Reason.SHIPMENTS_REMOVED]: "reviewRemovesShipments",
} as const;

const KIND_KEYS = {
  window: "kindWindow",
  shipments: "kindShipments",
  address: "kindAddress",
  stops: "kindStops",
} as const;

type TourChangeCardProps = {
  tourLabel: string;
  orderId: string;
  changeId: string;
  orderHref: string;
  resolved: boolean;
  /** With what has been decided, in words. */
  onDecided: (text: string) => void;
};

/** A new version of a customer's tour: what it changes, and whether it counts. */
export function TourChangeCard({ tourLabel, orderId, changeId, orderHref, resolved, onDecided }: TourChangeCardProps) {
  const t = useTranslations("dashboardInbox.thread.tourChange");
  const tWindow = useTranslations("timeWindows");
  const locale = useLocale();
  // A failed read is tried once more. If that fails too, isPending ends without data and the card
  // falls to its unavailable text.
  const { data, isPending, refetch } = useQuery(
    OrderService.method.getIntakeTourChange,
    { orderId, changeId },
    { transport: orderTransport, meta: { silent: true }, retry: 1 },
  );
  const { mutate: decide, isPending: isBusy } = useChange({
    // The decision's name is the mutation's variable, so the handlers below receive the same name
    // and find the fitting message.
    send: async (name: keyof typeof DECISIONS) => void (await DECISIONS[name].send({ orderId, changeId })),
    // Asks the service what became of the change. After "apply", a state of APPLIED gives true;
    // any other state gives undefined, not false, as it does not prove a refusal.
    async ifUnanswered(name) {
      const { change: now } = await orders.getIntakeTourChange({ orderId, changeId });
      return now?.state === DECISIONS[name].state || undefined;
    },
    onSuccess: (_, name) => onDecided(t(DECISIONS[name].done)),
    // A moved order has its own message, whichever decision was sent; other errors use the message
    // of that decision.
    onError: (error, name) =>
      void toast.error(
        t(orderRefusalReason(error) === "intake_change_order_moved" ? "orderMoved" : DECISIONS[name].failed),
      ),
    // A refusal also leads to a new read, since the state on the card may be out of date by then.
    onSettled: () => refetch(),
  });
  // Used by the unavailable card too, so the dispatcher can still reach the order when its change
  // cannot be shown.
  const openOrder = (
    <DashboardLink href={orderHref} className={buttonVariants({ variant: "outline", size: "chat" })}>
      {t("openOrder")}
    </DashboardLink>
  );
  const frame = { title: t("title"), tourLabel };
  if (isPending) {
    return (
      <InboxEventCard {...frame} attention={false}>
        <Skeleton className="h-16 w-full" />
      </InboxEventCard>
    );
  }
  const change = data?.change;
  // A change without a known state is treated like one that could not be read: no lines and no
  // decisions.
  if (!change || change.state === State.UNSPECIFIED) {
    return (
      <InboxEventCard {...frame} attention={false}>
        <p>{t("unavailable")}</p>
        <div>{openOrder}</div>
      </InboxEventCard>
    );
  }

  // The parent's resolved flag hides apply and discard, but not undo, which depends on the state
  // and undoable alone.
  const isReview = change.state === State.REVIEW;
  // An applied change offers either the undo button or, when it is no longer undoable, the note
  // that says why.
  const isApplied = change.state === State.APPLIED;
  const reason = REASONS[change.reviewReason];
  const lines = tourChangeLines(change, { locale, timeZone: DISPLAY_TIME_ZONE, labels: timeWindowLabels(tWindow) });
  return (
    <InboxEventCard
      {...frame}
      attention={isReview && !resolved}
      chip={<InboxEventChip tone={isReview ? "review" : "done"}>{t(CHIPS[change.state])}</InboxEventChip>}
    >
      {isReview && reason && <p className="text-amber-strong">{t(reason)}</p>}
      {isApplied && !change.undoable && <p className="text-trovela-grey">{t("editedSince")}</p>}
      <ul className="flex flex-col gap-2">
        {lines.map(({ key, kind, stopNumber, before, after }) => (
          <li key={key}>
            <p className="text-trovela-grey text-xs">
              {stopNumber === undefined ? t("route") : t("stop", { number: stopNumber })} · {t(KIND_KEYS[kind])}
            </p>
            <p className="tabular-nums">
              <s className="text-trovela-grey">{before || t("none")}</s> → {after || t("none")}
            </p>
          </li>
        ))}
      </ul>
      <div className="flex flex-wrap gap-2">
        {isReview && !resolved && (
          <>
            <Button size="chat" disabled={isBusy} onClick={() => decide("apply")}>
              {t("apply")}
            </Button>
            <Button variant="outline" size="chat" disabled={isBusy} onClick={() => decide("discard")}>
              {t("discard")}
            </Button>
          </>
        )}
        {isApplied && change.undoable && (
          <Button variant="outline" size="chat" disabled={isBusy} onClick={() => decide("undo")}>
            {t("undo")}
          </Button>
        )}
        {openOrder}
      </div>
    </InboxEventCard>
  );
}
