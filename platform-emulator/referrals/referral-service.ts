/*
 * Implements the referral calls on top of the emulator's store. Codes are filed under the
 * organization that owns them and uses under the id of their code, while a separate entry in
 * `store.values` remembers that an organization has been recommended. `createInvite` forms a code
 * from the user's e-mail address, and `registerReferral` later resolves such a text either to a
 * stored code or straight to the user whose address yields it. Usage counts are worked out on
 * reading and not kept on the code.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type ReferralCode,
  ReferralCodeSchema,
  ReferralCodeStatus,
  type ReferralService,
  type ReferralUse,
  ReferralUseSchema,
  ReferralUseStatus as Status,
} from "#sdk/gen/referrals/v1/referrals_pb";
import type { Backend } from "../backend";
import { callerOf } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { findProgram, REFERRAL_PROGRAMS } from "./referral-programs";

/** Whom an organization has to thank for having come. */
const referrerOf = (organizationId: string) => `referral-use/${organizationId}`;

/**
 * Counted per organization and programme. Deactivated codes stay in the store and count too, so
 * deactivating one makes no room for another.
 */
const MAX_CODES = 5;

/** Everybody recommends the platform with the first part of his address: SABINE.KESSLER. */
const referralCodeOf = (email: unknown) => (String(email).split("@")[0] ?? "").toUpperCase();

export function referralMethods({ accounts, clock, store }: Backend): Partial<ServiceImpl<typeof ReferralService>> {
  // Someone else's code gets the same refusal as one that doesn't exist, so the answer doesn't
  // reveal which ids are in use.
  function ownCode(context: HandlerContext, id: string): ReferralCode {
    const code = store.referralCodes.get(id);
    if (!code || store.referralCodes.ownerOf(id) !== callerOf(context).organizationId) throw notFound("referral code");
    return code;
  }

  // Does not check who owns the code. `getReferralCodeDetails` calls `ownCode` first, and its
  // refusal keeps this from being reached for a foreign code.
  function statsOf(codeId: string) {
    const uses = store.referralUses.list(codeId);
    const count = (wanted: Status) => uses.filter(({ status }) => status === wanted).length;
    return {
      registeredUses: count(Status.REGISTERED),
      qualifiedUses: count(Status.QUALIFIED),
      approvedUses: count(Status.APPROVED),
      rewardedUses: count(Status.REWARDED),
      rejectedUses: count(Status.REJECTED),
      totalUses: uses.length,
    };
  }

  // The spread makes a new object, so the count goes into the answer and the stored code stays as
  // it is.
  const withUsage = (code: ReferralCode) =>
    create(ReferralCodeSchema, { ...code, usageCount: store.referralUses.list(code.id).length });

  // An entry without a creation time counts as the oldest and ends up last in the lists, which run
  // from new to old.
  const timeOf = ({ createdAt }: ReferralCode | ReferralUse) => (createdAt ? timestampMs(createdAt) : 0);

  return {
    listReferralProgramExperiences: () => ({ experiences: REFERRAL_PROGRAMS.map(({ experience }) => experience) }),

    getReferralProgramExperience: ({ programKey }) => {
      const experience = findProgram(programKey)?.experience;
      if (!experience) throw notFound("programme");
      return { experience };
    },

    listReferralCodes: ({ programKey }, context) => {
      const codes = store.referralCodes.list(callerOf(context).organizationId);
      return {
        codes: codes
          .filter((code) => !programKey || code.programKey === programKey)
          .sort((one, other) => timeOf(other) - timeOf(one))
          .map(withUsage),
      };
    },

    getReferralCodeDetails: ({ codeId }, context) => ({
      code: withUsage(ownCode(context, codeId)),
      stats: statsOf(codeId),
    }),

    listReferralUses: ({ codeId, limit, offset }, context) => {
      const uses = store.referralUses
        .list(ownCode(context, codeId).id)
        .sort((one, other) => timeOf(other) - timeOf(one));
      // An unset limit arrives as 0 and means 50: with offset 40 that gives the uses at positions
      // 40 to 89. `totalCount` is taken before the cut, so a client can tell whether more follow.
      return { uses: uses.slice(offset, offset + (limit || 50)), totalCount: uses.length };
    },

    createInvite: ({ programKey }, context) => {
      const { organizationId, userId } = callerOf(context);
      const experience = findProgram(programKey)?.experience;
      if (!experience) throw notFound("programme");
      const codes = store.referralCodes.list(organizationId);
      if (codes.filter((code) => code.programKey === programKey).length >= MAX_CODES) {
        throw refusal(Code.ResourceExhausted, "REFERRAL_CODE_LIMIT", "there are enough codes");
      }
      const name = referralCodeOf(accounts.user.find(({ id }) => id === userId)?.email);
      // Looks through the codes of all organizations, since `registerReferral` finds a code by its
      // text alone. The first is SABINE.KESSLER, and with that one taken the next is
      // SABINE.KESSLER-2. The comparison by prefix makes the numbered ones count as well.
      const taken = store.referralCodes.list().filter(({ code }) => code.startsWith(name)).length;
      const code = create(ReferralCodeSchema, {
        id: randomUUID(),
        programKey,
        code: taken ? `${name}-${taken + 1}` : name,
        status: ReferralCodeStatus.ACTIVE,
        rewardAmountCents: experience.rewardAmountCents,
        rewardCurrency: experience.rewardCurrency,
        createdAt: timestampFromDate(clock.now()),
      });
      // The third argument files the code under the organization, which `ownCode` and the list of
      // codes go by.
      return { code: store.referralCodes.put(code.id, code, organizationId) };
    },

    deactivateReferralCode: ({ codeId }, context) => {
      const code = ownCode(context, codeId);
      code.status = ReferralCodeStatus.DEACTIVATED;
      return { code: store.referralCodes.put(codeId, code) };
    },

    registerReferral({ code: text, programKey }, context) {
      const { organizationId, userId } = callerOf(context);
      // Brought into the form that `referralCodeOf` produces, so " sabine.kessler " is found as
      // SABINE.KESSLER.
      const wanted = text.trim().toUpperCase();
      const code = store.referralCodes.list().find((one) => one.code === wanted);
      // A user can be named as referrer without ever having created a code, because the first part
      // of the address is enough.
      const referrer = accounts.user.find(({ email }) => referralCodeOf(email) === wanted);
      // Nobody can recommend himself: neither by his own address nor by a code of his own
      // organization. Both are answered like an unknown code.
      const isOwn = referrer?.id === userId || (code && store.referralCodes.ownerOf(code.id) === organizationId);
      if ((!code && !referrer) || isOwn) throw notFound("referral code");
      // The entry belongs to the organization that was invited, whatever the programme, so a
      // second recommendation fails under another programme too.
      if (store.values.has(referrerOf(organizationId))) {
        throw new ConnectError("this organization was recommended before", Code.AlreadyExists);
      }
      const now = timestampFromDate(clock.now());
      const use = create(ReferralUseSchema, {
        id: randomUUID(),
        codeId: code?.id,
        programKey,
        inviteeDisplayName: String(accounts.organization.find(({ id }) => id === organizationId)?.name ?? ""),
        status: Status.REGISTERED,
        createdAt: now,
        registeredAt: now,
        progress: findProgram(programKey)?.conditions,
      });
      // Written with or without a stored code, as it is what blocks a second registration. The use
      // itself is filed only where there is a code, since uses are listed by code id.
      store.values.set(referrerOf(organizationId), { id: use.id, code: wanted, programKey });
      if (code) store.referralUses.put(use.id, use, code.id);
      return { use };
    },
  };
}
