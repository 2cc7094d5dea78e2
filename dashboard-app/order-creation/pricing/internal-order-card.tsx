/*
 * Gathers who drives a fleet's own order, what it is sold for, what the driver or carrier is paid,
 * whether cash is collected, and the order's references. The assignment mode picks between the
 * fields for an outside company and the selects for the fleet's own driver and vehicle. All parts
 * read the same inputs and report just the fields they change through onChange, so the caller has
 * to merge each report into what it holds. The selling price comes in ready-made through price,
 * whose mode also decides which price and cash fields appear. An exported helper moves the focus
 * here from elsewhere in the form.
 */
import { UserCheck } from "lucide-react";
import { type ReactNode, useId } from "react";
import { draftExternalTmsReference } from "#app/orders";
import { isBuyPriceFieldVisible } from "#app/orders/carriers";
import { canManageFleetCompanyRulesFromRoles, useActiveMemberRoles } from "#app/session";
import { type TourChoices, TourChoicesNotRead, TourDriverSelect, TourVehicleSelect, useTourChoices } from "#app/tours";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import { CashStopPicker } from "../components/cash-stop-picker";
import { OrderFormCard } from "../components/frame/order-form-card";
import { useFleetDriverChoices } from "../data/use-fleet-driver-choices";
import { cashStopOptions } from "../rules/cash-stop";
import { draftAssigneeKind, draftCarrier } from "../rules/draft-assignee";
import type { OrderStop } from "../rules/order-stop";
import { ExternalAssigneeFields } from "./external-assignee-fields";
import { InternalAssignmentModeToggle } from "./internal-assignment-mode-toggle";
import { InternalBuyPriceField } from "./internal-buy-price-field";
import { driverFields, type InternalOrderInputs, type restoreInternalOrderInputs } from "./internal-order-inputs";
import { InternalPriceInput, InternalPricingModeSelect } from "./internal-pricing-controls";
import { InternalPricingInfo } from "./internal-pricing-info";
import { useDriverVehicleSelection } from "./use-driver-vehicle-selection";
import type { InternalPrice } from "./use-internal-price";
import { useRequestedDriver } from "./use-requested-driver";

type InternalOrderCardProps = {
  organizationId: string;
  fleetName: string;
  fleetLogoUrl: string;
  /**
   * The restored form of the inputs, in which the external assignee can be read without a check.
   */
  inputs: ReturnType<typeof restoreInternalOrderInputs>;
  /**
   * Receives partial updates, such as the reference alone. Fields left out must keep their value;
   * a field that should be emptied is sent explicitly.
   */
  onChange: (inputs: InternalOrderInputs) => void;
  /**
   * Holds the effective mode and amount, which the card shows instead of reading them from the
   * inputs. Edits still go into the inputs.
   */
  price: InternalPrice;
  /** The fleet enters prices with its orders. */
  pricingVisible: boolean;
  /**
   * Does not show the buying price by itself, since isBuyPriceFieldVisible also looks at the kind
   * of assignee. When it is false, switching the mode clears the agreed price.
   */
  buyPriceVisible: boolean;
  driversSeePrice: boolean;
  /**
   * Needed for choosing where cash is collected. Until a stop is chosen, the picker is given index
   * 0.
   */
  stops: readonly OrderStop[];
};

/**
 * Used as the element id of the card and as the target of focusInternalOrder, so both have to
 * share this constant.
 */
export const INTERNAL_ORDER_CARD_ID = "order-driver-and-price";
/**
 * Given to the input for a manual selling price, which exists only while prices are visible and
 * the mode is manual.
 */
const PRICE_ID = `${INTERNAL_ORDER_CARD_ID}-amount`;

/** Leads the keyboard to a price that is still to be entered, else to the card itself. */
export function focusInternalOrder(): void {
  // Looked up in the page because the input may not be rendered. If it is missing, or already has
  // a value, the comparison fails and the card gets the focus; if the card is missing too, nothing
  // happens.
  const price = document.querySelector<HTMLInputElement>(`#${PRICE_ID}`);
  (price?.value === "" ? price : document.getElementById(INTERNAL_ORDER_CARD_ID))?.focus();
}

