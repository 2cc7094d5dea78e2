import { Code } from "@connectrpc/connect";
import { refusal } from "../rpc/refusal";

const LIMIT_CENTS = 5_000_000n;
const MINIMUM_PREMIUM_CENTS = 790n;

/** Half a percent of the declared value, rounded half up; nothing without a value. */
export function insurancePremium(valueCents: bigint): bigint {
  if (valueCents === 0n) return 0n;
  if (valueCents < 0n || valueCents > LIMIT_CENTS) {
    throw refusal(Code.InvalidArgument, "CARGO_INSURANCE_VALUE_INVALID", "this value cannot be insured");
  }
  const premium = (valueCents * 50n + 5_000n) / 10_000n;
  return premium > MINIMUM_PREMIUM_CENTS ? premium : MINIMUM_PREMIUM_CENTS;
}
