/*
 * Turns the notice state of a stop into a short label and a tone. The hook reads the translations
 * and returns a plain function, so that a caller can label many stops in a loop, where a hook
 * could not be called.
 */
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import type { StopArrivalNoticeState } from "./arrival-rule";

const missingKeys = { contact: "chipMissingContact", phone: "chipMissingPhone", email: "chipMissingEmail" } as const;

export type NoticePlanText = { label: string; tone: "default" | "warning" };

/** What is planned for the people at a stop, in a few words; nothing where nothing is. */
export function useNoticePlanText(): (plan: StopArrivalNoticeState) => NoticePlanText | undefined {
  const t = useTranslations("orderSheet.arrivalNotice");
  const tChannel = useTranslations("shipmentNotifications.channel");
  return (plan) => {
    const { state, leadMinutes: minutes, onDeparture } = plan;
    if (state === "missing_contact") return { label: t(missingKeys[plan.missing]), tone: "warning" };
    if (state === "off") return { label: t("chipOff"), tone: "default" };
    // No label at all, unlike "off", which gets one. Past this line the plan's channels and
    // minutes are put into words.
    if (state === "none") return undefined;
    const channels = joinWords(plan.channels.map((channel) => tChannel(channel)));
    const key = onDeparture ? "chipPlannedWithDeparture" : "chipPlanned";
    return { label: t(key, { minutes, channels }), tone: "default" };
  };
}
