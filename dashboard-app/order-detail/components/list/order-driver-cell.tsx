import { memo } from "react";
import { resolveAvatarImageUrl } from "#app/runtime";
import { AssignmentKind, type Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";

type DriverDisplay = { name?: string; photoUrl?: string; isExternal?: boolean };

const firstText = (...texts: (string | undefined)[]) => texts.map((text) => text?.trim()).find(Boolean);

/** Who drives an order, as its assignment names him; nothing while nobody does. */
export function orderDriverDisplay({ assignment }: Pick<Order, "assignment">): DriverDisplay | undefined {
  if (!assignment) return undefined;
  const { kind, externalAssignee, snapshotName, snapshotProfilePhotoUrl, driverUserId, memberId } = assignment;
  if (kind === AssignmentKind.EXTERNAL_DRIVER) {
    return { name: firstText(snapshotName, externalAssignee?.name, externalAssignee?.company), isExternal: true };
  }
  if (!firstText(driverUserId, memberId)) return undefined;
  return { name: firstText(snapshotName), photoUrl: firstText(snapshotProfilePhotoUrl) };
}

export const OrderDriverCell = memo(function OrderDriverCell({ order }: { order: Pick<Order, "assignment"> }) {
  const t = useTranslations("ordersList");
  const driver = orderDriverDisplay(order);
  if (!driver) return <span className="text-trovela-grey">{t("driver.unassigned")}</span>;
  const name = driver.name ?? (driver.photoUrl ? t("columns.driver") : t("driver.platform"));
  return (
    <span className="flex min-w-0 items-center gap-2">
      <Avatar className="size-6 text-[10px]">
        <AvatarImage src={resolveAvatarImageUrl(driver.photoUrl, 24) ?? undefined} />
        <AvatarFallback>{initials(name)}</AvatarFallback>
      </Avatar>
      <span className="truncate" title={name}>
        {name}
      </span>
    </span>
  );
});
