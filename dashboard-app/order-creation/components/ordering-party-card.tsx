/*
 * Lets a fleet pick the customer of an order, as a bare field or inside a card whose summary names
 * the choice. Both read the same context from the caller; a pick is translated by
 * `crmContextOfParty` and handed back as a whole new context.
 */
import { Building2 } from "lucide-react";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { CrmPartyField } from "../customer/crm-party-field";
import { crmContextOfParty, type OrderCrmContext } from "../rules/order-crm-context";
import type { ContactSnapshot } from "../rules/order-stop";
import { OrderFormCard } from "./frame/order-form-card";

type OrderingPartyFieldProps = {
  organizationId: string;
  value: OrderCrmContext | undefined;
  onChange: (context: OrderCrmContext) => void;
  /** What the fleet calls this customer. */
  term?: "customer" | "orderingParty";
  /** What stands around the field says the same. */
  isLabelHidden?: boolean;
  /** Who has written the order. */
  suggestedContact?: ContactSnapshot | undefined;
};

/** For which of its customers a fleet drives an order. */
export function OrderingPartyCard(props: OrderingPartyFieldProps) {
  // No namespace here, because the title and the fallback come from two different ones.
  const t = useTranslations();
  return (
    <OrderFormCard
      id="order-ordering-party"
      icon={Building2}
      title={t(`chatPresentation.${props.term ?? "orderingParty"}`)}
      summary={
        joinFacts([...new Set([nameOf(props.value), props.value?.contactSnapshot?.name])]) ||
        t("fleetInternalOrders.customerFallback")
      }
    >
      <OrderingPartyField {...props} isLabelHidden />
    </OrderFormCard>
  );
}

/**
 * An empty account name also falls through to the contact. A contact without an account then
 * yields its name twice in the card, where the `Set` shows it once.
 */
const nameOf = (context: OrderCrmContext | undefined): string =>
  context?.crmAccountDisplayName || context?.contactSnapshot?.name || "";

export function OrderingPartyField(props: OrderingPartyFieldProps) {
  const { organizationId, value, onChange, term = "orderingParty", isLabelHidden, suggestedContact } = props;
  const t = useTranslations("chatPresentation");
  // The account outranks the contact: with both ids the field shows the account, and only a
  // contact alone counts as a person.
  const id = value?.crmAccountId || value?.crmContactId;
  return (
    <CrmPartyField
      organizationId={organizationId}
      label={t(term)}
      isLabelHidden={isLabelHidden ?? false}
      suggestedContact={suggestedContact}
      value={id ? { id, name: nameOf(value), isPerson: !value?.crmAccountId } : undefined}
      // The customers of single stops stay.
      onPick={(party) =>
        onChange({ ...(value?.stopContexts && { stopContexts: value.stopContexts }), ...crmContextOfParty(party) })
      }
    />
  );
}
