/*
 * Turns the origin of an order into the platform's logo, one of two badges, or nothing. The cases
 * are tested from top to bottom and the first that fits decides.
 */
import { BookingProduct, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";

type OriginBadgeProps = {
  origin: OrderOrigin;
  bookingProduct?: BookingProduct;
  size?: "md" | "sm";
  className?: string;
};

/** Through whom an order came to the fleet: the platform, its customer, or its own dispatchers. */
export function OriginBadge({ origin, bookingProduct, size = "md", className }: OriginBadgeProps) {
  const t = useTranslations("ordersList.originBadge");
  const small = size === "sm";
  // The product outranks the origin: a special transport with the origin FLEET_INTERNAL still gets
  // the logo, not the internal badge.
  if (bookingProduct === BookingProduct.SPECIAL_TRANSPORT || origin === OrderOrigin.MARKETPLACE) {
    return (
      <img
        src="/logo/trovela-logo-blue.svg"
        alt={t("platform")}
        className={cn("w-auto max-w-none", small ? "h-6" : "h-7.5", className)}
      />
    );
  }
  const look = cn(small && "h-5 px-1.5 text-caps normal-case tracking-normal", className);
  if (origin === OrderOrigin.FLEET_INTERNAL) {
    return (
      <Badge variant="secondary" className={look}>
        {t("internal")}
      </Badge>
    );
  }
  // Only an unspecified origin is left to read as the customer's. An enum value added later would
  // draw nothing until it gets its own case.
  if (origin !== OrderOrigin.UNSPECIFIED) return null;
  return (
    <Badge variant="info" className={look}>
      {t("customer")}
    </Badge>
  );
}
