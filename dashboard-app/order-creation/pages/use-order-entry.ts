/*
 * Works out, while an order form is being filled in, which vehicles fit, what they cost and what
 * is still missing, and hands the page the results as one object. The entries come from the form,
 * the stored draft from its own hook, and the prices are worked out from both. A single route
 * issue, found anew on each render, feeds the button's label, the service area message and the
 * place that goOn leads to. goOn checks in a fixed order and, once nothing is missing, saves the
 * draft before it calls onReview.
 */
import { useEffect, useRef, useState } from "react";
import { platformDate } from "#app/runtime";
import { VehicleSelectionSource } from "#sdk/gen/orders/v1/order_pb";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { focusUnread } from "#ui/fields";
import { toast } from "#ui/toast";
import { leadIntoCard } from "../components/frame/order-form-card";
import { focusGoodsProblem, GOODS_CARD_ID } from "../components/goods-card";
import { focusStopAddress } from "../components/stops/stop-focus";
import { shipmentFitHint } from "../components/transport/fit-hint";
import { focusVehicleChoice } from "../components/transport/transport-section";
import { useContactSupport } from "../data/use-contact-support";
import { type OrderType, useOrderFormOptions } from "../data/use-order-form-options";
import { useServiceAreaConfig } from "../data/use-service-area-config";
import { useShipmentLabels } from "../data/use-shipment-labels";
import { useShipmentVehicleFit } from "../data/use-shipment-vehicle-fit";
import type { SiteOrder } from "../facility-slot";
import { focusInternalOrder, INTERNAL_ORDER_CARD_ID } from "../pricing/internal-order-card";
import { useFormPrice } from "../pricing/use-form-price";
import { useInternalOrder } from "../pricing/use-internal-order";
import { useVehiclePrices } from "../pricing/use-vehicle-prices";
import { draftFromForm, type OrderDraftAdditions } from "../rules/form-draft";
import { findRouteIssue, nextFormStep, orderFormError } from "../rules/next-form-step";
import type { ContactSnapshot } from "../rules/order-stop";
import { atPickupSlot } from "../rules/pickup-slot";
import { areGoodsValid, filledShipmentItems } from "../rules/shipment-rows";
import { shipmentItemLabel } from "../rules/shipment-tiles";
import { useOrderDraftStore } from "../state/order-draft-store";
import { useOrderDraft } from "../state/use-order-draft";
import type { usePlaceOrderForm } from "../state/use-place-order-form";

type OrderEntryInput = {
  form: ReturnType<typeof usePlaceOrderForm>;
  orderType: OrderType;
  /** A vehicle type that another page has chosen. */
  vehicleTypeId: string | undefined;
  site: SiteOrder | undefined;
  /** Whom the form names as the one who books, unless it is somebody else. */
  self: ContactSnapshot;
  onReview: () => void;
};

/**
 * Names the toast about the route or the vehicle, so that goOn can take it down once neither is at
 * fault, and the cleanup can when the form closes.
 */
const FORM_TOAST = "order-form";

/** What the main button says when it leads to a stop. A place out of reach is named beside the button anyway. */
const STOP_ERRORS = { missing: "toastInvalidLocations", area: "toastInvalidLocations", outside: undefined } as const;

const SERVICE_AREA_TEXTS = {
  pickup: "serviceAreaUnavailablePickup",
  dropoff: "serviceAreaUnavailableDropoff",
  stop: "serviceAreaUnavailableWaypoint",
} as const;

