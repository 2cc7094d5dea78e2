/*
 * Builds the list of rules for a mission as translated lines and leaves out those that do not
 * apply. A welcome mission has its own two rules; the others combine origin, minimum, payment,
 * reward and start.
 */
import { useTranslations } from "#ui/environment";
import { type MissionView, missionOriginRule, startsAutomatically } from "../rules/mission-view";

type MissionConditionsProps = { id: string; view: MissionView; isFleet: boolean };

/** What counts in a mission, and what its reward can be used for. */
export function MissionConditions({ id, view, isFleet }: MissionConditionsProps) {
  const t = useTranslations("missions");
  const { nextReward, minimumTransport, minimumBooking, validDays, cashReward } = view;
  // Without a fleet, or without a known origin, this is undefined and its line drops out.
  const originRule = isFleet ? missionOriginRule(view.origins) : undefined;
  const rules = view.welcome
    ? [
        t("welcomeRule", { percent: view.welcomePercent, amount: nextReward }),
        t("minimumBooking", { amount: minimumTransport }),
      ]
    : [
        originRule && t(originRule),
        t("minimumTransport", { amount: minimumTransport }),
        t("paymentRule"),
        cashReward ? t("cashRule") : t("voucherRule", { amount: minimumBooking, days: validDays }),
        startsAutomatically(view) && t("automaticRule"),
      ];
  // Entries that are false or undefined are skipped. The text itself is the key.
  return (
    <ul id={id} className="flex list-disc flex-col gap-1.5 ps-5 text-sm text-trovela-grey">
      {rules.map((rule) => rule && <li key={rule}>{rule}</li>)}
    </ul>
  );
}
