import { UserCheck } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useId, useRef } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { assignmentVehicleBlock } from "#app/fleet/vehicle-types";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { draftExternalTmsReference } from "#app/orders";
import { isBuyPriceFieldVisible } from "#app/orders/carriers";
import { canManageFleetCompanyRulesFromRoles, useActiveMemberRoles } from "#app/session";
import {
  type TourChoices,
  TourChoicesNotRead,
  TourDriverSelect,
  TourVehicleSelect,
  useTourChoices,
  vehicleLabel,
} from "#app/tours";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import { CashStopPicker } from "../components/cash-stop-picker";
import { OrderFormCard } from "../components/frame/order-form-card";
import { useFleetDriverChoices } from "../data/use-fleet-driver-choices";
import { matchEmailIntakeDriver } from "../email-review";
import { cashStopOptions } from "../rules/cash-stop";
import { draftAssigneeKind, draftCarrier } from "../rules/draft-assignee";
import type { OrderDraft } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import { ExternalAssigneeFields } from "./external-assignee-fields";
import { InternalAssignmentModeToggle } from "./internal-assignment-mode-toggle";
import { InternalBuyPriceField } from "./internal-buy-price-field";
import type { InternalOrderInputs, restoreInternalOrderInputs } from "./internal-order-inputs";
import { InternalPriceInput, InternalPricingModeSelect } from "./internal-pricing-controls";
import { InternalPricingInfo } from "./internal-pricing-info";
import { useDriverVehicleSelection } from "./use-driver-vehicle-selection";
import type { InternalPrice } from "./use-internal-price";

type InternalOrderCardProps = {
  organizationId: string;
  fleetName: string;
  fleetLogoUrl: string;
  inputs: ReturnType<typeof restoreInternalOrderInputs>;
  onChange: (inputs: InternalOrderInputs) => void;
  /** Whom the e-mail asks for that the order came with. */
  requestedDriver: OrderDraft["emailIntakeDriverPreference"];
  price: InternalPrice;
  /** The fleet enters prices with its orders. */
  pricingVisible: boolean;
  buyPriceVisible: boolean;
  driversSeePrice: boolean;
  stops: readonly OrderStop[];
};

export const INTERNAL_ORDER_CARD_ID = "order-driver-and-price";

/** Who drives a fleet's own order, and what it is sold for. */
export function InternalOrderCard(props: InternalOrderCardProps) {
  const { inputs, onChange, price, pricingVisible, stops } = props;
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  const tOrder = useTranslations();
  const tPricing = useTranslations("dashboardPlaceOrder.internalPricing");
  const id = useId();
  const tour = inputs.externalTmsReference;
  const isExternal = inputs.internalAssignmentMode === "external";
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
        {pricingVisible && <PriceFields {...props} />}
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

function DriverFields(props: InternalOrderCardProps): ReactNode {
  const choices = useTourChoices(props.organizationId);
  if (!choices.data) return <TourChoicesNotRead choices={choices} />;
  return <DriverAndVehicle {...props} choices={choices.data} />;
}

/** The driver, and the vehicle that he usually drives. Who or what cannot drive now says why. */
function DriverAndVehicle({
  organizationId,
  inputs,
  requestedDriver,
  onChange,
  choices: { vehicles, readiness, companyRules },
}: InternalOrderCardProps & { choices: TourChoices }): ReactNode {
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  const id = useId();
  const drivers = useFleetDriverChoices(organizationId);
  const vehicleList = useAllFleetVehicles(organizationId);
  const areVehiclesRead = !vehicleList.hasNextPage;
  const { internalDriverId: driverId, internalFleetVehicleId: savedVehicleId } = inputs;
  const selection = useDriverVehicleSelection({
    driverId,
    driverUserId: inputs.internalDriverUserId,
    vehicles: vehicles.filter((vehicle) => assignmentVehicleBlock(vehicle, readiness) === null),
    vehiclesReady: areVehiclesRead,
    initial: { driverId, vehicleId: savedVehicleId },
  });
  const assign = (driver: FleetDriver | undefined) =>
    onChange({
      internalDriverId: driver?.memberId ?? "",
      internalDriverUserId: driver?.userId ?? "",
      internalDriverName: driver?.name ?? "",
    });
  const requested = matchEmailIntakeDriver(requestedDriver, drivers.data ?? []);
  const wasAssigned = useRef(driverId !== "");
  const assignRequested = useEffectEvent(() => {
    // Whoever has chosen somebody else since knows better.
    if (requested && !wasAssigned.current) assign(requested);
    wasAssigned.current = true;
  });
  const requestedId = requested?.memberId;
  useEffect(() => {
    if (requestedId) assignRequested();
  }, [requestedId]);
  const vehicle = vehicles.find(({ id: vehicleId }) => vehicleId === selection.vehicleId);

  // The draft follows the vehicle that its driver brings along.
  const save = useRef(onChange);
  save.current = onChange;
  const label = vehicle ? vehicleLabel(vehicle) : "";
  useEffect(() => {
    if (!areVehiclesRead || selection.vehicleId === savedVehicleId) return;
    save.current({ internalFleetVehicleId: selection.vehicleId, internalFleetVehicleLabel: label });
  }, [areVehiclesRead, selection.vehicleId, savedVehicleId, label]);

  if (vehicleList.isFetchNextPageError) {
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
        companyRules={companyRules}
        onChange={(memberId) => {
          wasAssigned.current = true;
          assign(drivers.data?.find((choice) => choice.memberId === memberId));
        }}
      />
      <TourVehicleSelect
        id={`${id}-vehicle`}
        vehicleId={selection.vehicleId}
        vehicles={vehicles}
        readiness={readiness}
        disabled={!driverId}
        onChange={selection.selectVehicle}
      />
    </div>
  );
}

function PriceFields({ inputs, onChange, price, buyPriceVisible, driversSeePrice }: InternalOrderCardProps): ReactNode {
  const t = useTranslations("dashboardPlaceOrder");
  const { roles } = useActiveMemberRoles();
  const canManageTariffs = canManageFleetCompanyRulesFromRoles(roles);
  const currency = price.quote?.currency ?? "EUR";
  const assignee = draftAssigneeKind(inputs);
  return (
    <div className="flex flex-col gap-4">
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
      <div className="grid gap-4 empty:hidden sm:grid-cols-2">
        {price.mode === "manual" && (
          <div>
            <InternalPriceInput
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
    </div>
  );
}
