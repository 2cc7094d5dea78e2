import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import {
  createDirectedBookingOrder,
  type FleetBookingOrderResult,
  quoteDirectedBooking,
} from "#app/order-creation/booking";
import { MY_LINKED_FLEETS_KEY } from "#app/order-creation/fleet-links";
import { formatOrderReference, isRefusalForInput, orderOfAttempt, orderRefusalReason } from "#app/orders";
import { DISPLAY_TIME_ZONE, platformDate, platformNow, useDashboardPlatform, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useLocale, useTranslations } from "#ui/environment";
import { type ToastOptions, toast } from "#ui/toast";
import { useTimeWindowLabels } from "../components/time-windows/use-time-window-labels";
import { dismissUnopenedOrder, UNOPENED_TOAST } from "../payment/use-unopened-order";
import { newCreateOrderIntentId } from "../rules/create-order-intent";
import type { OrderDraft } from "../rules/order-draft";
import { isSoonestPickup } from "../rules/pickup-schedule";
import { findPartnerBooking } from "./find-partner-booking";
import {
  isPartnerQuoteValid,
  type Partner,
  partnerBookingRequest,
  partnerContact,
  partnerRequestDigest,
  partnerRoute,
} from "./partner-request";

const QUOTE_STALE_MS = 60_000;

type PartnerBookingOptions = {
  /** Nobody while the order goes to the platform. */
  partner: Partner | undefined;
  draft: OrderDraft;
  updateDraft: (patch: Partial<OrderDraft>) => void;
  onBooked: () => void;
};

/** What the submission to the platform does for a booking with a fleet. */
type PlatformOrder = {
  /** Settles what was begun for the platform, and names the intent to go on with. */
  makeWay(): Promise<string | undefined>;
  reportSuccess(message: string, options?: ToastOptions): void;
  /** Leads from the form to an order that is placed. */
  openPlaced(orderId: string): Promise<void>;
  /** Says that another order from this form was placed before, and leads there. */
  showEarlier(orderId: string | undefined): Promise<void>;
};

type Booking = {
  order: OrderDraft;
  request: ReturnType<typeof partnerBookingRequest>;
  /** Nothing else went to the fleet under this intent before. */
  isSame: boolean;
};

