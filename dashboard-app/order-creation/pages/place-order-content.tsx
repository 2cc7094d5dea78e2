import { type ReactNode, useEffect, useMemo, useState } from "react";
import { MapContainer, useSession } from "#app/runtime";
import { VehicleSelectionSource } from "#sdk/gen/orders/v1/order_pb";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { BookingLayout } from "../components/frame/booking-layout";
import { InternalReviewBar } from "../components/frame/internal-review-bar";
import { OrderFormLoading } from "../components/frame/order-form-loading";
import { GoodsCard } from "../components/goods-card";
import { NotesCard } from "../components/notes-card";
import { RouteCard } from "../components/route-card";
import { type EditedContact, StopContactEditor } from "../components/stops/stop-contact-editor";
import { focusStopAddress } from "../components/stops/stop-focus";
import { shipmentFitHint } from "../components/transport/fit-hint";
import { focusVehicleChoice } from "../components/transport/transport-section";
import { VehicleCard } from "../components/vehicle-card";
import { useOrderMemory } from "../data/use-known-places";
import { type OrderType, useOrderFormOptions } from "../data/use-order-form-options";
import { useServiceAreaConfig } from "../data/use-service-area-config";
import { useShipmentVehicleFit } from "../data/use-shipment-vehicle-fit";
import { EstimatePanel } from "../pricing/estimate-panel";
import { ExtrasCard } from "../pricing/extras-card";
import { useFormPrice } from "../pricing/use-form-price";
import { useVehiclePrices } from "../pricing/use-vehicle-prices";
import { draftFromForm, type OrderDraftAdditions } from "../rules/form-draft";
import { findRouteIssue, nextFormStep, orderFormError } from "../rules/next-form-step";
import type { OrderStop } from "../rules/order-stop";
import { isStopArea } from "../rules/stop-place";
import { useOrderDraft } from "../state/use-order-draft";
import { usePlaceOrderForm } from "../state/use-place-order-form";
import { PlaceOrderCheckout } from "./place-order-checkout";
import { useReviewStep } from "./use-review-step";

export type PlaceOrderContentProps = {
  /** Path of the workspace's list of orders, where the new order opens. */
  postOrderRedirectPath: string;
  confirmPresentation: "inline" | "overlay";
  /** A business books with this fleet alone. */
  preferredFleetOrganizationId?: string | undefined;
  /** Back and forward lead between form and review. */
  confirmStateInUrl?: boolean;
  confirmQueryParam?: string;
  confirmQueryValue?: string;
  hideMap?: boolean;
  forcedOrderType?: OrderType;
  sourceConversationId?: string | undefined;
  /** A vehicle type that another page has chosen. */
  vehicleTypeId?: string | undefined;
  header: ReactNode;
};

/** One order from the first address to its review. */
export function PlaceOrderContent(props: PlaceOrderContentProps) {
  const form = usePlaceOrderForm();
  const { isHydrated } = useOrderDraft();
  // What is typed before the stored form is there would hide it.
  return form.isHydrated && isHydrated ? <PlaceOrderForm {...props} form={form} /> : <OrderFormLoading />;
}

type PlaceOrderFormProps = PlaceOrderContentProps & { form: ReturnType<typeof usePlaceOrderForm> };

