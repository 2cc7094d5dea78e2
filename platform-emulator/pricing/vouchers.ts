/*
 * Decides whether a voucher counts for an order and how much it takes off. A typed code runs
 * through discountOf, which looks it up, tests it and works out the amount, and which refuses an
 * unusable code instead of ignoring it. Vouchers earned through missions are picked by
 * bestEarnedVoucher, which passes over unsuitable ones without an error. Neither path marks a
 * voucher as used; that is left to the spending of a quote.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { RewardType } from "#sdk/gen/admin/v1/admin_pb";
import { type Voucher, VoucherDiscountType } from "#sdk/gen/payments/v1/vouchers_pb";
import type { MissionReward } from "#sdk/gen/promotions/v1/missions_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { smaller } from "../orders/order-money";
import { missionsOf } from "../promotions/missions";
import { refusal } from "../rpc/refusal";

/** Why a voucher does not count for this caller and amount; nothing when it does. */
export function voucherProblem(
  voucher: Voucher | undefined,
  { caller, now, amountCents }: { caller: Caller | undefined; now: Date; amountCents: bigint },
): { reason: string; minimumCents?: bigint } | undefined {
  // The first reason found is the one reported, so a voucher that is both paused and expired is
  // "paused".
  if (!voucher) return { reason: "not_found" };
  if (voucher.paused) return { reason: "paused" };
  if (voucher.startsAt && timestampDate(voucher.startsAt) > now) return { reason: "not_started" };
  // The start counts as valid and the end does not: at exactly expiresAt the voucher has expired.
  if (voucher.expiresAt && timestampDate(voucher.expiresAt) <= now) return { reason: "expired" };
  // A maximum of 0 means no limit.
  if (voucher.maximumRedemptions && voucher.redemptionCount >= voucher.maximumRedemptions)
    return { reason: "exhausted" };
  // A voucher meant for one account type also fails for a visitor without a caller.
  if (voucher.accountType && voucher.accountType !== caller?.organizationType) return { reason: "account_type" };
  if (amountCents < voucher.minimumBookingCents) {
    return { reason: "minimum_booking", minimumCents: voucher.minimumBookingCents };
  }
  if (amountCents < voucher.minimumTransportCents) {
    return { reason: "minimum_transport", minimumCents: voucher.minimumTransportCents };
  }
  return undefined;
}

export function voucherDiscount(voucher: Voucher, amountCents: bigint): bigint {
  if (voucher.discountType === VoucherDiscountType.AMOUNT) return smaller(voucher.discountAmountCents, amountCents);
  // Rounded down to the cent: 10 percent of 4,999 is 499. If a maximum is set it caps the result,
  // so 20 percent of 5,000 with a maximum of 800 takes off 800.
  const discount = (amountCents * BigInt(voucher.discountPercent)) / 100n;
  return voucher.maximumDiscountCents ? smaller(discount, voucher.maximumDiscountCents) : discount;
}

/**
 * Capitals and surrounding spaces do not matter. If two vouchers share a code, the first in the
 * list is used.
 */
export const findVoucher = ({ store }: Backend, code: string) =>
  store.vouchers.list().find((voucher) => voucher.code.toLowerCase() === code.trim().toLowerCase());

/** The voucher that a workspace has earned and that takes most off an amount; nothing when none applies. */
export function bestEarnedVoucher(
  backend: Backend,
  caller: Caller | undefined,
  amountCents: bigint,
): MissionReward | undefined {
  const { store, clock } = backend;
  // What was reached since the last look at the missions counts as well.
  if (caller) missionsOf(backend, caller);
  const applies = ({ status, rewardType, expiresAt, minimumBookingCents }: MissionReward) =>
    status === "available" &&
    rewardType === RewardType.DISCOUNT_AMOUNT &&
    amountCents >= minimumBookingCents &&
    (!expiresAt || timestampDate(expiresAt) > clock.now());
  // Without a caller there is nothing to choose from and the result is undefined. The filter
  // yields a new array, so sorting does not disturb the listed one.
  const [best] = (caller ? store.missionRewards.list(caller.organizationId) : [])
    .filter(applies)
    .sort((one, other) => Number(other.amountCents - one.amountCents));
  return best;
}

/** What a promo code takes off; refuses a code that does not count. */
export function discountOf(backend: Backend, caller: Caller | undefined, code: string, amountCents: bigint): bigint {
  if (!code.trim()) return 0n;
  const voucher = findVoucher(backend, code);
  const problem = voucherProblem(voucher, { caller, now: backend.clock.now(), amountCents });
  // voucherProblem already reports a missing voucher; testing it again lets the compiler know that
  // it exists below.
  if (!voucher || problem) {
    throw refusal(Code.FailedPrecondition, "ORDER_QUOTE_VOUCHER_UNAVAILABLE", "the voucher does not count", {
      voucher_reason: problem?.reason ?? "not_found",
      ...(problem?.minimumCents ? { minimum_cents: String(problem.minimumCents) } : {}),
      ...(voucher?.accountType ? { account_type: voucher.accountType } : {}),
    });
  }
  return voucherDiscount(voucher, amountCents);
}
