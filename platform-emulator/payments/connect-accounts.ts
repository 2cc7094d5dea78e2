import { randomUUID } from "node:crypto";
import type { Store } from "../store/store";

/** A carrier's account at the payment provider. */
export type ConnectAccount = {
  accountId: string;
  payoutsEnabled: boolean;
  /** Why nothing is paid out, such as "under_review" or "requirements.past_due". */
  payoutsDisabledReason?: string;
  /** Such as "monday". */
  payoutDay?: string;
  /** The debit card for payouts at once; none until the carrier adds one. */
  cardLast4?: string;
};

const key = (organizationId: string) => `connect-account/${organizationId}`;

export const connectAccountOf = ({ values }: Store, organizationId: string): ConnectAccount | undefined =>
  values.get(key(organizationId)) as ConnectAccount | undefined;

/** Opens the account, or changes it. */
export function changeConnectAccount(store: Store, organizationId: string, change: Partial<ConnectAccount>): void {
  const account = connectAccountOf(store, organizationId) ?? {
    accountId: `acct_${randomUUID().replaceAll("-", "").slice(0, 16)}`,
    payoutsEnabled: true,
  };
  store.values.set(key(organizationId), { ...account, ...change });
}
