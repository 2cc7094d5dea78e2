/*
 * Lists earned rewards with their amount, terms and state, and draws nothing when there are none.
 * Each reward passes through rewardView for its formatted amounts and dates. STATES then gives the
 * colour of its badge, and the same key finds the badge's text.
 */
import { Banknote, Ticket } from "lucide-react";
import { dateFormats } from "#app/runtime";
import type { MissionReward } from "#sdk/gen/promotions/v1/missions_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, type BadgeProps } from "#ui/foundation";
import { rewardView } from "../rules/mission-view";

/**
 * A key added here also needs a text under `states.`, since isKnown lets it through to the
 * translation.
 */
const STATES = {
  available: "success",
  pending: "warning",
  funding: "warning",
  reserved: "info",
  redeemed: "secondary",
  expired: "secondary",
  revoked: "destructive",
  recovery_required: "warning",
} as const satisfies Record<string, BadgeProps["variant"]>;

/**
 * Looks at own keys only; with `in`, an inherited name such as "toString" would pass as a state.
 */
const isKnown = (status: string): status is keyof typeof STATES => Object.hasOwn(STATES, status);

/** What has been earned, and what became of it. */
export function RewardsSection({ rewards }: { rewards: readonly MissionReward[] }) {
  const t = useTranslations("missions");
  const locale = useLocale();
  if (rewards.length === 0) return null;
  const dateOf = (date: Date) => dateFormats(locale).date(date);
  return (
    <section className="flex flex-col gap-3">
      <h3 className="font-semibold text-lg">{t("rewardsTitle")}</h3>
      <ul className="flex flex-col divide-y divide-trovela-creme rounded-2xl bg-white px-5 shadow-xs">
        {rewards.map((reward) => {
          const { id, amount, minimumBooking, cash, status, expiresAt } = rewardView(reward, locale);
          const Icon = cash ? Banknote : Ticket;
          // Cash has no minimum booking, and a reward without an expiry has no date. The filter
          // removes these gaps before the facts are joined.
          const details = [
            !cash && t("minimumBooking", { amount: minimumBooking }),
            expiresAt && t("expires", { date: dateOf(expiresAt) }),
          ].filter(Boolean);
          // A status that is not in STATES is shown as it arrives, in the neutral colour, instead
          // of asking for a text that may not exist.
          return (
            <li key={id} className="flex items-center gap-4 py-4">
              <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
              <div className="min-w-0 flex-1">
                <p className="font-medium">{t(cash ? "cash" : "voucher", { amount })}</p>
                {details.length > 0 && <p className="text-sm text-trovela-grey">{joinFacts(details)}</p>}
              </div>
              <Badge variant={isKnown(status) ? STATES[status] : "secondary"}>
                {isKnown(status) ? t(`states.${status}`) : status}
              </Badge>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
