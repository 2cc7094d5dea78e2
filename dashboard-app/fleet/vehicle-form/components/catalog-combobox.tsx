import { type ReactNode, useState } from "react";
import { Combobox, ComboboxContent, ComboboxEmpty, ComboboxField, ComboboxItem, ComboboxList } from "#ui/fields";

type Entry = { id: string; name: string };

/** An entry of the list that the catalogue does not have yet. */
const NEW_ID = "";

export type CatalogComboboxProps<Choice extends Entry> = {
  id: string;
  label: string;
  placeholder: string;
  value: Choice | null;
  choices: readonly Choice[];
  /** The text that the choices are looked up by. */
  onSearch: (text: string) => void;
  onChange: (choice: Choice | null) => void;
  /** Offers to add what was typed when the catalogue lacks it. */
  proposal?: { label: (name: string) => string; onPropose: (name: string) => void };
  /** Stands where no choice is: nothing found, or still looking. */
  emptyLabel: string;
  renderIcon?: (choice: Choice) => ReactNode;
  invalid?: boolean;
  describedBy?: string | undefined;
  disabled?: boolean;
};

/** A maker or a model, found by typing. */
export function CatalogCombobox<Choice extends Entry>({
  id,
  label,
  placeholder,
  value,
  choices,
  onSearch,
  onChange,
  proposal,
  emptyLabel,
  renderIcon,
  invalid,
  describedBy,
  disabled,
}: CatalogComboboxProps<Choice>) {
  const [typed, setTyped] = useState("");
  const name = typed.trim();
  const isKnown = choices.some((choice) => choice.name.toLowerCase() === name.toLowerCase());
  const items: (Choice | Entry)[] = proposal && name && !isKnown ? [...choices, { id: NEW_ID, name }] : [...choices];
  return (
    <Combobox
      // What fits the typed text is sorted out here too: the platform's answer for it may still be on its way.
      items={items}
      value={value}
      disabled={disabled}
      onValueChange={(choice: Choice | Entry | null) => {
        if (choice?.id === NEW_ID) proposal?.onPropose(choice.name);
        else onChange(choice as Choice | null);
      }}
      onInputValueChange={(text, { reason }) => {
        // A choice fills the field too, but asks for nothing.
        const search = reason === "input-change" ? text : "";
        setTyped(search);
        onSearch(search);
      }}
      itemToStringLabel={(choice: Entry) => choice.name}
      isItemEqualToValue={(one: Entry, other: Entry) => one.id === other.id}
      autoHighlight
    >
      <ComboboxField
        id={id}
        label={label}
        placeholder={placeholder}
        aria-invalid={invalid || undefined}
        aria-describedby={describedBy}
        className="border-2 placeholder:font-normal"
      />
      <ComboboxContent>
        <ComboboxEmpty>{emptyLabel}</ComboboxEmpty>
        <ComboboxList>
          {(choice: Choice | Entry) => (
            <ComboboxItem key={choice.id || "new"} value={choice} className="text-sm">
              {choice.id === NEW_ID ? (
                proposal?.label(choice.name)
              ) : (
                <>
                  {renderIcon?.(choice as Choice)}
                  {choice.name}
                </>
              )}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}
