/*
 * Shows a dialog that creates a directory entry and hands it back to the order form. With an
 * `account` it adds a contact to that business partner, and without one it adds a new partner. The
 * outer component owns only the opening and closing, while the inner form holds the draft, seeds
 * it from what the order suggests and saves it. After a successful save the dialog is closed first
 * and the new party reported second; a failure leaves the draft in place for another try.
 */
import { type FormEvent, useId, useState } from "react";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { CrmAccountType } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button, Input, Spinner } from "#ui/foundation";
import { DialogFooter, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { ContactSnapshot } from "../rules/order-stop";
import { type CrmPartyHit, type NewCrmParty, useCreateCrmParty } from "./crm-directory";

type NewCrmPartyDialogProps = {
  organizationId: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  suggestedName: string;
  /** Whom the order itself names. */
  suggestedContact?: ContactSnapshot | undefined;
  /** The business partner who gets a contact; without him, a new one is added. */
  account: NewCrmParty["account"];
  onCreated: (party: CrmPartyHit) => void;
};

/** Adds somebody to the directory without leaving the order. */
export function NewCrmPartyDialog({ open, onOpenChange, ...form }: NewCrmPartyDialogProps) {
  const t = useTranslations("fleetCrmManager");
  // The form is mounted only while the dialog is open. Its initial state is therefore read from
  // the suggestions anew at each opening, and an abandoned draft doesn't come back.
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)}>
      <DialogTitle>{t(form.account ? "newContact" : "newAccount")}</DialogTitle>
      {open && <NewCrmPartyForm {...form} onDone={() => onOpenChange(false)} />}
    </EditorDialog>
  );
}

/**
 * Pairs the key used for the select and its translation with the value that is sent. The order
 * here is the order of the options.
 */
const TYPES = [
  ["company", CrmAccountType.COMPANY],
  ["branch", CrmAccountType.BRANCH],
  ["store", CrmAccountType.STORE],
  ["individual", CrmAccountType.INDIVIDUAL],
] as const;

type NewCrmPartyFormProps = Omit<NewCrmPartyDialogProps, "open" | "onOpenChange"> & { onDone: () => void };

function NewCrmPartyForm({
  organizationId,
  suggestedName,
  suggestedContact,
  account,
  onCreated,
  onDone,
}: NewCrmPartyFormProps) {
  const t = useTranslations("fleetCrmManager");
  const tContact = useTranslations("deliveryModal");
  const tForm = useTranslations("dashboardPlaceOrder");
  const typeId = useId();
  const createParty = useCreateCrmParty(organizationId);
  // The blanks stand in for whatever the suggestion lacks, so the inputs below start with strings
  // and not with undefined.
  const person = { name: "", phone: "", email: "", ...suggestedContact };
  // An existing partner's name wins and its input is locked. Otherwise the first non-empty
  // suggestion counts: with `suggestedName` "" and a contact named "Optik", the field starts with
  // "Optik".
  const [name, setName] = useState(account?.displayName ?? (suggestedName || person.name));
  // The select is hidden when there is an `account`, so "company" then goes along unchanged with
  // the request.
  const [type, setType] = useState<(typeof TYPES)[number][0]>("company");
  const [contact, setContact] = useState({ name: person.name, phone: person.phone, email: person.email, role: "" });
  const [isSaving, setSaving] = useState(false);
  useUnsavedChanges(useIsChanged({ name, type, contact }), isSaving);

  // Ends in one of two ways: the party is created and the dialog goes away, or a message appears
  // and the form can be submitted again.
  async function save(event: FormEvent): Promise<void> {
    event.preventDefault();
    // React passes a submit event up through its component tree, even out of a portal. Stopping it
    // keeps a form further up from taking this submit for its own.
    event.stopPropagation();
    setSaving(true);
    try {
      // Looks up the value behind the chosen key, for example "store" gives
      // `CrmAccountType.STORE`. The fallback satisfies the type of `find`, which may return
      // undefined.
      const code = TYPES.find(([key]) => key === type)?.[1] ?? CrmAccountType.COMPANY;
      const party = await createParty({ name, type: code, contact, account });
      // `isSaving` isn't reset on this path: closing the dialog unmounts the form together with
      // its state.
      onDone();
      onCreated(party);
    } catch {
      toast.error(tForm("internalCrmCreateError"));
      // Needed only here, where the form stays on screen: it enables the save button again with
      // the entries kept.
      setSaving(false);
    }
  }

  return (
    <form className="flex flex-col gap-4" onSubmit={save}>
      <Input
        size="sm"
        label={t("accountName")}
        required
        disabled={account !== undefined}
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      {!account && (
        <SelectField
          id={typeId}
          size="sm"
          label={t("accountTypeLabel")}
          value={type}
          options={TYPES.map(([value]) => ({ value, label: t(`accountTypes.${value}`) }))}
          onValueChange={(value) => setType(value as typeof type)}
        />
      )}
      <Input
        size="sm"
        label={tContact("contactPerson")}
        value={contact.name}
        onChange={({ target }) => setContact({ ...contact, name: target.value })}
      />
      {account && (
        <Input
          size="sm"
          label={t("contactFields.role")}
          helperText={t("contactFields.roleHint")}
          value={contact.role}
          onChange={({ target }) => setContact({ ...contact, role: target.value })}
        />
      )}
      <div className="grid gap-4 sm:grid-cols-2">
        <Input
          size="sm"
          type="tel"
          label={tContact("phoneNumber")}
          value={contact.phone}
          onChange={({ target }) => setContact({ ...contact, phone: target.value })}
        />
        <Input
          size="sm"
          type="email"
          label={tContact("email")}
          value={contact.email}
          onChange={({ target }) => setContact({ ...contact, email: target.value })}
        />
      </div>
      <DialogFooter>
        <Button
          type="submit"
          size="sm"
          disabled={isSaving || !name.trim() || (account !== undefined && !contact.name.trim())}
        >
          {isSaving && <Spinner className="size-4" />}
          {tContact("save")}
        </Button>
      </DialogFooter>
    </form>
  );
}