/** Books an order with a fleet whose customer one is, at that fleet's own price. */
export function usePartnerBooking({ partner, draft, updateDraft, onBooked }: PartnerBookingOptions) {
  const t = useTranslations("businessCarriers.checkout");
  const tConfirm = useTranslations("dashboardOrderConfirm");
  const queryClient = useQueryClient();
  const locale = useLocale();
  const labels = useTimeWindowLabels();
  const { openExternal } = useDashboardPlatform();
  const user = useSession().data?.user;
  const [state, setState] = useState<"idle" | "submitting" | "redirecting">("idle");
  const isRunning = useRef(false);
  const fleetId = partner?.fleetOrganizationId ?? "";
  const route = partnerRoute(draft);
  const isPriced = partner !== undefined && partner.bookingSettings.quoteMode !== "off";
  const quote = useQuery({
    queryKey: ["directed-booking-quote", fleetId, route],
    queryFn: async ({ signal }) => {
      try {
        return await quoteDirectedBooking(fleetId, route, { signal });
      } catch (error) {
        // The fleet has no price for this transport.
        if (ConnectError.from(error).code === Code.NotFound) return null;
        throw error;
      }
    },
    enabled: isPriced,
    staleTime: QUOTE_STALE_MS,
    retry: false,
    meta: { silent: true },
  });

  const { mutateAsync: send } = useChange({
    send: ({ request }: Booking) => createDirectedBookingOrder(request),
    // Under the same key, another price is refused though the fleet has the booking: the list of orders tells.
    ifUnanswered: async ({ order, isSame }): Promise<FleetBookingOrderResult | undefined> => {
      const found = isSame && (await findPartnerBooking(order));
      if (!found) return undefined;
      return { kind: "booking", booking: { orderId: found.id, trackingUrl: "", createdAt: "" } };
    },
  });

  /** Opens the fleet's page. Where that fails, it is booked all the same, and a button leads there. */
  async function openPage(result: FleetBookingOrderResult, reportSuccess: PlatformOrder["reportSuccess"]) {
    const isCheckout = result.kind === "checkout";
    try {
      await openExternal(new URL(isCheckout ? result.checkoutUrl : result.booking.trackingUrl));
      reportSuccess(tConfirm("submitSuccess"));
    } catch {
      const open = () => {
        dismissUnopenedOrder();
        void openPage(result, reportSuccess);
      };
      reportSuccess(tConfirm("submitSuccess"), {
        id: UNOPENED_TOAST,
        description: isCheckout ? undefined : formatOrderReference(result.booking.orderId),
        duration: 0,
        actionProps: {
          children: tConfirm(isCheckout ? "payment.openAgain" : "externalTourExistsOpen"),
          onClick: open,
        },
      });
    }
  }

  async function book({ makeWay, reportSuccess, openPlaced, showEarlier }: PlatformOrder): Promise<void> {
    if (!partner || isRunning.current) return;
    // Nobody books at a price that he has not seen.
    if (isPriced && quote.data === undefined) return void quote.refetch({ cancelRefetch: false });
    const customer = { name: user?.name ?? "", email: user?.email ?? "" };
    const { name, phone } = partnerContact(draft, customer);
    if (!name || !phone) return void toast.error(t("contactRequired"));
    if (quote.data && !isPartnerQuoteValid(quote.data)) {
      toast.error(tConfirm("quoteExpired"));
      return void quote.refetch();
    }
    isRunning.current = true;
    setState("submitting");
    try {
      const createIntentId = await makeWay();
      if (!createIntentId) return setState("idle");
      const terms = {
        partner,
        user: customer,
        quote: quote.data ?? undefined,
        locale,
        labels,
        timeZone: DISPLAY_TIME_ZONE,
      };
      const request = partnerBookingRequest({ ...draft, createIntentId }, terms);
      const isSoonest = isSoonestPickup(new Date(draft.scheduledAt), platformDate());
      const digest = await partnerRequestDigest(request, { isSoonest });
      const { partnerAttempt: last } = draft;
      const partnerAttempt =
        last?.createIntentId === createIntentId ? last : { createIntentId, sentAtMs: platformNow(), digest };
      const order = { ...draft, createIntentId, partnerAttempt };
      updateDraft({ partnerAttempt });
      const result = await send({ order, request, isSame: partnerAttempt.digest === digest });
      setState("redirecting");
      if (result.kind === "booking" && !result.booking.trackingUrl) {
        reportSuccess(tConfirm("submitSuccess"));
        return await openPlaced(result.booking.orderId);
      }
      await openPage(result, reportSuccess);
      // Until its page is open, another press has to find the same booking.
      onBooked();
    } catch (error) {
      if (orderRefusalReason(error) === "idempotency_key_reused") {
        // The fleet has another order from this form, whose answer was lost.
        setState("redirecting");
        await showEarlier(orderOfAttempt(error));
        return setState("idle");
      }
      setState("idle");
      const isTurnedAway = ConnectError.from(error).code === Code.PermissionDenied;
      toast.error(isTurnedAway ? t("notTaken", { fleet: partner.fleetName || t("unnamedFleet") }) : t("submitError"));
      // The fleet is offered no longer; what was entered stays.
      if (isTurnedAway) void queryClient.invalidateQueries({ queryKey: MY_LINKED_FLEETS_KEY });
      // What was refused was not booked: the next attempt is a new one.
      if (isRefusalForInput(error)) updateDraft({ createIntentId: newCreateOrderIntentId() });
    } finally {
      isRunning.current = false;
    }
  }

  return { partner, isPriced, isPricing: quote.isLoading, quote, state, book };
}

export type PartnerBooking = ReturnType<typeof usePartnerBooking>;
