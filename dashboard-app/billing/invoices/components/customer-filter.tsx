/*
 * Wraps the account picker as a list filter whose value is a bare customer id held by the parent.
 * A choice is kept here with its name and reported upwards as an id; an id that came from
 * elsewhere has its name looked up first.
 */
import { useState } from "react";
import { CrmAccountPicker, type CustomerChoice, useCrmAccounts } from "#app/fleet/partners";
import { useTranslations } from "#ui/environment";

type CustomerFilterProps = {
  organizationId: string;
  /** Empty for all customers. */
  customerId: string;
  onChoose: (customerId: string) => void;
};

/** Narrows a list to one of thousands of customers, found by his name. */
export function CustomerFilter({ organizationId, customerId, onChoose }: CustomerFilterProps) {
  const t = useTranslations("fleetInvoices");
  const [chosen, setChosen] = useState<CustomerChoice | null>(null);
  // Turns false when the parent sets another id, so an outdated choice is passed over without
  // having to be cleared.
  const isKnown = chosen?.crmAccountId === customerId;
  // A link names a customer by his id alone.
  const [named] = useCrmAccounts(organizationId, isKnown ? [] : [customerId]);
  // The ellipsis stands in until the lookup has found the name.
  const value = isKnown ? chosen : { crmAccountId: customerId, name: named?.displayName ?? "…" };
  return (
    <div className="w-56 max-sm:w-full">
      <CrmAccountPicker
        organizationId={organizationId}
        value={customerId ? value : null}
        label={t("customer")}
        placeholder={t("list.allCustomers")}
        allowName={false}
        field={{
          className:
            "border-2 border-white shadow-xs placeholder:font-normal placeholder:text-trovela-navy max-sm:border-trovela-creme",
        }}
        onValueChange={(choice) => {
          setChosen(choice);
          // Clearing the picker yields null, which the parent receives as the empty id for all
          // customers.
          onChoose(choice?.crmAccountId ?? "");
        }}
      />
    </div>
  );
}
