import { DELIVERY_STATES, type PhoneMembershipInvite } from "#app/fleet/people";
import { useTranslations } from "#ui/environment";

/** How an invitation to a phone fares, for each way in which it went out. */
export function InvitationDeliveryStatus({ status }: { status: PhoneMembershipInvite["deliveryStatus"] }) {
  const t = useTranslations("teamInvite");
  const channels = (["sms", "whatsapp"] as const).flatMap((channel) => {
    const state = DELIVERY_STATES.find((known) => known === status[channel]) ?? "unknown";
    return state === "not_requested" ? [] : `${t(`channel.${channel}`)}: ${t(`deliveryState.${state}`)}`;
  });
  return <span>{channels.join(" · ")}</span>;
}
