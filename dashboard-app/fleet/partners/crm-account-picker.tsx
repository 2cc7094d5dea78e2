import { useState } from "react";
import { NotRead } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Combobox, ComboboxContent, ComboboxEmpty, ComboboxField, ComboboxItem, ComboboxList } from "#ui/fields";
import { type CustomerChoice, customerKey } from "./customer-choice";
import { useCrmAccountSearch } from "./use-crm-account-search";

const NOBODY: ReadonlySet<string> = new Set();

type CrmAccountPickerProps = {
  id?: string;
  organizationId: string | null | undefined;
  value: CustomerChoice | null;
  label: string;
  placeholder: string;
  accountFilter?: "subcontractor";
  excludedAccountIds?: ReadonlySet<string>;
  /** Takes a name that stands in no directory. */
  allowName: boolean;
  onValueChange: (choice: CustomerChoice | null) => void;
};

type Item = CustomerChoice & { isTyped?: boolean };

/** A customer or subcontractor of the directory. The platform searches. */
export function CrmAccountPicker(props: CrmAccountPickerProps) {
  const { id, organizationId, value, label, placeholder, excludedAccountIds = NOBODY, allowName } = props;
  const t = useTranslations("fleetManagement.companyRules.pickers");
  const tList = useTranslations("fleetCrmManager");
  const [text, setText] = useState(value?.name ?? "");
  // The name of whoever is chosen stands in the field; it is nothing to search for.
  const searched = text === value?.name ? "" : text;
  const { found: reading, isSearching } = useCrmAccountSearch(organizationId, searched, props.accountFilter);

  const accounts = reading.data?.accounts;
  const found = accounts?.map(({ id: crmAccountId, displayName: name }): Item => ({ crmAccountId, name })) ?? [];
  const items = found.filter(
    ({ crmAccountId }) => crmAccountId === value?.crmAccountId || !excludedAccountIds.has(crmAccountId ?? ""),
  );
  const name = searched.trim();
  const isKnown = found.some((item) => item.name.toLocaleLowerCase() === name.toLocaleLowerCase());
  if (allowName && name && accounts && !isSearching && !isKnown)
    items.push({ crmAccountId: null, name, isTyped: true });
  if (value?.crmAccountId === null && value.name !== name) items.push(value);

  return (
    <Combobox
      items={items}
      isSearching={isSearching}
      value={value as Item | null}
      inputValue={text}
      onInputValueChange={(next) => setText(next)}
      onValueChange={(choice: Item | null) =>
        props.onValueChange(choice && { crmAccountId: choice.crmAccountId, name: choice.name })
      }
      itemToStringLabel={(item: Item) => item.name}
      isItemEqualToValue={(one: Item, other: Item) => customerKey(one) === customerKey(other)}
      disabled={!organizationId}
      autoHighlight
    >
      <ComboboxField id={id} label={label} placeholder={placeholder} clearLabel={t("clear")} />
      <ComboboxContent>
        <ComboboxEmpty>
          {accounts ? (
            t(isSearching ? "loading" : "crmNone")
          ) : (
            <NotRead
              of={reading}
              inline
              className="justify-center"
              failed={tList("loadFailed")}
              waiting={t("loading")}
            />
          )}
        </ComboboxEmpty>
        <ComboboxList>
          {(item: Item) => (
            <ComboboxItem key={customerKey(item)} value={item} className="text-sm">
              {item.isTyped ? t("useName", { name: item.name }) : item.name}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}
