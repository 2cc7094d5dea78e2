/*
 * Picks the customer to bill from the CRM accounts, or opens a dialog to create one. Both ways end
 * in the same onChange: a picked account is converted to a customer first, a created one is passed
 * on as it comes. The choice belongs to the caller; only whether the dialog is open is kept here.
 */
import { Plus } from "lucide-react";
import { useRef, useState } from "react";
import { CrmAccountPicker } from "#app/fleet/partners";
import type { FleetInvoiceCustomer } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { type ComboboxInputProps, Field } from "#ui/fields";
import { Button } from "#ui/foundation";
import { customerFromCrmAccount } from "../rules/invoice-customer";
import { NewCustomerDialog } from "./new-customer-dialog";

type InvoiceCustomerPickerProps = {
  organizationId: string;
  customer: FleetInvoiceCustomer | undefined;
  onChange: (customer: FleetInvoiceCustomer) => void;
  disabled?: boolean;
  hideLabel?: boolean;
  size?: ComboboxInputProps["size"];
};

/** Chooses whom to bill among the fleet's business partners, or adds one. */
export function InvoiceCustomerPicker({
  organizationId,
  customer,
  onChange,
  disabled = false,
  hideLabel = false,
  size = "sm",
}: InvoiceCustomerPickerProps) {
  const t = useTranslations("fleetInvoices");
  const [isAdding, setAdding] = useState(false);
  // Shared by the picker's input and the dialog's finalFocus, so the focus has a field to go to
  // after the dialog, as the button that opened it sits in the footer of the closed list.
  const field = useRef<HTMLInputElement>(null);
  // Somebody may be billed who is not in the directory.
  const billed = customer?.legalName ?? "";

  // A customer without a CRM account cannot be the picker's value, so the value is null and the
  // name stands in as placeholder. "required" therefore depends on the customer and not on the
  // input's text, or such a customer would block the form. A change without an account is ignored
  // and leaves the current customer in place.
  const picker = (
    <CrmAccountPicker
      organizationId={organizationId}
      value={customer?.crmAccountId ? { crmAccountId: customer.crmAccountId, name: billed } : null}
      label={t("customer")}
      placeholder={billed || t("findCustomer")}
      allowName={false}
      isFixed
      disabled={disabled}
      field={{ ref: field, size, required: !customer, className: "border-2" }}
      onValueChange={(_, account) => account && onChange(customerFromCrmAccount(account))}
      footer={(close) => (
        <Button
          variant="ghost"
          size="chat"
          onClick={() => {
            // The list closes before the dialog opens, so the two do not lie over each other.
            close();
            setAdding(true);
          }}
        >
          <Plus aria-hidden="true" />
          {t("newCustomer")}
        </Button>
      )}
    />
  );

  // hideLabel drops only the surrounding field; the picker still receives its label.
  return (
    <div className="flex min-w-0 flex-col gap-2">
      {hideLabel ? picker : <Field label={t("customer")}>{picker}</Field>}
      <NewCustomerDialog
        organizationId={organizationId}
        open={isAdding}
        onClose={() => setAdding(false)}
        onCreated={onChange}
        finalFocus={field}
      />
    </div>
  );
}
