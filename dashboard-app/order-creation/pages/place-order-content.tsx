/*
 * Builds the page that takes an order from its addresses to its review, for personal, business and
 * fleet-internal orders. The outer component waits until the stored form and draft are loaded,
 * then mounts the inner one, which gathers form, draft, prices and options from hooks and spreads
 * them over the cards. What the cards change goes back into the form or the draft. The footer's
 * button calls entry.goOn, and useOrderEntry is given openReview as its way to the review, which
 * either replaces the form or lies over it.
 */
import { type ReactNode, useState } from "react";
import { hasValidCoordinates, platformDate, useActiveOrganization, useSession } from "#app/runtime";
import { seriesStartDate } from "#app/tours/series/rules";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { BookingLayout } from "../components/frame/booking-layout";
import { InternalReviewBar } from "../components/frame/internal-review-bar";
import { OrderFormLoading } from "../components/frame/order-form-loading";
import { OrderStep } from "../components/frame/order-step";
import { GoodsCard } from "../components/goods-card";
import { NotesCard } from "../components/notes-card";
import { LateOrderRepeatPicker } from "../components/order-repeat";
import { OrderRouteMap } from "../components/order-route-map";
import { OrderingPartyCard } from "../components/ordering-party-card";
import { RouteCard } from "../components/route-card";
import { type EditedContact, StopContactEditor, type StopContactFields } from "../components/stops/stop-contact-editor";
import { usePickupContactPrefill } from "../components/stops/use-pickup-contact-prefill";
import { VehicleCard } from "../components/vehicle-card";
import { useOrderMemory } from "../data/use-known-places";
import { useVehicleExtras } from "../data/use-offered-extras";
import type { OrderType } from "../data/use-order-form-options";
import { useDispatchChoice } from "../dispatch-choice";
import { SiteAddress, type SiteOrder } from "../facility-slot";
import { ImportAddressesMenu } from "../import/import-addresses-menu";
import { useRouteImport } from "../import/use-route-import";
import { dismissUnopenedOrder, useUnopenedOrder } from "../payment/use-unopened-order";
import { EstimatePanel } from "../pricing/estimate-panel";
import { ExtrasCard } from "../pricing/extras-card";
import { InternalOrderCard } from "../pricing/internal-order-card";
import { InternalPriceSummary } from "../pricing/internal-price-summary";
import { OrderPapersCard, UploadingPapers } from "../proof/order-papers-card";
import { OrderUnderWay } from "../review/order-under-way";
import { enteredPickup, firstContact } from "../rules/form-draft";
import { orderSeriesBlocker } from "../rules/order-repetition";
import type { OrderStop } from "../rules/order-stop";
import { isStopArea } from "../rules/stop-place";
import { useUploads } from "../state/uploads";
import { useOrderDraft } from "../state/use-order-draft";
import { usePlaceOrderForm } from "../state/use-place-order-form";
import { PlaceOrderCheckout } from "./place-order-checkout";
import { useOrderEntry } from "./use-order-entry";
import { useReviewStep } from "./use-review-step";

/**
 * Only the path, the presentation and the header must be given. Left alone, the rest yields a
 * platform order with a map and without a loading site.
 */
export type PlaceOrderContentProps = {
  /** Path of the workspace's list of orders, where the new order opens. */
  postOrderRedirectPath: string;
  /**
   * With "inline" the review takes the place of the whole form; with "overlay" the form stays and
   * the checkout is rendered inside it.
   */
  confirmPresentation: "inline" | "overlay";
  /** A business books with this fleet alone. */
  preferredFleetOrganizationId?: string | undefined;
  /** Back and forward lead between form and review. */
  confirmStateInUrl?: boolean;
  confirmQueryParam?: string;
  confirmQueryValue?: string;
  hideMap?: boolean;
  /**
   * Without it the order is a platform order. "internal" brings the fleet's own cards and review
   * bar, offers PDF import and leaves out platform prices and the prefilled pickup contact.
   */
  forcedOrderType?: OrderType;
  sourceConversationId?: string | undefined;
  /** A vehicle type that another page has chosen. */
  vehicleTypeId?: string | undefined;
  /** The loading site for which the order is placed. */
  site?: SiteOrder | undefined;
  /**
   * If it is empty, the import menu moves from beside the header into the route card.
   */
  header: ReactNode;
  /** Closes the form, where it stands beside another page. */
  onClose?: () => void;
};

