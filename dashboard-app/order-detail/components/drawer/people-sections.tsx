import type { ReactNode } from "react";
import { isFleetInternalOrder, resolveOrderBookerPresentation, resolveOrderFulfillmentParty } from "#app/orders";
import { resolveAvatarImageUrl } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";
import type { OrderViewer } from "../use-order-viewer";
import { OrderSheetRow } from "./order-sheet-parts";

type PeopleSectionsProps = { order: Order; viewer: OrderViewer; isCustomer: boolean };

/** A fleet sees its customer and how he ordered, a customer sees his carrier. */
export function PeopleSections({ order, viewer, isCustomer }: PeopleSectionsProps) {
  const t = useTranslations();
  if (isCustomer) {
    const { name, logoUrl } = resolveOrderFulfillmentParty(order);
    return name ? <ContactRow label={t("orderSheet.section.carrier")} name={name} imageUrl={logoUrl} /> : null;
  }
  const booker = resolveOrderBookerPresentation(order, {
    activeOrganizationId: viewer.organizationId,
    activeOrganizationType: viewer.organizationType,
    activeOrganizationName: viewer.organizationName,
    currentUserId: viewer.userId,
    currentUserName: viewer.userName,
    currentUserEmail: viewer.userEmail,
  });
  const booked = joinFacts([booker.bookingContactName, booker.contactDetail]);
  // A dispatcher who has typed the order in is not whom to ring about it.
  const isInternal = isFleetInternalOrder(order);
  const person = isInternal ? order.crmContext?.contactSnapshot : undefined;
  const contact = isInternal && booked ? t("fleetInternalOrders.bookingContact", { name: booked }) : booked;
  const own = joinFacts([person?.name, person?.phone, person?.email]);
  // Nobody needs to read that his own company has ordered.
  const name = booker.isCurrentAccount ? undefined : booker.primaryName;
  if (!name && !contact && !own) return null;
  return (
    <ContactRow
      label={t("fleetInternalOrders.columns.customer")}
      name={name ?? (own || contact)}
      initialsOf={name ?? (own ? person?.name : booker.bookingContactName)}
      imageUrl={name && booker.imageUrl}
      detail={
        <>
          {name && own && <p className="text-trovela-navy">{own}</p>}
          {(name || own) && contact && <p>{contact}</p>}
        </>
      }
      badge={t(`orderSheet.intake.${booker.intakeKey}`)}
    />
  );
}

type ContactRowProps = {
  label: string;
  name: string;
  /** The name alone, where more stands beside it. */
  initialsOf?: string | undefined;
  imageUrl?: string | undefined;
  detail?: ReactNode;
  badge?: string;
};

const PICTURE_PX = 36;

function ContactRow({ label, name, initialsOf = name, imageUrl, detail, badge }: ContactRowProps) {
  return (
    <OrderSheetRow label={label}>
      <div className="flex items-center gap-3">
        <Avatar className="size-9">
          <AvatarImage src={resolveAvatarImageUrl(imageUrl, PICTURE_PX) ?? undefined} />
          <AvatarFallback aria-hidden="true">{initials(initialsOf)}</AvatarFallback>
        </Avatar>
        <div className="min-w-0 flex-1 break-words">
          <p className="font-medium">{name}</p>
          {detail && <div className="text-trovela-grey">{detail}</div>}
        </div>
        {badge && <Badge variant="outline">{badge}</Badge>}
      </div>
    </OrderSheetRow>
  );
}
