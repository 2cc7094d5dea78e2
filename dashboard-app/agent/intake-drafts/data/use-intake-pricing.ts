/*
 * Keeps the pricing choice for one draft and turns it into the price an order can be made with.
 * The wanted mode and the typed amount are local state, seeded from the edit; the effective mode,
 * the quote and the price are derived from them on each render. The setters change that state and
 * also hand the choice to `onEdit`.
 */
import { useState } from "react";
import {
  effectiveInternalPricingMode,
  type InternalPricingMode,
  type InternalQuoteInput,
  internalQuoteFingerprint,
  internalQuoteStatus,
  useInternalOrderQuote,
} from "#app/order-creation";
import { INTAKE_MAX_PRICE_CENTS, type IntakeDraft, type IntakeDraftEdit } from "#sdk/agent";
import { exactPlaces, type IntakePricing } from "../rules/ready-order";

type IntakePricingOptions = {
  organizationId: string;
  draft: IntakeDraft;
  edit: IntakeDraftEdit;
  pricingVisible: boolean | undefined;
  fleetTariffsConfigured: boolean | undefined;
  onEdit: (pricing: IntakeDraftEdit["pricing"]) => void;
};

/**
 * Absent pricing stands for the tariff; a stored kind other than an agreed price reads as "none".
 */
const storedMode = ({ pricing }: IntakeDraftEdit): InternalPricingMode => {
  if (pricing?.kind === "agreed_price") return "manual";
  return pricing ? "none" : "fleet_tariff";
};

/**
 * Rounds to cents first, as `agreed` does, so the limit is checked on the very number that would
 * be stored: 120.504 counts as 12050.
 */
const isTooHigh = (euros: number) => Math.round(euros * 100) > INTAKE_MAX_PRICE_CENTS;

/** What the order of a draft costs: by the fleet's tariff, until the user says something else. */
export function useIntakePricing({
  organizationId,
  draft,
  edit,
  pricingVisible,
  fleetTariffsConfigured,
  onEdit,
}: IntakePricingOptions) {
  // Read on the first render only; a later change of `edit` does not reach this state.
  const [wanted, setWanted] = useState(() => storedMode(edit));
  const [amount, setAmount] = useState<number | "">(
    edit.pricing?.kind === "agreed_price" ? edit.pricing.agreedPriceCents / 100 : "",
  );
  const mode = pricingVisible ? effectiveInternalPricingMode(wanted, fleetTariffsConfigured) : "none";

  const places = exactPlaces(draft);
  // Places P, S, D give pickup P, drop-off D and stops [S]. Without exact places all are missing
  // and `input` is null.
  const [pickup, ...others] = places ?? [];
  const dropoff = others.at(-1);
  const input: InternalQuoteInput | null =
    pickup && dropoff && draft.vehicleTypeId
      ? { vehicleTypeId: draft.vehicleTypeId, pickup, stops: others.slice(0, -1), dropoff, extras: [] }
      : null;
  const query = useInternalOrderQuote(organizationId, input, { enabled: mode === "fleet_tariff", scope: draft.id });
  const status = internalQuoteStatus({
    hasInput: input !== null,
    isFetching: query.isFetching,
    error: query.error,
    quote: query.data,
    inputFingerprint: input && internalQuoteFingerprint(organizationId, input),
  });
  const quote = status === "ready" ? query.data : undefined;

  // An empty or too high amount gives no price rather than a clipped one; 120.5 becomes 12050
  // cents.
  const agreed = (euros: number | ""): IntakeDraftEdit["pricing"] =>
    euros === "" || isTooHigh(euros) ? undefined : { kind: "agreed_price", agreedPriceCents: Math.round(euros * 100) };

  function pricing(): IntakePricing | undefined {
    // Has to come before the check of the mode: while the visibility is unknown `mode` is already
    // "none", and the draft would pass as settled with `no_price`.
    if (pricingVisible === undefined) return undefined;
    if (mode === "none") return { kind: "no_price" };
    if (mode === "manual") return agreed(amount);
    return quote && { kind: "fleet_quote", quoteId: quote.quoteId };
  }

  return {
    mode,
    amount,
    isAmountTooHigh: mode === "manual" && amount !== "" && isTooHigh(amount),
    status,
    quote,
    pricing: pricing(),
    setMode(next: InternalPricingMode) {
      setWanted(next);
      onEdit(next === "none" ? { kind: "no_price" } : next === "manual" ? agreed(amount) : undefined);
    },
    setAmount(next: number | "") {
      setAmount(next);
      onEdit(agreed(next));
    },
  };
}
export type IntakePricingState = ReturnType<typeof useIntakePricing>;
