/*
 * A search field that picks an account from the directory or, where allowed, takes a typed name.
 * The text drives the search, and its results become the items, joined by a row for the typed name
 * and by a chosen name that has no account. The choice itself belongs to the parent; here only the
 * text, the open state and the last seen name are kept. A pick goes up through onValueChange
 * together with the account it came from.
 */
import { type ComponentProps, type ReactNode, useState } from "react";
import { NotRead } from "#app/runtime/reading";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { Combobox, ComboboxContent, ComboboxEmpty, ComboboxField, ComboboxItem, ComboboxList } from "#ui/fields";
import { type CustomerChoice, customerKey } from "./customer-choice";
import { useCrmAccountSearch } from "./use-crm-account-search";

/**
 * One shared empty set serves as the default, instead of a new one for each render.
 */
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
  /** With his record, if he stands in the directory. */
  onValueChange: (choice: CustomerChoice | null, account: CrmAccount | undefined) => void;
  disabled?: boolean;
  /** Somebody has to be chosen: nobody takes the choice back, only another one. */
  isFixed?: boolean;
  /** More about the field itself. */
  field?: Pick<ComponentProps<typeof ComboboxField>, "ref" | "size" | "required" | "className">;
  /** Stands below those who were found, such as a button that adds somebody. */
  footer?: (close: () => void) => ReactNode;
};

/**
 * isTyped marks the row that offers the typed text. It is for display only and is removed before
 * the choice is passed on.
 */
type Item = CustomerChoice & { isTyped?: boolean };

/** A customer or subcontractor of the directory. The platform searches. */
export function CrmAccountPicker(props: CrmAccountPickerProps) {
  const { id, organizationId, value, label, placeholder, excludedAccountIds = NOBODY, allowName } = props;
  const t = useTranslations("fleetManagement.companyRules.pickers");
  const tList = useTranslations("fleetCrmManager");
  const [text, setText] = useState(value?.name ?? "");
  const [isOpen, setOpen] = useState(false);
  // A link knows only the id, and the name comes later.
  const [shownName, setShownName] = useState(value?.name ?? "");
  // State is set during rendering, so React renders again at once without showing the old name.
  // Storing the new name first makes the condition false next time, which ends the loop.
  if (shownName !== (value?.name ?? "")) {
    setShownName(value?.name ?? "");
    // The text follows only if it still matches the previous name. An empty field becomes "Depot"
    // when that name arrives, but something typed meanwhile stays.
    if (text === shownName) setText(value?.name ?? "");
  }
  // The name of whoever is chosen stands in the field; it is nothing to search for.
  const searched = text === value?.name ? "" : text;
  const { found: reading, isSearching } = useCrmAccountSearch(organizationId, searched, props.accountFilter);

  const accounts = reading.data?.accounts;
  const found = accounts?.map(({ id: crmAccountId, displayName: name }): Item => ({ crmAccountId, name })) ?? [];
  // The chosen account stays in the list even when it is excluded, since the field's own choice
  // may be among the excluded ids.
  const items = found.filter(
    ({ crmAccountId }) => crmAccountId === value?.crmAccountId || !excludedAccountIds.has(crmAccountId ?? ""),
  );
  const name = searched.trim();
  // Compared with all that was found, before exclusion, and without regard to case. Typing the
  // name of an excluded account therefore does not offer it as a free name.
  const isKnown = found.some((item) => item.name.toLocaleLowerCase() === name.toLocaleLowerCase());
  // Waits for the search to finish; before that, a name that is in the directory would briefly be
  // offered as unknown.
  if (allowName && name && accounts && !isSearching && !isKnown)
    items.push({ crmAccountId: null, name, isTyped: true });
  // A chosen free name has no account and would be missing from the results. It is added here
  // unless the typed text, once trimmed, is the same name, which avoids a double row.
  if (value?.crmAccountId === null && value.name !== name) items.push(value);

  // The choice is rebuilt from id and name, which drops isTyped. A free name or a cleared field
  // matches no account, so the parent receives undefined as the record. Items are compared by
  // customerKey because they are created anew on each render. Until accounts have been read, the
  // empty list shows the state of the reading instead of saying that nobody was found.
  return (
    <Combobox
      items={items}
      isSearching={isSearching}
      value={value as Item | null}
      inputValue={text}
      onInputValueChange={(next) => setText(next)}
      open={isOpen}
      onOpenChange={setOpen}
      onValueChange={(choice: Item | null) =>
        props.onValueChange(
          choice && { crmAccountId: choice.crmAccountId, name: choice.name },
          accounts?.find((account) => account.id === choice?.crmAccountId),
        )
      }
      itemToStringLabel={(item: Item) => item.name}
      isItemEqualToValue={(one: Item, other: Item) => customerKey(one) === customerKey(other)}
      disabled={!organizationId || props.disabled}
      autoHighlight
    >
      <ComboboxField
        id={id}
        label={label}
        placeholder={placeholder}
        {...(!props.isFixed && { clearLabel: t("clear") })}
        {...props.field}
      />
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
        {props.footer && (
          <div className="sticky -bottom-1.5 -mx-1.5 -mb-1.5 border-trovela-creme border-t bg-white p-1.5">
            {props.footer(() => setOpen(false))}
          </div>
        )}
      </ComboboxContent>
    </Combobox>
  );
}
