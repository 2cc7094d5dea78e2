import { formatPhoneNumber } from "#app/runtime/phones";
import { ProofOfDeliveryDeliveryMethod, type ProofOfDeliveryUploadInvite } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";

const { LINK, EMAIL, SMS, WHATSAPP, PUSH } = ProofOfDeliveryDeliveryMethod;

const channels = [
  [EMAIL, "email"],
  [SMS, "sms"],
  [WHATSAPP, "whatsapp"],
  [PUSH, "push"],
] as const;

export type OrderLinkChannel = "link" | (typeof channels)[number][1];

/** What the history tells of one link to an order. */
export function orderLinkCard(invite: ProofOfDeliveryUploadInvite) {
  const { recipientName, recipientPhone, recipientEmail, deliveryMethods, revoked, expired } = invite;
  const sentBy: OrderLinkChannel[] = channels.flatMap(([method, name]) =>
    deliveryMethods.includes(method) ? [name] : [],
  );
  return {
    status: revoked ? ("revoked" as const) : expired ? ("expired" as const) : ("active" as const),
    recipient: joinFacts([
      recipientName.trim(),
      recipientPhone && formatPhoneNumber(recipientPhone),
      recipientEmail.trim(),
    ]),
    // The link itself is worth a word only when it went no other way.
    channels: sentBy.length > 0 || !deliveryMethods.includes(LINK) ? sentBy : (["link"] satisfies OrderLinkChannel[]),
  };
}