/** Who drives a fleet's own order, and what it is sold for. */
export function InternalOrderCard(props: InternalOrderCardProps) {
  const { inputs, onChange, price, pricingVisible, stops } = props;
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  const tOrder = useTranslations();
  const tPricing = useTranslations("dashboardPlaceOrder.internalPricing");
  const id = useId();
  // Handed to draftExternalTmsReference together with the typed number, so an edit of the tour
  // number starts from the reference held so far.
  const tour = inputs.externalTmsReference;
  const isExternal = inputs.internalAssignmentMode === "external";
  // The card may stay closed.
  useRequestedDriver(props.organizationId, inputs, onChange);
  // What the closed card says. A carrier's name comes first, then the name of the driver for the
  // current mode, and last the text that somebody still has to be assigned. The pricing mode
  // follows only where prices are visible.
  const summary = [
    draftCarrier(inputs)?.name ||
      (isExternal ? inputs.internalExternalAssignee.name : inputs.internalDriverName) ||
      tOrder("orderLifecycle.internalFleet.headline.needsAssignment"),
    pricingVisible && tPricing(price.mode),
  ];
  return (
    <OrderFormCard
      id={INTERNAL_ORDER_CARD_ID}
      icon={UserCheck}
      title={pricingVisible ? t("title") : tOrder("fleetInternalOrders.create.assignedDriver")}
      summary={joinFacts(summary)}
    >
      <div className="flex flex-col gap-5">
        <InternalAssignmentModeToggle
          value={inputs.internalAssignmentMode}
          onChange={(internalAssignmentMode) =>
            // Nobody could see or change a subcontractor's price or his link once their fields are gone.
            onChange({
              internalAssignmentMode,
              internalPodUploadInvite: { enabled: false, deliveryMethods: [] },
              ...(!props.buyPriceVisible && { internalFleetAgreedPrice: "" }),
            })
          }
          fleetName={props.fleetName}
          fleetLogoUrl={props.fleetLogoUrl}
        />
        {inputs.internalAssignmentMode === "external" ? (
          <ExternalAssigneeFields {...props} />
        ) : (
          <DriverFields {...props} />
        )}
        <PriceFields {...props} />
        {pricingVisible && price.mode !== "none" && (
          <div className="flex flex-col gap-3">
            <Label htmlFor={`${id}-cash`} className="flex items-center gap-2 font-normal text-sm">
              <Checkbox
                id={`${id}-cash`}
                checked={inputs.internalDriverCollectsCash}
                onCheckedChange={(internalDriverCollectsCash) => onChange({ internalDriverCollectsCash })}
              />
              {t("collectsCash")}
            </Label>
            {inputs.internalDriverCollectsCash && (
              <CashStopPicker
                stops={cashStopOptions(stops)}
                value={inputs.cashStopIndex ?? 0}
                onChange={(cashStopIndex) => onChange({ cashStopIndex })}
              />
            )}
          </div>
        )}
        <div className="grid gap-4 sm:grid-cols-2">
          <Input
            size="sm"
            label={t("reference")}
            value={inputs.internalReference}
            placeholder={t("referencePlaceholder")}
            onChange={({ target }) => onChange({ internalReference: target.value })}
          />
          <Input
            size="sm"
            label={t("tourNumber")}
            value={tour?.tourNumber ?? ""}
            placeholder={t("tourNumberPlaceholder")}
            onChange={({ target }) => onChange({ externalTmsReference: draftExternalTmsReference(tour, target.value) })}
          />
        </div>
      </div>
    </OrderFormCard>
  );
}

/**
 * Waits for the vehicles, their readiness and the company rules before it renders the selects. It
 * is split from DriverAndVehicle so that the hooks there can rely on loaded choices, as hooks may
 * not follow an early return.
 */
function DriverFields(props: InternalOrderCardProps): ReactNode {
  const choices = useTourChoices(props.organizationId);
  if (!choices.data) return <TourChoicesNotRead choices={choices} />;
  return <DriverAndVehicle {...props} choices={choices.data} />;
}

