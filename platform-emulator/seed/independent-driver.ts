/*
 * Seeds a driver who works for himself: an approved application in the key-value store, and a
 * payment account for his organization.
 */
import { changeConnectAccount } from "../payments/connect-accounts";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";
import { YILDIZ_PAID_DAYS_AGO } from "./payouts";

/** Emre has driven for himself for a year, and is paid through the payment provider. */
export function seedIndependentDriver({ store, now }: SeedWorld): void {
  const approvedAt = dayAt(now, -360, 11).toISOString();
  const draft = {
    identity: { fullName: "Emre Yildiz", email: "emre.yildiz@trovela.example", dateOfBirth: "1988-07-02" },
    accountType: "independent",
    payout: { skipForNow: false },
  };
  store.values.set("driver-application/user-emre", {
    draft,
    submitted: draft,
    status: "approved",
    updatedAt: approvedAt,
    submittedAt: approvedAt,
  });
  // The weekday is taken from the date of the seeded payout, so that the account and the payouts
  // agree. The fixed "en" locale and the lower case give values such as "tuesday" on every
  // machine.
  const payoutDay = dayAt(now, -YILDIZ_PAID_DAYS_AGO, 12).toLocaleDateString("en", { weekday: "long" }).toLowerCase();
  const account = { accountId: "acct_yildiz", payoutsEnabled: true, cardLast4: "4242" };
  changeConnectAccount(store, "org-yildiz", { ...account, payoutDay });
}
