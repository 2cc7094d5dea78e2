import { resolveOrderBookerPresentation, resolveOrderFulfillmentParty } from "#app/order-detail";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import type { OrderViewer } from "../use-order-viewer";
import { OrderSheetRow } from "./order-sheet-parts";

type PeopleSectionsProps = { order: Order; viewer: OrderViewer; isCustomer: boolean };

/** A fleet sees its customer, a customer sees his carrier. */
export function PeopleSections({ order, viewer, isCustomer }: PeopleSectionsProps) {
  const t = useTranslations();
  if (isCustomer) {
    const { name } = resolveOrderFulfillmentParty(order);
    return name ? <OrderSheetRow label={t("orderSheet.section.carrier")}>{name}</OrderSheetRow> : null;
  }
  const booker = resolveOrderBookerPresentation(order, {
    activeOrganizationId: viewer.organizationId,
    activeOrganizationType: viewer.organizationType,
    activeOrganizationName: viewer.organizationName,
    currentUserId: viewer.userId,
    currentUserName: viewer.userName,
    currentUserEmail: viewer.userEmail,
  });
  const contact = [booker.bookingContactName, booker.contactDetail].filter(Boolean).join(" · ");
  // Nobody needs to read that his own company has ordered.
  const name = booker.isCurrentAccount ? undefined : booker.primaryName;
  if (!name && !contact) return null;
  return (
    <OrderSheetRow label={t("fleetInternalOrders.columns.customer")}>
      <p className="font-medium">{name ?? contact}</p>
      {name && contact && <p className="text-trovela-grey">{contact}</p>}
    </OrderSheetRow>
  );
}
