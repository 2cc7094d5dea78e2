/*
 * Tells the viewer who is on the other side of the order. The policy chooses the direction: one
 * branch resolves the carrier or the platform handling the order, the other gathers the customer's
 * name, contact and way of booking. Both end in the same contact row. For a fleet dispatcher, a
 * customer with a linked user can also be opened in a drawer that is loaded on demand.
 */
import { type ReactNode, useState } from "react";
import type { PersonDetailDrawerProps } from "#app/fleet/people/components";
import {
  isFleetInternalOrder,
  type OrderDetailViewerPolicy,
  resolveOrderBookerPresentation,
  resolveOrderFulfillmentParty,
  resolveOrderHandling,
} from "#app/orders";
import { createLazyClientComponent, resolveAvatarImageUrl, useRemotePicture } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import type { Order, OrderDriverSnapshot } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";
import type { OrderViewer } from "../use-order-viewer";
import { OrderSheetRow } from "./order-sheet-parts";

/**
 * The dynamic import keeps the drawer's code out of the initial load. The import at the top brings
 * in its props as a type only, which leaves nothing at run time.
 */
const PersonDetailDrawer = createLazyClientComponent<PersonDetailDrawerProps>(
  async () => (await import("#app/fleet/people/components")).PersonDetailDrawer,
);

type PeopleSectionsProps = {
  order: Order;
  viewer: OrderViewer;
  policy: OrderDetailViewerPolicy;
  driver: OrderDriverSnapshot | undefined;
};

/**
 * Rewrites only the first plus sign with the digits right after it. In "Anna +49123456" that is
 * "+49123456", and the name stays untouched; text without such a match comes back unchanged.
 */
const withReadableNumber = (text: string) => text.replace(/\+\d+/, (number) => formatPhoneNumber(number));

/** A fleet sees its customer and how he ordered, a customer sees his carrier. */
export function PeopleSections({ order, viewer, policy, driver }: PeopleSectionsProps) {
  const t = useTranslations();
  const [isCustomerOpen, setCustomerOpen] = useState(false);
  if (policy.showCustomerUtilityActions) {
    const carrier = resolveOrderFulfillmentParty(order, driver);
    const { trovelaHandling: handling, status, assignment } = order;
    const platform = resolveOrderHandling({ handling, status, hasDriver: assignment !== undefined });
    // The platform stands in when no carrier name is known, or when the name comes from the source
    // "principal". A named carrier from any other source takes precedence.
    if (platform && (!carrier.name || carrier.source === "principal")) {
      return <ContactRow label={t(platform.labelKey)} name={platform.name} imageUrl={platform.logoUrl} />;
    }
    // A carrier without a name gives no row at all, even if it has a logo.
    const { name, logoUrl } = carrier;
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
  const booked = withReadableNumber(joinFacts([booker.bookingContactName, booker.contactDetail]));
  // A dispatcher who has typed the order in is not whom to ring about it.
  const isInternal = isFleetInternalOrder(order);
  // The contact snapshot is read only for internal orders. For these, the booking contact gets a
  // label around it, so that it isn't mistaken for the customer's own contact.
  const person = isInternal ? order.crmContext?.contactSnapshot : undefined;
  const contact = isInternal && booked ? t("fleetInternalOrders.bookingContact", { name: booked }) : booked;
  const own = withReadableNumber(joinFacts([person?.name, person?.phone, person?.email]));
  // Nobody needs to read that his own company has ordered.
  const name = booker.isCurrentAccount ? undefined : booker.primaryName;
  // One of the three texts is enough for a row, as each can serve as its headline.
  if (!name && !contact && !own) return null;
  // When undefined, the name is plain text and not a button. It takes a fleet dispatcher, a booker
  // other than the current account, and a linked user.
  const customerId = policy.kind === "fleet-dispatcher" && !booker.isCurrentAccount ? booker.linkedUserId : undefined;
  // The headline is the first text present of name, own and contact, and the detail adds only what
  // the headline hasn't used. Without a name but with both others, own moves up and contact stays
  // below; with contact alone, nothing is repeated. The picture belongs to the named customer, so
  // it is dropped when another text takes the headline.
  return (
    <>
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
        onOpen={customerId ? () => setCustomerOpen(true) : undefined}
      />
      {isCustomerOpen && (
        <PersonDetailDrawer
          open
          onOpenChange={setCustomerOpen}
          personId={customerId}
          orderId={order.id}
          subjectKind="customer"
        />
      )}
    </>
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
  /** Shows who that is. */
  onOpen?: (() => void) | undefined;
};

/**
 * Matches the avatar's size-9 class, which is 36 pixels at the default root font size. Change both
 * together.
 */
const PICTURE_PX = 36;

/**
 * Without initialsOf, the initials come from the whole headline, which may also hold a phone
 * number or an email address.
 */
function ContactRow({ label, name, initialsOf = name, imageUrl, detail, badge, onOpen }: ContactRowProps) {
  const picture = useRemotePicture(resolveAvatarImageUrl(imageUrl, PICTURE_PX));
  return (
    <OrderSheetRow label={label}>
      <div className="flex items-center gap-3">
        <Avatar className="size-9">
          <AvatarImage src={picture} />
          <AvatarFallback aria-hidden="true">{initials(initialsOf)}</AvatarFallback>
        </Avatar>
        <div className="min-w-0 flex-1 break-words">
          <p className="font-medium">
            {onOpen ? (
              <button
                type="button"
                onClick={onOpen}
                className="rounded-sm text-start underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
              >
                {name}
              </button>
            ) : (
              name
            )}
          </p>
          {detail && <div className="text-trovela-grey">{detail}</div>}
        </div>
        {badge && <Badge variant="outline">{badge}</Badge>}
      </div>
    </OrderSheetRow>
  );
}