/** The driver, and the vehicle that he usually drives. Who or what cannot drive now says why. */
function DriverAndVehicle({
  organizationId,
  inputs,
  onChange,
  choices,
}: InternalOrderCardProps & { choices: TourChoices }): ReactNode {
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  const id = useId();
  const { vehicles, readiness, companyRules } = choices;
  // Loaded separately from the tour choices, so the driver list can still be empty when the
  // selects first appear.
  const drivers = useFleetDriverChoices(organizationId);
  // Works with the inputs and the choices together, and gets onChange so that it can write to the
  // order as well. The select shows the vehicleId returned here rather than one read from the
  // inputs.
  const { vehicleId, selectVehicle, hasFailed } = useDriverVehicleSelection(organizationId, inputs, choices, onChange);
  // The vehicle select stays disabled without a driver. Picking a driver looks him up by member id
  // and passes the match to driverFields, or undefined if there is none.
  const driverId = inputs.internalDriverId;

  // A failure replaces both selects with the message, so no driver can be picked without his
  // vehicle.
  if (hasFailed) {
    return (
      <p role="alert" className="text-destructive text-sm">
        {t("loadFailed")}
      </p>
    );
  }
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <TourDriverSelect
        id={`${id}-driver`}
        memberId={driverId}
        drivers={drivers.data ?? []}
        vehicles={vehicles}
        companyRules={companyRules}
        onChange={(memberId) => onChange(driverFields(drivers.data?.find((choice) => choice.memberId === memberId)))}
      />
      <TourVehicleSelect
        id={`${id}-vehicle`}
        vehicleId={vehicleId}
        vehicles={vehicles}
        readiness={readiness}
        disabled={!driverId}
        onChange={selectVehicle}
      />
    </div>
  );
}

/** What the order is sold for, and what whoever drives gets of it. */
function PriceFields(props: InternalOrderCardProps): ReactNode {
  // The two visibility flags are independent: the selling price and its mode follow
  // pricingVisible, while the buying price can show without them. If neither field appears, the
  // grid is empty and hides itself.
  const { inputs, onChange, price, pricingVisible, buyPriceVisible, driversSeePrice } = props;
  const t = useTranslations("dashboardPlaceOrder");
  const { roles } = useActiveMemberRoles();
  // Affects just the explanation next to the mode select, not which modes or fields can be used.
  const canManageTariffs = canManageFleetCompanyRulesFromRoles(roles);
  // Until there is a quote, amounts are labelled in euros. Both price fields share this currency,
  // since the margin subtracts one from the other.
  const currency = price.quote?.currency ?? "EUR";
  // Derived from the inputs on each render, so changing the driver or company at once changes
  // whether the buying price is shown and how it is labelled. A manual selling price is stored
  // along with the fingerprint of the inputs it was entered for, or an empty one if there is none
  // yet.
  const assignee = draftAssigneeKind(inputs);
  return (
    <>
      {pricingVisible && (
        <div className="flex items-center gap-1">
          <div className="min-w-0 flex-1">
            <InternalPricingModeSelect
              value={price.mode}
              onChange={(internalPricingMode) => onChange({ internalPricingMode })}
              showFleetTariff={price.hasTariffs}
            />
          </div>
          <InternalPricingInfo canManageTariffs={canManageTariffs} driversSeePrice={driversSeePrice} />
        </div>
      )}
      <div className="grid gap-4 empty:hidden sm:grid-cols-2">
        {pricingVisible && price.mode === "manual" && (
          <div>
            <InternalPriceInput
              id={PRICE_ID}
              value={price.price}
              currency={currency}
              onChange={(internalPrice) =>
                onChange({ internalPrice, internalManualPriceFingerprint: price.inputFingerprint ?? "" })
              }
            />
            {price.manualPriceNeedsReview && (
              <p role="status" className="mt-1 text-amber-text text-xs">
                {t("internalAssignment.priceNeedsReview")}
              </p>
            )}
          </div>
        )}
        {isBuyPriceFieldVisible(buyPriceVisible, assignee) && (
          <InternalBuyPriceField
            buyPrice={inputs.internalFleetAgreedPrice}
            onBuyPriceChange={(internalFleetAgreedPrice) => onChange({ internalFleetAgreedPrice })}
            audience={assignee}
            sellPrice={price.price}
            currency={currency}
          />
        )}
      </div>
    </>
  );
}
