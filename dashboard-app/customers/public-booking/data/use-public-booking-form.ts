/*
 * Holds the whole state of one booking and sends it as an order. Stops, goods, vehicle, extras and
 * schedule are kept apart, and on each render validation and the shipment issue are derived anew
 * from them. Submitting checks those results, builds a request, and either stores the finished
 * booking or opens the checkout. The last attempt outlives a failure, so that pressing again can
 * continue it instead of starting another order. A fleet comes either from its booking page or
 * from a direct link with the customer, which decides the call used to create the order.
 */
import { useQuery } from "@tanstack/react-query";
import { useRef, useState } from "react";
import type { FleetBookingPageView } from "#app/customers/booking-pages";
import {
  applyStopOrder,
  defaultGoodsProfile,
  defaultPlaceOrderStops,
  emptyPlaceOrderExtras,
  type OrderStop,
  retypeStops,
  selectedExtraLines,
  shipmentDetailsFromGoods,
  useStopOrderOptimization,
  withExactSpot,
} from "#app/order-creation";
import { createDirectedBookingOrder, createPublicBookingOrder } from "#app/order-creation/booking";
import { platformDate } from "#app/runtime";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { VehicleSelectionSource } from "#sdk/gen/orders/v1/order_pb";
import {
  type BookingAttempt,
  bookingAttempt,
  bookingFailure,
  type SubmitErrorKey,
  type UnsentBooking,
} from "../rules/booking-attempt";
import { findShipmentIssue, type ShipmentIssue, transportRequirementFor } from "../rules/booking-goods";
import { type DirectedFleet, directedBookingPage } from "../rules/booking-target";
import {
  type BookingForm,
  type BookingValidationKey,
  customerTimeZone,
  defaultBookingSchedule,
  EMPTY_BOOKING_FORM,
  isImmediateBookingSchedule,
  normalizeBookingPhone,
  normalizeBookingSchedule,
  trimBookingForm,
  validateBooking,
} from "../rules/public-booking-form";
import { isReorderedByHand, stopPinAfterChange } from "../rules/stop-pin";
import { openCheckout } from "./host-page";
import { publicFleetBookingPageQueryOptions } from "./public-booking-page-query";
import { useFutureSchedule } from "./use-future-schedule";

export type BookingErrorKey =
  SubmitErrorKey | "vehicleRequired" | "shipmentRequired" | "goodsInvalid" | BookingValidationKey;

type PublicBookingOptions = {
  initialBookingPage?: FleetBookingPageView;
  /** Books a fleet that the customer is linked with, in place of the one with the page. */
  directed?: DirectedFleet;
  locale?: string;
  /** Asks for vehicle and goods. */
  includeTransport?: boolean;
  initialForm?: Partial<BookingForm>;
  /** Whether a vague address may ask for its exact spot by itself. */
  autoOpenStopPin?: () => boolean;
};

type AcceptedPrice = { quoteId: string; quotedAmountCents: number };
export type SubmittedBooking = { orderId: string; trackingUrl: string; createdAt: string };

/**
 * As a full Record, this stops compiling when a new kind of shipment issue has no error key.
 */
const ISSUE_ERRORS: Record<ShipmentIssue, BookingErrorKey> = {
  vehicleRequired: "vehicleRequired",
  shipmentRequired: "shipmentRequired",
  invalid: "goodsInvalid",
};

