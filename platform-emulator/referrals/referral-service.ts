import { randomUUID } from "node:crypto";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { type ReferralService, ReferralUseStatus } from "#sdk/gen/referrals/v1/referrals_pb";
import type { Backend } from "../backend";
import { callerOf } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";

const usesOf = (organizationId: string) => `referral-use/${organizationId}`;

/** Everybody recommends the platform with the first part of his address: SABINE.KESSLER. */
const referralCodeOf = (email: unknown) => (String(email).split("@")[0] ?? "").toUpperCase();

export function referralMethods({ accounts, clock, store }: Backend): Partial<ServiceImpl<typeof ReferralService>> {
  return {
    registerReferral({ code, programKey }, context) {
      const { organizationId, userId } = callerOf(context);
      const referrer = accounts.user.find(({ email }) => referralCodeOf(email) === code.trim().toUpperCase());
      if (!referrer || referrer.id === userId) throw notFound("referral code");
      if (store.values.has(usesOf(organizationId))) {
        throw new ConnectError("this organization was recommended before", Code.AlreadyExists);
      }
      const id = randomUUID();
      store.values.set(usesOf(organizationId), { id, code, programKey });
      const now = timestampFromDate(clock.now());
      return { use: { id, programKey, status: ReferralUseStatus.REGISTERED, createdAt: now, registeredAt: now } };
    },
  };
}
