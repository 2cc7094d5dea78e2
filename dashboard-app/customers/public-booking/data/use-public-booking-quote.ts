import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { isStopLocated, type OrderStop, type selectedExtraLines } from "#app/order-creation";
import {
  type BookingQuoteMode,
  type FleetBookingQuote,
  quoteDirectedBooking,
  quotePublicBooking,
} from "#app/order-creation/booking";
import { classifyClientError, platformNow, useDebouncedValue } from "#app/runtime";
import { type BookingTarget, bookingTargetId } from "../rules/booking-target";

const SETTLE_MS = 400;
const FRESH_MS = 60_000;

type BookingQuoteInput = {
  target: BookingTarget;
  quoteMode: BookingQuoteMode;
  allowVehicleSelection: boolean;
  stops: readonly OrderStop[];
  selectedVehicleTypeId: string;
  selectedExtras: ReturnType<typeof selectedExtraLines>;
};

export type BookingQuoteState = {
  /** The fleet names prices on its page. */
  enabled: boolean;
  /** All is known that a price depends on. */
  ready: boolean;
  quote: FleetBookingQuote | undefined;
  isLoading: boolean;
  errorKind: "none" | "unavailable" | "transient";
  retry: () => void;
};

/** The fleet's price for the booking as it is entered. It follows each change as soon as the customer pauses. */
export function usePublicBookingQuote(input: BookingQuoteInput): BookingQuoteState {
  const { target, quoteMode, allowVehicleSelection, selectedExtras } = input;
  const vehicleTypeId = allowVehicleSelection ? input.selectedVehicleTypeId : "";
  // Stops on the way that are still empty are no part of the order. Who waits at a stop costs nothing.
  const isEnd = (index: number) => index === 0 || index === input.stops.length - 1;
  const route = input.stops.filter(({ address }, index) => address.trim() || isEnd(index));
  const stops = route.map(({ address, latitude, longitude }) => ({ address, latitude, longitude }));
  const enabled = allowVehicleSelection && quoteMode !== "off" && bookingTargetId(target) !== "";
  const ready = enabled && vehicleTypeId !== "" && route.length >= 2 && route.every(isStopLocated);

  const request = { stops, vehicleTypeId, extras: selectedExtras };
  const kind = "slug" in target ? "public-booking-quote" : "directed-booking-quote";
  const queryKey = [kind, bookingTargetId(target), request] as const;
  const key = JSON.stringify(queryKey);
  const isSettled = useDebouncedValue(key, SETTLE_MS) === key;
  const query = useQuery({
    queryKey,
    queryFn: async ({ signal }) => {
      try {
        const quote = await ("slug" in target
          ? quotePublicBooking(target.slug, request, { signal })
          : quoteDirectedBooking(target.fleetOrganizationId, request, { signal }));
        return { ...quote, validForMs: validityMs(quote) };
      } catch (error) {
        // The fleet has no price for this transport.
        if (ConnectError.from(error).code === Code.NotFound) return null;
        throw error;
      }
    },
    enabled: ready && isSettled,
    staleTime: FRESH_MS,
    // A price that runs out while the customer is still typing is asked for anew.
    refetchInterval: ({ state }) => !state.error && (state.data?.validForMs ?? false),
    retry: false,
    meta: { silent: true },
  });

  const isCurrent = ready && isSettled;
  const errorKind = classifyClientError(query.error) === "transient" ? "transient" : "unavailable";
  return {
    enabled,
    ready,
    quote: isCurrent && !query.error ? (query.data ?? undefined) : undefined,
    isLoading: ready && (!isSettled || query.isPending || query.isFetching),
    errorKind: isCurrent && query.error ? errorKind : "none",
    retry: () => void (isCurrent && query.refetch()),
  };
}

/** How long a price holds that has just come. One that is about to run out must not make it ask without end. */
const validityMs = ({ validUntil }: FleetBookingQuote): number | false =>
  validUntil ? Math.max(Date.parse(validUntil) - platformNow(), FRESH_MS) : false;
