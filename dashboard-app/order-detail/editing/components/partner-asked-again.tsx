import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { agreedPartner, isOnOtherDay } from "../rules/partner-consent";

type PartnerAskedAgainProps = {
  order: Order;
  /** When the goods are to be fetched from now on. */
  pickupAt: Date | null;
};

/** Says before an order goes to another day that this costs the partner's yes. */
export function PartnerAskedAgain({ order, pickupAt }: PartnerAskedAgainProps) {
  const t = useTranslations("carrierEngagement");
  const partner = agreedPartner(order);
  if (!partner || !pickupAt || !isOnOtherDay(order, pickupAt)) return null;
  return (
    <p role="status" className="text-amber-text text-sm">
      {t("asksAgain", { name: partner })}
    </p>
  );
}