/** One order from the first address to its review. */
export function PlaceOrderContent(props: PlaceOrderContentProps) {
  // Read here and handed down as a prop, so that the readiness check and the form below work on
  // the same state.
  const form = usePlaceOrderForm();
  const { isHydrated, contextKey } = useOrderDraft();
  // What is typed before the stored form is there would hide it.
  const isReady = form.isHydrated && isHydrated;
  const { forcedOrderType = "platform", postOrderRedirectPath } = props;
  // Gets no key until both stores are loaded, so the hook can tell an order that is not ready from
  // one that is.
  const emptied = useUnopenedOrder(isReady ? contextKey : undefined, {
    isInternal: forcedOrderType === "internal",
    postOrderRedirectPath,
  });
  // A changed `emptied` gives the form a new key, and React then mounts it afresh. That drops its
  // local state, such as the contact being edited or the stop being placed on the map, which would
  // otherwise refer to stops that are gone.
  return isReady ? <PlaceOrderForm key={emptied} {...props} form={form} /> : <OrderFormLoading />;
}

type PlaceOrderFormProps = PlaceOrderContentProps & { form: ReturnType<typeof usePlaceOrderForm> };

/**
 * Shows one of three views: the inline review, a placeholder while the placed order's page is
 * loading, or the form with its map and footer. The hooks all run before the first return, so
 * switching between views keeps local state such as `isLeaving`.
 */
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
  site,
  header,
  onClose,
}: PlaceOrderFormProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tChoice = useTranslations("dispatchChoice");
  const locale = useLocale();
  const session = useSession().data;
  const user = session?.user;
  const fleet = useActiveOrganization().data;
  const isInternal = forcedOrderType === "internal";
  // Any path other than the personal list of orders counts as a business. This decides on net
  // prices, the choice of partner fleets, the goods tools and the extra contact fields.
  const isBusiness = postOrderRedirectPath !== PERSONAL_ORDERS;
  const { stops, selectedVehicle, setStops, updateStops } = form;
  const { draft, contextKey, updateDraft } = useOrderDraft();
  const memory = useOrderMemory(forcedOrderType);
  const review = useReviewStep({ inAddress: confirmStateInUrl, name: confirmQueryParam, value: confirmQueryValue });
  // Missing profile data becomes empty strings, so the contact fields can be filled and compared
  // without checks for undefined.
  const self = { name: user?.name ?? "", phone: user?.phoneNumber ?? "", email: user?.email ?? "" };
  // Handed to useOrderEntry, which lets the footer's button reach the review without knowing how
  // its state is kept.
  function openReview(): void {
    dismissUnopenedOrder();
    review.open();
  }
  const entry = useOrderEntry({ form, orderType: forcedOrderType, vehicleTypeId, site, self, onReview: openReview });
  const { options, price, saveDraft } = entry;
  const { internal, internalState } = options;
  // Extras from the catalog matter only to the estimate panel, which internal orders don't show,
  // so these pass null instead of a vehicle.
  const catalogExtras = useVehicleExtras(isInternal ? null : selectedVehicle).data;
  // A fleet whose customer one is has prices of its own, which the review shows.
  const { partner, isLoading: isCarrierOpen } = useDispatchChoice({
    draft: { ...draft, vehicleTypeId: selectedVehicle },
    organizationId: session?.session.activeOrganizationId ?? "",
    preferredFleetOrganizationId,
    enabled: isBusiness && !isInternal,
    withPartners: true,
  });
  // As long as it is open whether a partner carries the order, no platform price is shown, since
  // it might have to be taken back a moment later.
  const isAtPlatformPrice = !partner && !isCarrierOpen;
  // Stands in for the price state when the platform price doesn't apply: "incomplete" with a known
  // partner, which lets the panel show the partner hint, and "loading" while the choice is still
  // open. If the price itself is incomplete, the footer shows that state first, whatever the
  // partner.
  const openState = { kind: partner ? "incomplete" : "loading", isReady: false } as const;
  usePickupContactPrefill({
    updateStops,
    pastOrders: memory.orders,
    session: self,
    // The customers of a fleet differ from order to order.
    enabled: !isInternal && memory.isLoaded,
  });
  // Set from a row of the review by its index and element; undefined means that no contact is
  // being edited.
  const [editedContact, setEditedContact] = useState<EditedContact>();
  // Shared between the map and the route card: either can set the stop that is to be placed, and
  // null means none.
  const [placedStopId, setPlacedStopId] = useState<string | null>(null);
  // Reported by the map. Until it says so, or when the map is hidden, the route card gets no
  // handler for placing stops.
  const [canPlaceStops, setCanPlaceStops] = useState(false);
  // True only while the submit state is "redirecting". Together with an empty draft it tells a
  // placed order from a form that never had one.
  const [isLeaving, setLeaving] = useState(false);
  // Kept per draft key outside this component, so the flag survives a new mount of the form. While
  // it is set, the internal review bar is disabled.
  const isUploading = useUploads((uploads) => uploads[contextKey]) ?? false;

  /** An address that is only a town or a street is made exact on the map. */
  function changeStops(changed: OrderStop[]): void {
    dismissUnopenedOrder();
    setStops(changed);
    // Compares by object, not by content: a stop counts as changed when it isn't one of the
    // current objects. If the first of three stops is vague but untouched and the second is edited
    // to a mere town, the second is picked. With several new vague stops the first wins, and with
    // none an earlier selection is cleared.
    const vague = changed.find((stop) => isStopArea(stop) && !stops.includes(stop));
    setPlacedStopId(vague?.id ?? null);
  }

  // Imported stops go through changeStops, so a vague address from a list is offered for placing
  // on the map just like a typed one. The fleet is given only for internal orders, and an empty
  // organization id becomes undefined, which turns PDF import off.
  const routeImport = useRouteImport({
    stops,
    setStops: changeStops,
    fleetId: isInternal ? session?.session.activeOrganizationId || undefined : undefined,
    onClose,
  });

  const tour = draft?.externalTmsReference;
  const hasNotices = isInternal || isBusiness;
  // Used by the route card in the form and by the editor in the review, so that a contact has the
  // same fields in both. The tour field exists only while the draft carries a reference, because
  // `tour &&` leaves it out for an empty one.
  const contactFields: StopContactFields = {
    activities: internal?.stopActivities ?? false,
    emailField: hasNotices,
    directoryId: isInternal ? entry.internalOrder.organizationId : undefined,
    stopCustomers: internal?.stopCustomers ?? false,
    orderCustomer: hasNotices
      ? {
          orderAccountId: draft?.crmContext?.crmAccountId,
          orderAccountName: draft?.crmContext?.crmAccountDisplayName,
        }
      : undefined,
    tour: tour && {
      reference: tour,
      onChange: (externalTmsReference) => updateDraft({ externalTmsReference }),
    },
  };

  // Built once and placed by the presentation: alone in the order step when inline, inside the
  // form's layout as an overlay.
  const checkout = (
    <PlaceOrderCheckout
      open={review.isOpen}
      onOpenChange={review.change}
      postOrderRedirectPath={postOrderRedirectPath}
      orderType={forcedOrderType}
      presentation={confirmPresentation}
      preferredFleetOrganizationId={preferredFleetOrganizationId}
      sourceConversationId={sourceConversationId}
      site={site}
      onSubmitStateChange={(state) => setLeaving(state === "redirecting")}
      onEditStopContact={(index, row) => setEditedContact({ index, row })}
    />
  );
  // An inline review has to be settled before the form is returned. With a draft it is shown,
  // without one but while leaving a placeholder appears, and otherwise the code falls through to
  // the form.
  const isReviewed = review.isOpen && confirmPresentation === "inline";
  if (isReviewed && isLeaving && !draft) {
    // The order is placed and its form empty, and its page is not there yet.
    return (
      <OrderStep name="review">
        <OrderUnderWay className="h-full min-h-60" />
      </OrderStep>
    );
  }
  if (isReviewed && draft) {
    return (
      <OrderStep name="review">
        {checkout}
        <StopContactEditor
          edited={editedContact}
          {...contactFields}
          stops={stops}
          onChange={(changed) => {
            // Both copies must change together. The review shows the draft, while the form keeps
            // its own stops for when the user goes back. The order's contact is derived from the
            // stops, so it is worked out anew from the same list. The plain setStops is used
            // because a changed contact needs no placing on the map.
            setStops(changed);
            updateDraft({ stops: changed, contact: firstContact(changed) });
          }}
          onClose={() => setEditedContact(undefined)}
        />
      </OrderStep>
    );
  }

  // Stays undefined until there is a price, and the route card then has no summary. Distance keeps
  // at most one decimal and duration none, so 12.34 km and 17.6 minutes read 12.3 and 18 in
  // English.
  const routeSummary = price.latest && {
    distance: price.latest.distanceKm.toLocaleString(locale, { maximumFractionDigits: 1 }),
    duration: price.latest.durationMin.toLocaleString(locale, { maximumFractionDigits: 0 }),
  };
  // One element with two possible places: beside the header, or among the route card's actions
  // when there is no header.
  const importMenu = <ImportAddressesMenu {...routeImport.menu} />;
  // The booker as the draft has it, with blanks for what is missing. `details` is taken along
  // because the notes card's contact is written back together with it, and a change of name would
  // otherwise lose it.
  const { name = "", phone = "", email = "", details = "" } = draft?.bookerContact ?? {};
  // The route card gets the form with changeStops in place of setStops, whereas the map gets the
  // plain one. Stops moved on the map are therefore not searched for vague addresses, and the map
  // reports through onPlace itself which stop is being placed.
  return (
    <OrderStep name="form">
      <BookingLayout
        panel={hideMap}
        contentClassName={hideMap ? "px-4 py-2" : "px-4 py-6 sm:px-8"}
        {...(!hideMap && {
          map: (
            <OrderRouteMap
              stops={stops}
              onChange={setStops}
              placedStopId={placedStopId}
              onPlace={setPlacedStopId}
              onPlaceSupportChange={setCanPlaceStops}
            />
          ),
        })}
        isMapEmpty={!stops.some(hasValidCoordinates)}
        footer={
          isInternal ? (
            <InternalReviewBar
              policyReady={internal !== undefined}
              settingsLoading={internalState.isLoading}
              settingsError={internalState.error}
              onRetrySettings={internalState.retry}
              onReview={entry.goOn}
              disabled={isUploading}
            >
              {isUploading ? (
                <UploadingPapers />
              ) : (
                internal?.pricingVisible && <InternalPriceSummary price={entry.internalOrder.price} />
              )}
            </InternalReviewBar>
          ) : (
            <EstimatePanel
              state={isAtPlatformPrice || price.state.kind === "incomplete" ? price.state : openState}
              incompleteHint={partner && joinFacts([partner.fleetName, tChoice("partnerSelectedHint")])}
              error={price.error}
              onRetry={() => price.refresh().catch(() => {})}
              onContinue={entry.goOn}
              actionLabel={entry.nextLabel}
              showNetPrice={isBusiness}
              catalogExtras={catalogExtras}
            />
          )
        }
      >
        {confirmPresentation === "overlay" && checkout}
        {header && (
          <div className="flex items-start justify-between gap-3">
            {header}
            {importMenu}
          </div>
        )}
        {site && (
          <SiteAddress
            site={site}
            stops={stops}
            updateStops={updateStops}
            onAway={() => draft?.facilityBookingIntents?.length && updateDraft({ facilityBookingIntents: [] })}
          />
        )}
        <div
          {...routeImport.dropTarget.targetProps}
          className={cn(
            "flex flex-col gap-3 rounded-2xl",
            routeImport.dropTarget.dragging && "outline-2 outline-trovela-blue outline-dashed outline-offset-4",
          )}
        >
          <RouteCard
            form={{ ...form, setStops: changeStops }}
            orderType={forcedOrderType}
            internal={internal}
            places={memory}
            summary={routeSummary && t("estimateMeta", routeSummary)}
            problem={entry.routeProblem}
            onPlaceOnMap={canPlaceStops && !hideMap ? setPlacedStopId : undefined}
            besidePickup={
              isInternal && (
                <LateOrderRepeatPicker
                  series={draft?.series}
                  startsOn={seriesStartDate(enteredPickup(form, platformDate()).toISOString())}
                  blocker={orderSeriesBlocker(draft)}
                  onChange={(series) => saveDraft({ series })}
                />
              )
            }
            repeats={isInternal && draft?.series !== undefined}
            contactFields={contactFields}
            actions={!header && importMenu}
          />
          {internal?.orderingPartyVisible && (
            <OrderingPartyCard
              term={internal.orderingPartyTerm}
              organizationId={entry.internalOrder.organizationId}
              value={draft?.crmContext}
              onChange={(crmContext) => saveDraft({ crmContext })}
              // An order that came in a message was booked by whoever wrote it.
              suggestedContact={sourceConversationId && name !== self.name ? { name, phone, email } : undefined}
            />
          )}
          {(internal?.shipmentShown ?? true) && (
            <GoodsCard
              categories={options.categories}
              fleetCatalog={options.fleetCatalog}
              goodsProfile={form.goodsProfile}
              onGoodsProfileChange={form.setGoodsProfile}
              businessTools={isBusiness}
              recentGoodsProfiles={memory.recentGoodsProfiles}
              description={draft?.shipmentDetails?.cargoDescription}
              onDescriptionChange={(cargoDescription) =>
                draft?.shipmentDetails &&
                updateDraft({ shipmentDetails: { ...draft.shipmentDetails, cargoDescription } })
              }
              fitHint={entry.fitHint}
              isChecked={entry.areGoodsChecked}
            />
          )}
          <VehicleCard
            vehicles={options.vehicles}
            summary={selectedVehicle && entry.fit.isRecommended && !entry.fitHint ? t("vehicleFits") : undefined}
            {...(!isInternal && {
              // Internal orders get no such function at all. For the others the price stays blank
              // while a partner is chosen or the choice is open, because React renders nothing for
              // false.
              renderVehiclePrice: ({ id }) => (
                <span className="font-semibold text-sm tabular-nums">
                  {isAtPlatformPrice && entry.vehiclePrices.get(id)}
                </span>
              ),
            })}
            selectedVehicle={selectedVehicle}
            onVehicleSelect={entry.selectVehicle}
            isLoadingVehicles={options.isLoadingVehicles}
            vehicleError={options.vehicleError}
            vehicleLayout={options.vehicleLayout}
          />
          <ExtrasCard
            vehicleTypeId={selectedVehicle}
            isInternal={isInternal}
            state={form.extras}
            onChange={form.setExtras}
            waitingFreeMinutes={price.latest?.waitingFreeMinutes}
            waitingTerms={price.latest?.waitingTerms}
          />
          {internal && (
            <InternalOrderCard
              {...entry.internalOrder}
              fleetName={fleet?.name ?? ""}
              fleetLogoUrl={fleet?.logo ?? ""}
              {...internal}
              onChange={(inputs) => saveDraft(inputs)}
              stops={stops}
            />
          )}
          {internal && (
            <OrderPapersCard
              attachments={draft?.internalDocumentAttachments ?? []}
              fleetPolicy={internal.podPolicy}
              policy={draft?.proofOfDeliveryPolicyOverride}
              onChange={saveDraft}
              isUploading={isUploading}
              onUploadingChange={(isUnderWay) => useUploads.setState({ [contextKey]: isUnderWay })}
            />
          )}
          <NotesCard
            notes={draft?.driverNotes ?? ""}
            onNotesChange={(driverNotes) => saveDraft({ driverNotes })}
            // Unless somebody else is named, whoever books is asked.
            booker={name || phone || email ? { name, phone, email } : self}
            onBookerChange={(contact) => saveDraft({ bookerContact: { ...contact, details } })}
            self={self}
          />
        </div>
      </BookingLayout>
    </OrderStep>
  );
}

/**
 * Also the mark of a personal order: PlaceOrderForm compares its redirect path with it. Standing
 * below its use does no harm, since the component reads it only when rendering, after the module
 * has been evaluated.
 */
export const PERSONAL_ORDERS = "/orders";
