/*
 * Edits a list of addresses as chips beside one draft text. The list belongs to the parent; only
 * the draft and its last problem live here. Committed text goes through addAddresses: accepted
 * addresses go up to the parent, refused text stays with its error.
 */
import { useState } from "react";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { ChipInput, SelectFieldShell } from "#ui/fields";
import { type AddressProblem, addAddresses } from "../rules/address-list";

type AddressListFieldProps = {
  id: string;
  label: string;
  hint: string;
  addresses: readonly string[];
  limit: number;
  disabled: boolean;
  onChange: (addresses: string[]) => void;
};

/** Several e-mail addresses. What was refused stays in the field until it is mended. */
export function AddressListField({ id, label, hint, addresses, limit, disabled, onChange }: AddressListFieldProps) {
  const t = useTranslations("shipmentNotifications");
  const [draft, setDraft] = useState("");
  const [problem, setProblem] = useState<AddressProblem>();
  // Text that has not become a chip is unknown to the parent, so it counts as unsaved.
  useUnsavedChanges(draft.trim() !== "");

  function commit(typed: string): void {
    const result = addAddresses(addresses, typed, limit);
    setProblem(result.problem);
    // Pasted text comes here first: it must not be lost either.
    setDraft(result.problem ? typed : "");
    // An equal length is taken to mean that nothing was added. The parent is then not called, as
    // in the profile card each call starts a save.
    if (result.addresses.length !== addresses.length) onChange(result.addresses);
  }

  return (
    <SelectFieldShell id={id} label={label} helperText={hint} errorText={problem && t(`error.${problem}`)}>
      {({ "aria-describedby": describedBy }) => (
        <ChipInput
          id={id}
          {...(describedBy && { "aria-describedby": describedBy })}
          chips={addresses.map((address) => ({ id: address, label: address }))}
          draft={draft}
          disabled={disabled}
          placeholder={t("email.placeholder")}
          onDraftChange={(next) => {
            setProblem(undefined);
            setDraft(next);
          }}
          onCommit={commit}
          onRemoveChip={(removed) => onChange(addresses.filter((address) => address !== removed))}
          onRemoveLast={() => onChange(addresses.slice(0, -1))}
          removeChipLabel={({ label: address }) => t("email.remove", { address })}
        />
      )}
    </SelectFieldShell>
  );
}
