import { formatMoney } from "#app/runtime";
import type { CargoInsuranceRejection } from "./quote-errors";

/** The cargo value as the user typed it, with what the platform said about it. Typing anew forgets its answers. */
export type CargoInsuranceState = { value: string; refusedValueCents?: number; notOffered?: boolean };

export const EMPTY_CARGO_INSURANCE: Readonly<CargoInsuranceState> = Object.freeze({ value: "" });

/** 50,000 euros; more is insured by support. */
export const CARGO_INSURANCE_LIMIT_CENTS = 5_000_000;

const PREMIUM_PER_TEN_THOUSAND = 50;
const MIN_PREMIUM_CENTS = 790;

export const cargoInsuranceState = (value: string): CargoInsuranceState => ({ value });

/** Reads an amount in euros in German or English spelling; "1.234,50" and "1,234.50" are the same. */
export function parseEuroAmountCents(text: string): number | undefined {
  const amount = text.replace(/[\s'’€]/g, "");
  const [, whole, decimals = ""] = /^(\d+|\d{1,3}(?:[.,]\d{3})+)(?:[.,](\d{1,2}))?$/.exec(amount) ?? [];
  if (!whole) return undefined;
  const cents = Number(whole.replace(/[.,]/g, "")) * 100 + Number(decimals.padEnd(2, "0"));
  return Number.isSafeInteger(cents) ? cents : undefined;
}

/** What insuring goods of a value costs. */
export function cargoInsurancePremium(
  valueCents: number,
): { premiumCents: number } | { issue: "required" | "above_limit" } {
  if (!Number.isFinite(valueCents) || valueCents <= 0) return { issue: "required" };
  if (valueCents > CARGO_INSURANCE_LIMIT_CENTS) return { issue: "above_limit" };
  // Half a cent counts as a whole one.
  const premiumCents = Math.floor((Math.round(valueCents) * PREMIUM_PER_TEN_THOUSAND + 5_000) / 10_000);
  return { premiumCents: Math.max(premiumCents, MIN_PREMIUM_CENTS) };
}

export function cargoInsuranceIssue({
  value,
  refusedValueCents,
}: CargoInsuranceState): "invalid" | "above_limit" | undefined {
  if (!value.trim()) return undefined;
  const cents = parseEuroAmountCents(value);
  if (cents === undefined || cents === refusedValueCents) return "invalid";
  return cents > CARGO_INSURANCE_LIMIT_CENTS ? "above_limit" : undefined;
}

/** The value that goes out with a request for a price; 0 without insurance. */
export function declaredInsuranceValueCents(state: CargoInsuranceState): number {
  return state.notOffered || cargoInsuranceIssue(state) ? 0 : (parseEuroAmountCents(state.value) ?? 0);
}

export function cargoInsurancePremiumCents(state: CargoInsuranceState): number | undefined {
  const premium = cargoInsurancePremium(declaredInsuranceValueCents(state));
  return "premiumCents" in premium ? premium.premiumCents : undefined;
}

export function applyCargoInsuranceRejection(
  state: CargoInsuranceState,
  rejection: CargoInsuranceRejection,
  valueCents: number,
): CargoInsuranceState {
  if (rejection === "invalid" && state.refusedValueCents !== valueCents) {
    return { ...state, refusedValueCents: valueCents };
  }
  return rejection === "not_offered" && !state.notOffered ? { ...state, notOffered: true } : state;
}

/** Whether an order or a quote insures what was asked for. */
export function orderInsuranceMatches(
  insured: { cargoInsurance?: { declaredValueCents: bigint | number } } | null | undefined,
  valueCents: number,
): boolean {
  return Number(insured?.cargoInsurance?.declaredValueCents ?? 0) === Math.max(valueCents, 0);
}

export function formatInsuranceMoney(cents: number, locale: string, currency = "EUR"): string {
  return formatMoney(cents, currency, locale, { digits: "auto" });
}

const formatEuros = (euros: number, locale: string, digits = 0) =>
  euros.toLocaleString(locale, {
    numberingSystem: "latn",
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  });

/** Rewrites the amount when the user leaves the field, unless it would then mean something else. */
export function normalizeInsuranceInput(text: string, locale: string): string {
  const cents = parseEuroAmountCents(text);
  if (cents === undefined) return text;
  const formatted = formatEuros(cents / 100, locale, cents % 100 === 0 ? 0 : 2);
  return parseEuroAmountCents(formatted) === cents ? formatted : text;
}

const DECIMALS = /[.,]\d{0,2}$/;

/**
 * Groups the digits while the user types, and leaves decimals alone. What is left of "15,000" after a digit was deleted
 * from it has none: it is 1,500.
 */
export function formatInsuranceTyping(text: string, locale: string, deletedFrom?: string): string {
  const typed = text.replace(/[^\d.,]/g, "");
  if (DECIMALS.test(typed) && (deletedFrom === undefined || DECIMALS.test(deletedFrom))) return typed;
  const digits = typed.replace(/[.,]/g, "");
  if (!digits) return "";
  return Number.isSafeInteger(Number(digits)) ? formatEuros(Number(digits), locale) : typed;
}