/** What the platform says to the order as it is typed: vehicles, prices, what does not fit and what comes next. */
export function useOrderEntry({ form, orderType, vehicleTypeId, site, self, onReview }: OrderEntryInput) {
  const t = useTranslations("dashboardPlaceOrder");
  const tNext = useTranslations("transportChoice.nextStep");
  const tArea = useTranslations("book.form");
  const isInternal = orderType === "internal";
  const { stops, goodsProfile, selectedVehicle, setSelectedVehicle } = form;
  const { draft, contextKey, setDraft, updateDraft } = useOrderDraft();
  const locale = useLocale();
  const contactSupport = useContactSupport();
  const shipmentLabels = useShipmentLabels();
  const options = useOrderFormOptions(orderType);
  const { vehicles, categories, internal } = options;
  const vehicleTypeIds = vehicles.map(({ id }) => id);
  const { config: serviceArea } = useServiceAreaConfig(locale);

  const [isFittingVehicle, setFittingVehicle] = useState(false);
  // Turns true when goOn first stops at the goods, and nothing here sets it back.
  const [areGoodsChecked, setGoodsChecked] = useState(false);
  // Keeps the source together with the choice: a pick through the fit hint is saved as
  // RECOMMENDED, any other as MANUAL. Choosing by hand after a hint therefore makes it MANUAL
  // again.
  const selectVehicle = (id: string, source: "user" | "fit" = "user") => {
    setSelectedVehicle(id);
    setFittingVehicle(source === "fit");
  };
  // Depends on the id from outside and not on the current selection. Otherwise each pick in the
  // form would be overwritten by the vehicle that the other page chose.
  useEffect(() => {
    if (vehicleTypeId) setSelectedVehicle(vehicleTypeId);
  }, [vehicleTypeId, setSelectedVehicle]);

  /** What people have to know to find a vehicle: "1 × Piano · 160 × 150 × 70 cm". */
  const describeGoods = () =>
    filledShipmentItems(goodsProfile)
      .map((item) => {
        const { quantity, lengthCm: length, widthCm: width, heightCm: height, unitWeightKg } = item;
        const label = shipmentItemLabel(item, categories, locale, shipmentLabels);
        // All three measures or none: if one is missing or 0, size is falsy and no half-finished
        // text such as "160 × 150" arises.
        const size = length && width && height && `${[length, width, height].join(" × ")} cm`;
        return joinFacts([`${quantity} × ${label}`, size, unitWeightKg && `${unitWeightKg} kg`]);
      })
      .join("\n");

  // An empty vehicle list goes in as undefined, so the fit check is not handed a list of
  // candidates with nothing in it.
  const fit = useShipmentVehicleFit(goodsProfile, {
    categories,
    candidateVehicleTypeIds: vehicles.length > 0 ? vehicleTypeIds : undefined,
    audience: isInternal ? VehicleTypeAudience.FLEET_INTERNAL : VehicleTypeAudience.PLATFORM,
  });
  const fitHint = shipmentFitHint({
    fit,
    selectedVehicle,
    vehicles,
    onSelectVehicle: (id) => selectVehicle(id, "fit"),
    // A fleet asks nobody for a vehicle that it does not have.
    onRequestQuote: isInternal ? undefined : () => contactSupport(describeGoods()),
  });
  const price = useFormPrice(form, draft, { enabled: !isInternal });
  const internalOrder = useInternalOrder(form, draft, internal);
  const vehiclePrices = useVehiclePrices(form, draft, { vehicleTypeIds, enabled: !isInternal });

  const input = { stops, selectedVehicle, availableVehicleTypes: vehicles };
  // Internal orders pass null in place of the platform's service area, just as the platform's
  // prices are switched off for them above.
  const issue = findRouteIssue(stops, isInternal ? null : serviceArea);
  // The index counts from 0 into stops, while the label of the main button counts from 1: an issue
  // at index 1 is announced with the number "2".
  const problemStop = issue && stops[issue.index];
  const { key: nextKey } = nextFormStep(input, issue);

  const isClosed = useRef(false);
  // Sets the flag back on every mount, because React's Strict Mode runs the cleanup and then the
  // effect again on the same ref. Without that, saveDraft would take an open form for a closed
  // one.
  useEffect(() => {
    isClosed.current = false;
    return () => {
      isClosed.current = true;
    };
  }, []);

  // Writes the whole form to the draft while it is open. After it has closed, only the additions
  // are written, and only if the stored draft still shares a stop id with this form; with no
  // draft, or one of other stops, they are dropped.
  function saveDraft(additions: OrderDraftAdditions = {}): void {
    if (isClosed.current) {
      // What arrives only now must not bring back what the form said then: it may be open again, or hold another order.
      const kept = useOrderDraftStore.getState().getDraftForUser(contextKey)?.stops ?? [];
      if (kept.some(({ id }) => stops.some((stop) => stop.id === id))) updateDraft(additions);
      return;
    }
    const vehicle = vehicles.find(({ id }) => id === selectedVehicle);
    const { RECOMMENDED, MANUAL } = VehicleSelectionSource;
    const vehicleSelectionSource = isFittingVehicle ? RECOMMENDED : MANUAL;
    const stopActivities = internal?.stopActivities ?? false;
    // One of name, phone or email is enough to leave the booker alone. If all three are blank,
    // self takes their place, but details already entered are kept.
    const { name, phone, email, details = "" } = draft?.bookerContact ?? {};
    // Later entries win, so the additions come last and can replace any field worked out before
    // them.
    const fields = {
      ...(!(name || phone || email) && { bookerContact: { ...self, details } }),
      ...(isInternal && internalOrder.fields),
      // A slot is booked where it can be seen.
      ...(site && draft?.facilityBookingIntents && { facilityBookingIntents: draft.facilityBookingIntents }),
      ...additions,
    };
    const entered = { ...form, vehicle, vehicleSelectionSource, stopActivities };
    setDraft(atPickupSlot(draftFromForm(entered, draft, platformDate(), fields)));
  }

  // Does nothing on mount; only the returned cleanup acts, so that the toast does not outlive the
  // form it speaks of.
  useEffect(() => () => void toast.dismiss(FORM_TOAST), []);

  /** Leads to what is missing, or on to the review. */
  function goOn(): void {
    // Comes before every other check: if focusUnread reports true, the press ends here, with no
    // toast changed and no draft saved.
    if (isInternal && focusUnread(document.getElementById(INTERNAL_ORDER_CARD_ID))) return;
    // A route issue goes before whatever orderFormError would say. For "outside" the text is
    // undefined, so any earlier toast is dismissed, yet problemStop still leads to the stop.
    const error = issue ? STOP_ERRORS[issue.kind] : orderFormError(input);
    if (error) toast.error(t(error), { id: FORM_TOAST });
    else toast.dismiss(FORM_TOAST);
    // Only the first problem is led to, in the order route, vehicle, goods, internal fields; the
    // next one turns up at the next press. The goods are skipped only where the internal options
    // say that the shipment is not shown.
    if (problemStop) leadIntoCard("order-route", () => focusStopAddress(problemStop.id));
    else if (error) leadIntoCard("order-vehicle", focusVehicleChoice);
    else if ((internal?.shipmentShown ?? true) && !areGoodsValid(goodsProfile)) {
      setGoodsChecked(true);
      leadIntoCard(GOODS_CARD_ID, focusGoodsProblem);
    } else if (isInternal && internalOrder.problem) {
      toast.error(t(internalOrder.problem));
      leadIntoCard(INTERNAL_ORDER_CARD_ID, focusInternalOrder);
    } else {
      // Saved before onReview, so that the draft is up to date when the review begins. A price
      // that is not ready is passed as an explicit null, not left out.
      saveDraft({ quote: price.state.isReady ? price.state.quote : null });
      onReview();
    }
  }

  return {
    options,
    areGoodsChecked,
    fit,
    fitHint,
    selectVehicle,
    price,
    vehiclePrices,
    internalOrder,
    /** Why the platform does not drive this route. */
    routeProblem: issue?.kind === "outside" && problemStop ? tArea(SERVICE_AREA_TEXTS[problemStop.type]) : undefined,
    /** Says what the main button leads to. */
    nextLabel: nextKey === "continue" ? t("continue") : tNext(nextKey, { number: String((issue?.index ?? 0) + 1) }),
    saveDraft,
    goOn,
  };
}
