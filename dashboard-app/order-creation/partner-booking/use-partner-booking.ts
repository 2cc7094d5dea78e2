import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { createDirectedBookingOrder, quoteDirectedBooking } from "#app/order-creation/booking";
import { FLEET_CUSTOMER_LINKS_KEY } from "#app/order-creation/fleet-links";
import { isRefusalForInput } from "#app/orders";
import { DISPLAY_TIME_ZONE, useDashboardPlatform, useSession } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useTimeWindowLabels } from "../components/time-windows/use-time-window-labels";
import { newCreateOrderIntentId } from "../rules/create-order-intent";
import type { OrderDraft } from "../rules/order-draft";
import {
  isPartnerQuoteValid,
  type Partner,
  partnerBookingRequest,
  partnerContact,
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
  reportSuccess(message: string): void;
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

  async function book({ makeWay, reportSuccess }: PlatformOrder): Promise<void> {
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
      const result = await createDirectedBookingOrder(partnerBookingRequest({ ...draft, createIntentId }, terms));
      setState("redirecting");
      await openExternal(new URL(result.kind === "checkout" ? result.checkoutUrl : result.booking.trackingUrl));
      reportSuccess(tConfirm("submitSuccess"));
      // Until its page is open, another press has to find the same booking.
      onBooked();
    } catch (error) {
      const isTurnedAway = ConnectError.from(error).code === Code.PermissionDenied;
      toast.error(isTurnedAway ? t("notTaken", { fleet: partner.fleetName || t("unnamedFleet") }) : t("submitError"));
      // The fleet is offered no longer; what was entered stays.
      if (isTurnedAway) void queryClient.invalidateQueries({ queryKey: FLEET_CUSTOMER_LINKS_KEY });
      setState("idle");
      // What was refused was not booked: the next attempt is a new one.
      if (isRefusalForInput(error)) updateDraft({ createIntentId: newCreateOrderIntentId() });
    } finally {
      isRunning.current = false;
    }
  }

  return { partner, isPriced, isPricing: quote.isLoading, quote, state, book };
}

export type PartnerBooking = ReturnType<typeof usePartnerBooking>;
