/*
 * Lets the form say which customer an order is for, and translates between the order's stored
 * context and the party field. Reading takes a name and an id out of the context; picking builds a
 * new context from the party and passes it to `onChange`. The parent owns the value, so nothing is
 * kept here.
 */
import { Building2 } from "lucide-react";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { OrderFormCard } from "../components/frame/order-form-card";
import type { OrderCrmContext } from "../rules/order-crm-context";
import { CrmPartyField } from "./crm-party-field";

type OrderingPartyCardProps = {
  organizationId: string;
  value: OrderCrmContext | undefined;
  onChange: (context: OrderCrmContext) => void;
};

/** For which of its customers a fleet drives an order. */
export function OrderingPartyCard({ organizationId, value, onChange }: OrderingPartyCardProps) {
  const t = useTranslations();
  // Uses `||` so that an empty account name also gives way to the contact's name.
  const name = value?.crmAccountDisplayName || value?.contactSnapshot?.name || "";
  const id = value?.crmAccountId || value?.crmContactId;
  return (
    <OrderFormCard
      id="order-ordering-party"
      icon={Building2}
      title={t("chatPresentation.orderingParty")}
      summary={name || t("fleetInternalOrders.customerFallback")}
    >
      <CrmPartyField
        organizationId={organizationId}
        label={t("chatPresentation.orderingParty")}
        isLabelHidden
        value={id ? { id, name } : undefined}
        // The customers of single stops stay.
        onPick={(party) =>
          onChange({ ...(value?.stopContexts && { stopContexts: value.stopContexts }), ...crmContextOf(party) })
        }
      />
    </OrderFormCard>
  );
}

/**
 * Leaves out records without an id, so the context never carries a name without its record. A
 * party with `accountId` "a1" and an empty `contactId` yields just the two account fields. No
 * party yields an empty object, which clears the earlier customer.
 */
function crmContextOf(party: CrmOrderPrefill | undefined): OrderCrmContext {
  if (!party) return {};
  const {
    accountId,
    accountDisplayName,
    contactId,
    contactName: name,
    contactPhone: phone,
    contactEmail: email,
  } = party;
  return {
    ...(accountId && { crmAccountId: accountId, crmAccountDisplayName: accountDisplayName }),
    ...(contactId && { crmContactId: contactId, contactSnapshot: { name, phone, ...(email && { email }) } }),
  };
}
