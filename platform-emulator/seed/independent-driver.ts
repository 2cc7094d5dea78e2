import { changeConnectAccount } from "../payments/connect-accounts";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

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
  changeConnectAccount(store, "org-yildiz", { accountId: "acct_yildiz", payoutsEnabled: true, cardLast4: "4242" });
}
