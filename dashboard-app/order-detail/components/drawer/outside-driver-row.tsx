/*
 * Puts the external driver's card into the drawer's driver row. It works out from the order's
 * state and its existing links which actions the card receives, and leaves the actions themselves
 * to the caller's callbacks.
 */
import { useOrderLinks } from "#app/order-detail/actions";
import { ExternalTransportCard } from "#app/order-detail/external-transport";
import type { ExternalAssignee, Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import type { OrderDrawerActions } from "./order-drawer-actions";
import { OrderSheetRow } from "./order-sheet-parts";

type OutsideDriverRowProps = {
  order: Order;
  organizationId: string;
  assignee: ExternalAssignee;
  actions: OrderDrawerActions;
  onReassign: (() => void) | undefined;
  /** Opens the form that sends him a link to the order. */
  onSendLink: () => void;
};

/** Who drives the order without an account on the platform. */
export function OutsideDriverRow({
  order,
  organizationId,
  assignee,
  actions: { isOpen, lacksProof },
  onReassign,
  onSendLink,
}: OutsideDriverRowProps) {
  const t = useTranslations("ordersList.columns");
  const { data: links } = useOrderLinks(order.id);
  // Sending a link outlasts reassigning: an order that is no longer open but lacks proof still
  // gets onSendLink, while canReassign is false. Links that are not loaded yet count like an empty
  // list, so proofLinkSent turns true only once at least one link is known.
  return (
    <OrderSheetRow label={t("driver")}>
      <ExternalTransportCard
        organizationId={organizationId}
        order={order}
        assignee={assignee}
        lacksProof={lacksProof}
        onSendProofLink={isOpen || lacksProof ? onSendLink : undefined}
        proofLinkSent={Boolean(links?.length)}
        onReassign={onReassign}
        canReassign={isOpen}
      />
    </OrderSheetRow>
  );
}