/** One booking on a fleet's page or card, from the first address to the order. */
export function usePublicBookingForm(slug: string, options: PublicBookingOptions = {}) {
  const { initialBookingPage, directed, locale = "", includeTransport = true, initialForm, autoOpenStopPin } = options;
  const loaded = useQuery({
    ...publicFleetBookingPageQueryOptions(slug),
    enabled: !initialBookingPage && !directed,
  });
  // A page that was passed in wins over a directed fleet, and that over the loaded page. It is
  // null while loading and after a failed load, and submit then does nothing.
  const bookingPage = initialBookingPage ?? (directed ? directedBookingPage(directed) : loaded.data) ?? null;

  const [form, setForm] = useState<BookingForm>({ ...EMPTY_BOOKING_FORM, ...initialForm });
  const [stops, setStops] = useState(defaultPlaceOrderStops);
  const [pinned, setPinned] = useState<string | null>(null);
  const [schedule, setSchedule] = useState(() => defaultBookingSchedule(platformDate()));
  const [selectedVehicleTypeId, setSelectedVehicleTypeId] = useState("");
  const [goodsProfile, setGoodsProfile] = useState(defaultGoodsProfile);
  const [extrasState, setExtrasState] = useState(emptyPlaceOrderExtras);
  const [optimizeRoute, setOptimizeRoute] = useState(false);
  const [hasAttemptedSubmit, setAttemptedSubmit] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);
  const [submitErrorKey, setSubmitErrorKey] = useState<BookingErrorKey>();
  const [submittedBooking, setSubmittedBooking] = useState<SubmittedBooking>();
  // State changes only with the next render, so a quick second press would still see isSubmitting
  // as false. The ref locks at once.
  const isRunning = useRef(false);
  const attempt = useRef<BookingAttempt>(undefined);

  // Typed text and addresses count as unsaved work; a vehicle, goods or pickup time alone does
  // not.
  const isTyped = useIsChanged({ form, addresses: stops.map(({ address }) => address) });
  useUnsavedChanges(isTyped && !submittedBooking, isSubmitting);

  const allowsSchedule = bookingPage?.allowScheduledOrders === true;
  useFutureSchedule(schedule, setSchedule, allowsSchedule);
  const optimization = useStopOrderOptimization({
    stops,
    enabled: optimizeRoute,
    // An order that cannot be applied leaves the stops as they are.
    onStopOrderChange: (ids) => setStops((current) => applyStopOrder(current, ids) ?? current),
  });

  function handleStopsChange(next: OrderStop[]): void {
    // A customer who sorts the stops by hand has decided on the order, so optimizing is switched
    // off rather than left to rearrange them. This compares with the stops before the change,
    // which are still the current ones here.
    if (isReorderedByHand(stops, next)) setOptimizeRoute(false);
    const opensItself = autoOpenStopPin?.() ?? false;
    setPinned((current) => stopPinAfterChange(current, { current: stops, next, opensItself }));
    setStops(retypeStops(next));
  }

  function placeStopPin(stopId: string, spot: { address: string; latitude: number; longitude: number }): void {
    // Matches by id and not by position, so the spot still reaches its stop if the order has
    // changed since the pin was opened.
    setStops((current) => current.map((stop) => (stop.id === stopId ? withExactSpot(stop, spot) : stop)));
    setPinned(null);
  }

  // Until the page is there, the form assumes that a vehicle can be selected and that no email is
  // required.
  const requirement = transportRequirementFor(bookingPage?.allowVehicleSelection ?? true);
  const validation = validateBooking({ form, stops, requireCustomerEmail: bookingPage?.requireCustomerEmail ?? false });
  const shipmentIssue = includeTransport
    ? findShipmentIssue(goodsProfile, selectedVehicleTypeId !== "", requirement)
    : undefined;
  const selectedExtras = selectedExtraLines(extrasState);
  // The first stop is the pickup and the last one the dropoff. Both are trimmed, so an address of
  // mere spaces counts as empty.
  const pickupAddress = stops[0]?.address.trim() ?? "";
  const dropoffAddress = stops.at(-1)?.address.trim() ?? "";
  const canContinue = bookingPage !== null && pickupAddress !== "" && dropoffAddress !== "" && !isSubmitting;

  function orderRequest(price: AcceptedPrice | undefined, now: Date): UnsentBooking {
    const { customerName, customerPhone, customerEmail, reference, notes } = trimBookingForm(form);
    // Time has passed since the pickup was chosen, so it is normalized once more against the
    // moment of sending. Writing it back keeps the form showing the pickup that is sent.
    const pickup = normalizeBookingSchedule(schedule, now);
    if (allowsSchedule) setSchedule(pickup);
    // This id decides more than the vehicle: when it is empty, the source is UNSPECIFIED and
    // neither the price nor the extras go into the request.
    const vehicleTypeId = includeTransport && requirement.vehicleRequired ? selectedVehicleTypeId : "";
    const shipmentDetails = includeTransport ? shipmentDetailsFromGoods(goodsProfile) : undefined;
    const { MANUAL, UNSPECIFIED } = VehicleSelectionSource;
    // Optional fields are left out when empty instead of being sent as empty strings. A phone
    // number that cannot be normalized goes out as it was typed.
    return {
      customerName,
      customerPhone: normalizeBookingPhone(customerPhone) ?? customerPhone,
      ...(customerEmail && { customerEmail }),
      stops,
      vehicleTypeId,
      vehicleSelectionSource: vehicleTypeId ? MANUAL : UNSPECIFIED,
      ...(shipmentDetails && { shipmentDetails }),
      ...(reference && { reference }),
      ...(allowsSchedule && {
        requestedPickupDate: pickup.scheduledDate,
        requestedPickupTime: pickup.selectedTime,
      }),
      customerTimezone: customerTimeZone(),
      ...(notes && { notes }),
      ...(locale && { locale }),
      ...(vehicleTypeId && { ...price, extras: selectedExtras }),
    };
  }

  /** Sends the booking. Answers whether it went through, or goes on at the checkout. */
  async function submit({ quote }: { quote?: AcceptedPrice | undefined } = {}): Promise<boolean> {
    // Without a page or during a running submit, the press is dropped and no error is shown or
    // cleared.
    if (!bookingPage || isRunning.current) return false;
    setAttemptedSubmit(true);
    setSubmitErrorKey(undefined);
    // Errors in the form and the stops come before those of the shipment. Returning here happens
    // before the lock is set, so nothing has to be released.
    const problem = validation.firstErrorKey ?? (shipmentIssue && ISSUE_ERRORS[shipmentIssue]);
    if (problem) {
      setSubmitErrorKey(problem);
      return false;
    }
    isRunning.current = true;
    setSubmitting(true);
    try {
      // A single instant serves the whole attempt, so the test for an immediate pickup and the
      // normalized schedule cannot fall on two sides of a minute.
      const now = platformDate();
      const isImmediate = !allowsSchedule || isImmediateBookingSchedule(schedule, now);
      const request = orderRequest(quote, now);
      const newKey = () => crypto.randomUUID();
      const current = bookingAttempt(attempt.current, { request, isImmediate, now, newKey });
      // Kept before the call, so that an attempt whose answer gets lost is still known at the next
      // press.
      attempt.current = current;
      const sent = current.request;
      const result = directed
        ? await createDirectedBookingOrder({ ...sent, fleetOrganizationId: directed.fleetOrganizationId })
        : await createPublicBookingOrder(slug, sent);
      // Pressed once more, the same booking leads to the checkout that is open already.
      attempt.current = result.kind === "checkout" ? { ...current, expiresAt: result.expiresAt } : undefined;
      // On the way to the checkout, submittedBooking stays unset: the form remains in place and no
      // confirmation is drawn, although the answer is true.
      if (result.kind === "checkout") openCheckout(result.checkoutUrl);
      else setSubmittedBooking(result.booking);
      return true;
    } catch (error) {
      const { key, isRefused } = bookingFailure(error);
      // A refused booking is over and the next press starts afresh. After other failures the
      // attempt stays, as the order may have arrived.
      if (isRefused) attempt.current = undefined;
      setSubmitErrorKey(key);
      return false;
    } finally {
      // Runs after success, checkout and failure alike; without it, one failed call would block
      // the form for good.
      isRunning.current = false;
      setSubmitting(false);
    }
  }

  function resetForNewBooking(): void {
    setSubmittedBooking(undefined);
    setSubmitErrorKey(undefined);
    setAttemptedSubmit(false);
    setForm(EMPTY_BOOKING_FORM);
    setStops(defaultPlaceOrderStops());
    setSelectedVehicleTypeId("");
    setGoodsProfile(defaultGoodsProfile());
    setExtrasState(emptyPlaceOrderExtras());
    // Worked out anew, because the default from when the page was opened may lie in the past by
    // now.
    setSchedule(defaultBookingSchedule(platformDate()));
    setOptimizeRoute(false);
    setPinned(null);
  }

  // The flags grow stricter along the way. canContinue needs a page, both end addresses and no
  // running submit; routeReady also needs a route without errors; canSubmit needs the whole form
  // and the shipment in order. Where a vehicle is required, transportStepComplete fails on a
  // missing vehicle alone, so other goods problems show up later, at submitting.
  return {
    bookingPage,
    isLoading: bookingPage === null && loaded.isLoading,
    loadError: bookingPage === null && !loaded.isLoading,
    form,
    updateForm: (field: keyof BookingForm, value: string) => setForm((current) => ({ ...current, [field]: value })),
    stops,
    handleStopsChange,
    pickupAddress,
    dropoffAddress,
    pinStopId: stops.some(({ id }) => id === pinned) ? pinned : null,
    openStopPin: setPinned,
    closeStopPin: () => setPinned(null),
    placeStopPin,
    schedule,
    setSchedule,
    selectedVehicleTypeId,
    /** Extras belong to a vehicle type. */
    handleVehicleTypeSelect(id: string) {
      setSelectedVehicleTypeId(id);
      // Choosing the same vehicle again keeps its extras.
      if (id !== selectedVehicleTypeId) setExtrasState(emptyPlaceOrderExtras());
    },
    goodsProfile,
    setGoodsProfile,
    transportRequirement: requirement,
    shipmentIssue,
    transportStepComplete: requirement.vehicleRequired ? shipmentIssue !== "vehicleRequired" : !shipmentIssue,
    extrasState,
    setExtrasState,
    selectedExtras,
    optimizeRoute,
    setOptimizeRoute,
    routeOptimization: optimization,
    validation,
    canContinue,
    routeReady: canContinue && validation.routeTarget === undefined,
    canSubmit: bookingPage !== null && validation.ok && !shipmentIssue && !isSubmitting,
    hasAttemptedSubmit,
    isSubmitting,
    submitErrorKey,
    submittedBooking,
    submit,
    resetForNewBooking,
  };
}

export type PublicBooking = ReturnType<typeof usePublicBookingForm>;
