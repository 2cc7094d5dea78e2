/*
 * Works out on request what a route costs with the fleet's own vehicle and shows the result. The
 * section first looks at the organization's entitlements and gives way to an upsell card if the
 * module calls for one. Otherwise a button sends the trip to estimateCarrierCost, and the answer
 * is kept in state and handed to FreightEstimate for display. Nothing is calculated until the
 * button is pressed, so changed props do not refresh an estimate that is already shown.
 */
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { estimateCarrierCost } from "#app/order-creation";
import { createLazyClientComponent, formatMoney, refusalText, useOnboardingStatus } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { fleetModuleEnabled, fleetModuleUpsell } from "#app/session";
import type { Location } from "#sdk/gen/common/v1/types_pb";
import type { CarrierRouteCostEstimate } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";

type FreightEstimateSectionProps = {
  organizationId: string;
  fleetVehicleId: string;
  pickup: Location;
  dropoff: Location;
  /** The stops between, in the order of the route. */
  waypoints: Location[];
  scheduledTime?: Date;
  /** What the customer pays. */
  customerRevenueCents: bigint;
};

/**
 * The upsell test, the card and the button's enabled state share this key, so that they speak of
 * the same module.
 */
const MODULE = "fleet_operations";

/**
 * The card's code is imported on demand, so the section does not pull in the plans module for
 * those who have no need of the card.
 */
const ModuleUpsellCard = createLazyClientComponent(async () => {
  return (await import("#app/plans-payments/upsell")).ModuleUpsellCard;
});

/** What a trip costs the fleet with its own vehicle, and what remains of the price. */
export function FreightEstimateSection({ scheduledTime, ...trip }: FreightEstimateSectionProps) {
  const t = useTranslations("fleetManagement.vehicles.freight.estimate");
  // Undefined until the status has loaded; both entitlement checks below are made with that value
  // too.
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  // What was worked out last stays until there is something newer.
  const [kept, setKept] = useState<CarrierRouteCostEstimate>();
  // The request is built from the props of the current render. A departure time is added only when
  // there is one, so the key is absent rather than undefined. A failed recalculation leaves the
  // kept estimate in place, with the error below it.
  const estimate = useChange({
    send: () => estimateCarrierCost({ ...trip, ...(scheduledTime && { departureTime: scheduledTime }) }),
    ifUnanswered: "again",
    onSuccess: setKept,
  });
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (fleetModuleUpsell(entitlements, MODULE)) return <ModuleUpsellCard module={MODULE} isInline />;
  return (
    <div className="flex flex-col items-start gap-3">
      {kept && <FreightEstimate estimate={kept} />}
      <Button
        variant="outline"
        size="chat"
        disabled={estimate.isPending || !fleetModuleEnabled(entitlements, MODULE)}
        onClick={() => estimate.mutate()}
      >
        {estimate.isPending && <Spinner className="size-4" />}
        {t(kept ? "recalculate" : "calculate")}
      </Button>
      {estimate.error && (
        <p role="alert" className="text-destructive">
          {refusalText(estimate.error) ?? t("failed")}
        </p>
      )}
    </div>
  );
}

function FreightEstimate({ estimate }: { estimate: CarrierRouteCostEstimate }) {
  const t = useTranslations("fleetManagement.vehicles.freight.estimate");
  const locale = useLocale();
  // Profit may be undefined, and then its figure is left out. A violated route takes precedence
  // over the warnings, which are not listed in that case.
  const { projectedProfitCents: profit, routeViolated, warnings } = estimate;
  // Amounts arrive as bigint cents and are turned into numbers for the formatter, in the currency
  // of the estimate.
  const money = (cents: bigint) => formatMoney(Number(cents), estimate.currencyCode, locale);
  // Fixes one digit after the separator, so 12345 metres, divided by 1000, reads 12.3 in an
  // English locale and 12 reads 12.0.
  const oneDecimal = (value: number) =>
    value.toLocaleString(locale, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  // Cost and target carry no tone. A profit of -500n is shown in the destructive colour, while 0n
  // counts as green.
  const figures = [
    { label: t("cost"), value: estimate.totalCostCents },
    { label: t("target"), value: estimate.targetPriceCents },
    ...(profit === undefined
      ? []
      : [{ label: t("profit"), value: profit, tone: profit < 0n ? "text-destructive" : "text-green-text" }]),
  ];
  return (
    <div className="flex w-full flex-col gap-2">
      <dl className="grid grid-cols-3 gap-3">
        {figures.map(({ label, value, ...figure }) => (
          <div key={label}>
            <dt className="text-trovela-grey text-xs">{label}</dt>
            <dd className={cn("font-semibold tabular-nums", "tone" in figure && figure.tone)}>{money(value)}</dd>
          </div>
        ))}
      </dl>
      <p className="text-trovela-grey text-xs tabular-nums">
        {t("routeFacts", {
          distance: oneDecimal(estimate.distanceMeters / 1000),
          toll: money(estimate.tollCostCents),
          emissions: oneDecimal(estimate.co2eWellToWheelKg),
        })}
      </p>
      {(routeViolated || warnings.length > 0) && (
        <p className="flex items-center gap-1.5 text-amber-text">
          <TriangleAlert aria-hidden="true" className="size-4 shrink-0" />
          {routeViolated ? t("violated") : joinFacts(warnings)}
        </p>
      )}
    </div>
  );
}
