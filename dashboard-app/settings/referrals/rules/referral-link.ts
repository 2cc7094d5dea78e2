import { buildReferralInviteLink, buildReferralUrl } from "#app/runtime";
import { ReferralChannel } from "#sdk/gen/referrals/v1/referrals_pb";

type Invitation = { mode: ReferralChannel | undefined; code: string; programKey: string; locale: string };

/** What the user sends to others: it leads into one of the apps, or to a public page. */
export function referralShareLink({ mode, code, programKey, locale }: Invitation): string {
  const referral = { referralCode: code, programKey };
  if (mode === ReferralChannel.CUSTOMER_APP) return buildReferralInviteLink({ mode: "customer_app", ...referral });
  if (mode === ReferralChannel.DRIVER_APP) return buildReferralInviteLink({ mode: "driver_app", ...referral });
  return buildReferralUrl({ locale, code, programKey });
}
