import { Plus } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import type { FleetInvoiceCustomer } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxField,
  type ComboboxInputProps,
  ComboboxItem,
  ComboboxList,
  Field,
} from "#ui/fields";
import { Button } from "#ui/foundation";
import { useFleetInvoiceCustomers } from "../data/use-fleet-invoices";
import { customerFromCrmAccount } from "../rules/invoice-customer";
import { InvoiceErrorAlert } from "./invoice-error-alert";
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
  const { data, error, isPending, hasNextPage, isFetchingNextPage, isFetchNextPageError, fetchNextPage } =
    useFleetInvoiceCustomers(organizationId);
  const accounts = useMemo(() => data?.pages.flatMap((page) => page.accounts) ?? [], [data]);
  const chosen = accounts.find(({ id }) => id === customer?.crmAccountId) ?? null;
  const [isOpen, setOpen] = useState(false);
  const [isAdding, setAdding] = useState(false);
  const field = useRef<HTMLInputElement>(null);

  const picker = (
    <Combobox
      items={accounts}
      value={chosen}
      open={isOpen}
      onOpenChange={setOpen}
      onValueChange={(account: CrmAccount | null) => account && onChange(customerFromCrmAccount(account))}
      itemToStringLabel={({ displayName }: CrmAccount) => displayName}
      isItemEqualToValue={(one: CrmAccount, other: CrmAccount) => one.id === other.id}
      autoHighlight
      disabled={disabled}
    >
      <ComboboxField
        ref={field}
        label={t("customer")}
        // Somebody may be billed who is not in the directory.
        placeholder={customer?.legalName || t("findCustomer")}
        size={size}
        required={!customer}
        className="border-2"
      />
      <ComboboxContent className="max-h-80">
        <ComboboxEmpty>{data ? t("noCustomers") : isPending && t("loading")}</ComboboxEmpty>
        <ComboboxList>
          {(account: CrmAccount) => (
            <ComboboxItem key={account.id} value={account} className="text-sm">
              <span className="truncate">{account.displayName}</span>
            </ComboboxItem>
          )}
        </ComboboxList>
        <div className="sticky -bottom-1.5 -mx-1.5 -mb-1.5 flex gap-1 border-trovela-creme border-t bg-white p-1.5">
          <Button
            variant="ghost"
            size="chat"
            onClick={() => {
              setOpen(false);
              setAdding(true);
            }}
          >
            <Plus aria-hidden="true" />
            {t("newCustomer")}
          </Button>
          {hasNextPage && (
            <Button variant="ghost" size="chat" disabled={isFetchingNextPage} onClick={() => fetchNextPage()}>
              {t("loadMore")}
            </Button>
          )}
        </div>
      </ComboboxContent>
    </Combobox>
  );

  return (
    <div className="flex min-w-0 flex-col gap-2">
      {hideLabel ? picker : <Field label={t("customer")}>{picker}</Field>}
      {(!data || isFetchNextPageError) && <InvoiceErrorAlert error={error} />}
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