function PlaceOrderForm({
  form,
  postOrderRedirectPath,
  confirmPresentation,
  preferredFleetOrganizationId,
  confirmStateInUrl = false,
  confirmQueryParam = "step",
  confirmQueryValue = "review",
  hideMap = false,
  forcedOrderType = "platform",
  sourceConversationId,
  vehicleTypeId,
  header,
}: PlaceOrderFormProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tNext = useTranslations("transportChoice.nextStep");
  const tArea = useTranslations("book.form");
  const locale = useLocale();
  const user = useSession().data?.user;
  const isInternal = forcedOrderType === "internal";
  const { stops, goodsProfile, selectedVehicle, setSelectedVehicle, setStops } = form;

  const options = useOrderFormOptions(forcedOrderType);
  const { vehicles, categories, internal, internalState } = options;
  const memory = useOrderMemory(forcedOrderType);
  const { config: serviceArea } = useServiceAreaConfig(locale);
  const { draft, setDraft, updateDraft } = useOrderDraft();
  const review = useReviewStep({ inAddress: confirmStateInUrl, name: confirmQueryParam, value: confirmQueryValue });
  const [editedContact, setEditedContact] = useState<EditedContact>();
  const [placedStopId, setPlacedStopId] = useState<string | null>(null);
  const [isFittingVehicle, setFittingVehicle] = useState(false);

  const fit = useShipmentVehicleFit(goodsProfile, {
    categories,
    candidateVehicleTypeIds: vehicles.length > 0 ? vehicles.map(({ id }) => id) : undefined,
    audience: isInternal ? VehicleTypeAudience.FLEET_INTERNAL : VehicleTypeAudience.PLATFORM,
  });
  const selectVehicle = (id: string, source: "user" | "fit") => {
    setSelectedVehicle(id);
    setFittingVehicle(source === "fit");
  };
  useEffect(() => {
    if (vehicleTypeId) setSelectedVehicle(vehicleTypeId);
  }, [vehicleTypeId, setSelectedVehicle]);

  const price = useFormPrice(form, draft, { enabled: !isInternal });
  const vehiclePrices = useVehiclePrices(form, draft, {
    vehicleTypeIds: vehicles.map(({ id }) => id),
    enabled: !isInternal,
  });

  const input = { stops, selectedVehicle, availableVehicleTypes: vehicles };
  const issue = findRouteIssue(stops, isInternal ? null : serviceArea);
  const next = nextFormStep(input, issue);
  const outsideText =
    issue?.kind === "outside" && stops[issue.index]
      ? tArea(SERVICE_AREA_TEXTS[stops[issue.index]?.type ?? "pickup"])
      : undefined;

  function saveDraft(additions: OrderDraftAdditions = {}): void {
    const vehicle = vehicles.find(({ id }) => id === selectedVehicle);
    const vehicleSelectionSource = isFittingVehicle
      ? VehicleSelectionSource.RECOMMENDED
      : VehicleSelectionSource.MANUAL;
    const stopActivities = internal?.stopActivities ?? false;
    setDraft(draftFromForm({ ...form, vehicle, vehicleSelectionSource, stopActivities }, draft, new Date(), additions));
  }

  /** Leads to what is missing, or on to the review. */
  function goOn(): void {
    const error = orderFormError(input);
    if (error) toast.error(t(error));
    const stop = issue && stops[issue.index];
    if (stop) focusStopAddress(stop.id);
    else if (error) focusVehicleChoice();
    else {
      saveDraft({ quote: price.state.isReady ? price.state.quote : null });
      review.open();
    }
  }

  /** An address that is only a town or a street is made exact on the map. */
  function changeStops(changed: OrderStop[]): void {
    setStops(changed);
    const vague = changed.find((stop) => isStopArea(stop) && !stops.includes(stop));
    setPlacedStopId(vague?.id ?? null);
  }

  const hint = shipmentFitHint({
    fit,
    selectedVehicle,
    vehicles,
    onSelectVehicle: (id) => selectVehicle(id, "fit"),
  });
  const mapStops = useMemo(() => stops.map(toMapStop), [stops]);
  const self = { name: user?.name ?? "", phone: user?.phoneNumber ?? "", email: user?.email ?? "" };
  const booker = draft?.bookerContact;

  const checkout = (
    <PlaceOrderCheckout
      open={review.isOpen}
      onOpenChange={review.change}
      postOrderRedirectPath={postOrderRedirectPath}
      orderType={forcedOrderType}
      presentation={confirmPresentation}
      preferredFleetOrganizationId={preferredFleetOrganizationId}
      sourceConversationId={sourceConversationId}
      onEditStopContact={(index, row) => setEditedContact({ index, row })}
    />
  );
  if (review.isOpen && confirmPresentation === "inline" && draft) {
    return (
      <>
        {checkout}
        <StopContactEditor
          edited={editedContact}
          stops={stops}
          activities={internal?.stopActivities ?? false}
          emailField={isInternal}
          onChange={(changed) => {
            setStops(changed);
            updateDraft({ stops: changed });
          }}
          onClose={() => setEditedContact(undefined)}
        />
      </>
    );
  }

  const submitLabel = next.key === "continue" ? t("continue") : nextLabel();
  function nextLabel(): string {
    return next.key === "addStop" || next.key === "changeStop"
      ? tNext(next.key, { number: (issue?.index ?? 0) + 1 })
      : tNext(next.key);
  }

  return (
    <BookingLayout
      panel={hideMap}
      contentClassName={hideMap ? "px-4 py-2" : "px-4 py-6 sm:px-8"}
      {...(!hideMap && {
        map: (
          <MapContainer
            stops={mapStops}
            className="h-full sm:h-full lg:h-full"
            stopPin={{
              stopId: placedStopId,
              onPlace: (id, place) => {
                setStops(stops.map((stop) => (stop.id === id ? atExactSpot(stop, place) : stop)));
                setPlacedStopId(null);
              },
              onCancel: () => setPlacedStopId(null),
            }}
          />
        ),
      })}
      footer={
        isInternal ? (
          <InternalReviewBar
            policyReady={internal !== undefined}
            settingsLoading={internalState.isLoading}
            settingsError={internalState.error}
            onRetrySettings={internalState.retry}
            onReview={goOn}
          />
        ) : (
          <EstimatePanel
            state={price.state}
            error={price.error}
            onRetry={() => price.refresh().catch(() => {})}
            onContinue={goOn}
            actionLabel={submitLabel}
            showNetPrice={postOrderRedirectPath !== PERSONAL_ORDERS}
          />
        )
      }
    >
      {confirmPresentation === "overlay" && checkout}
      {header}
      <div className="flex flex-col gap-3">
        <RouteCard
          form={{ ...form, setStops: changeStops }}
          orderType={forcedOrderType}
          internal={internal}
          places={memory}
          summary={
            price.latest &&
            t("estimateMeta", {
              distance: price.latest.distanceKm.toLocaleString(locale, { maximumFractionDigits: 1 }),
              duration: price.latest.durationMin.toLocaleString(locale, { maximumFractionDigits: 0 }),
            })
          }
          problem={outsideText}
          onPlaceOnMap={hideMap ? undefined : setPlacedStopId}
        />
        {(internal?.shipmentShown ?? true) && (
          <GoodsCard
            categories={categories}
            fleetCatalog={options.fleetCatalog}
            goodsProfile={goodsProfile}
            onGoodsProfileChange={form.setGoodsProfile}
            businessTools={postOrderRedirectPath !== PERSONAL_ORDERS}
            recentGoodsProfiles={memory.recentGoodsProfiles}
            fitHint={hint}
          />
        )}
        <VehicleCard
          vehicles={vehicles}
          summary={fit.isRecommended && !hint ? t("vehicleFits") : undefined}
          renderVehiclePrice={({ id }) => (
            <span className="font-semibold text-sm tabular-nums">{vehiclePrices.get(id)}</span>
          )}
          selectedVehicle={selectedVehicle}
          onVehicleSelect={(id) => selectVehicle(id, "user")}
          isLoadingVehicles={options.isLoadingVehicles}
          vehicleError={options.vehicleError}
          vehicleLayout={options.vehicleLayout}
          onUseFittingVehicle={(id) => selectVehicle(id, "fit")}
          fit={fit}
        />
        <ExtrasCard
          vehicleTypeId={selectedVehicle}
          isInternal={isInternal}
          state={form.extras}
          onChange={form.setExtras}
          waitingFreeMinutes={price.latest?.waitingFreeMinutes}
          waitingTerms={price.latest?.waitingTerms}
        />
        <NotesCard
          notes={draft?.driverNotes ?? ""}
          onNotesChange={(driverNotes) => saveDraft({ driverNotes })}
          booker={{ name: booker?.name ?? "", phone: booker?.phone ?? "", email: booker?.email ?? "" }}
          onBookerChange={(contact) => saveDraft({ bookerContact: { ...contact, details: booker?.details ?? "" } })}
          self={self}
        />
      </div>
    </BookingLayout>
  );
}

export const PERSONAL_ORDERS = "/orders";

const SERVICE_AREA_TEXTS = {
  pickup: "serviceAreaUnavailablePickup",
  dropoff: "serviceAreaUnavailableDropoff",
  stop: "serviceAreaUnavailableWaypoint",
} as const;

const toMapStop = ({ id, type, address, latitude, longitude, locationPrecision }: OrderStop) => ({
  id,
  type,
  address,
  ...(latitude !== undefined && { latitude }),
  ...(longitude !== undefined && { longitude }),
  ...(locationPrecision === "area" && { locationPrecision: "area" as const }),
});

/** A stop whose spot was pointed out on the map. */
function atExactSpot(stop: OrderStop, place: { address: string; latitude: number; longitude: number }): OrderStop {
  const { missingPart: _missingPart, googlePlaceId: _placeId, ...kept } = stop;
  return { ...kept, ...place, locationPrecision: "point" };
}
