import type { PhoneMembershipInvite } from "#app/fleet/people";
import { deliveryChannelStates } from "#app/support-chat/notifications";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";

/** How an invitation to a phone fares, for each way in which it went out. */
export function InvitationDeliveryStatus({ status }: { status: PhoneMembershipInvite["deliveryStatus"] }) {
  const t = useTranslations("teamInvite");
  const channels = deliveryChannelStates(status).map(
    ({ channel, state }) => `${t(`channel.${channel}`)}: ${t(`deliveryState.${state}`)}`,
  );
  return <span>{joinFacts(channels)}</span>;
}
