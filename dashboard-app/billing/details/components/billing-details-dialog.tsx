/*
 * Lets the user enter, change or remove the address for an organization's invoices, and can
 * request the invoice of one order in the same step. The dialog loads the organization and owns
 * the save; the form inside it is mounted only once loading has ended, because it copies the
 * stored details into its state a single time. Submitting checks for missing fields first, while
 * removal asks for confirmation, and both end in the same function, which saves, reports the
 * result, informs the caller and closes.
 */
import { type FormEvent, useEffect, useRef, useState } from "react";
import { useSession } from "#app/runtime";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { CountrySelect, SelectFieldShell } from "#ui/fields";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useBillingOrganization, useSaveBillingDetails } from "../data/use-billing-details";
import {
  type BillingDetails,
  type BillingDetailsField,
  initialBillingDetails,
  missingBillingDetails,
  readBillingDetails,
} from "../rules/billing-details";

/**
 * Null details mean that the stored ones were removed. The flag is true only if an order was
 * given, details were saved and no refusal came back.
 */
type SavedBillingDetails = { details: BillingDetails | null; invoiceRequested: boolean };

export type BillingDetailsDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The order whose invoice is wanted as well. */
  orderId?: string | undefined;
  onSaved?: ((saved: SavedBillingDetails) => void) | undefined;
};

/** Asks to whom the organization's invoices are addressed. */
export function BillingDetailsDialog({ open, onOpenChange, orderId, onSaved }: BillingDetailsDialogProps) {
  const t = useTranslations("settingsPage.billingDetails");
  // Without an active organization this is the empty string, which the hooks below receive in
  // place of an id.
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const organization = useBillingOrganization(organizationId, open);
  const save = useSaveBillingDetails(organizationId, orderId);
  // The loading line is tied to isFetching, not to missing data, so the form does not start from
  // an older cached answer while a new one is under way.
  const { data, isFetching, isError } = organization;
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} isSaving={save.isPending} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("description")}</DialogDescription>
      </DialogHeader>
      {isFetching ? (
        <p role="status" className="flex items-center gap-2 py-6 text-sm">
          <Spinner className="size-4" />
          {t("loading")}
        </p>
      ) : isError || !data ? (
        <LoadFailure inline message={t("loadFailed")} onRetry={organization.refetch} />
      ) : (
        <BillingDetailsForm
          organization={data}
          orderId={orderId}
          save={save}
          onClose={() => onOpenChange(false)}
          onSaved={onSaved}
        />
      )}
    </EditorDialog>
  );
}

type BillingDetailsFormProps = Pick<BillingDetailsDialogProps, "orderId" | "onSaved"> & {
  organization: { name: string; metadata?: unknown };
  /**
   * The save belongs to the dialog and is handed down, so the dialog frame and the form's controls
   * go by the same pending state.
   */
  save: ReturnType<typeof useSaveBillingDetails>;
  onClose: () => void;
};

function BillingDetailsForm({ organization, orderId, save, onClose, onSaved }: BillingDetailsFormProps) {
  const t = useTranslations("settingsPage.billingDetails");
  const { name, metadata } = organization;
  // Fixed at the first render and never set again. It is both the starting value of the fields and
  // what finish sends along as the state the user began from.
  const [found] = useState(() => initialBillingDetails(metadata, name));
  const [details, setDetails] = useState(found);
  useUnsavedChanges(useIsChanged(details));
  const [missing, setMissing] = useState<BillingDetailsField[]>([]);
  const [isRemoving, setRemoving] = useState(false);
  // The form can be prefilled even when nothing is stored, so the prefilled values cannot tell
  // whether there is something to remove. Only details that readBillingDetails finds in the
  // metadata bring up the remove button.
  const isStored = readBillingDetails(metadata, name) !== null;
  const isSaving = save.isPending;
  const form = useRef<HTMLFormElement>(null);
  // The dialog opened before there was anything to type into.
  useEffect(() => form.current?.querySelector("input")?.focus(), []);

  // Saves the given details, or removes the stored ones when it gets null.
  async function finish(next: BillingDetails | null): Promise<void> {
    // A second call while a save is running does nothing.
    if (isSaving) return;
    try {
      // A refusal is returned, not thrown. It shows its own message and turns invoiceRequested
      // off, but the caller is still informed and the dialog still closes.
      const { refusal } = await save.save({ found, details: next });
      const invoiceRequested = Boolean(orderId && next && !refusal);
      if (refusal) toast.error(t(`refusal.${refusal}`));
      else toast.success(t(next ? (invoiceRequested ? "toast.invoiceRequested" : "toast.saved") : "toast.removed"));
      onSaved?.({ details: next, invoiceRequested });
      onClose();
    } catch {
      // When the save throws, the dialog stays open with everything that was typed, so the user
      // can try again.
      toast.error(t("toast.saveFailed"));
    }
  }

  function submit(event: FormEvent): void {
    event.preventDefault();
    // The dialog may lie over another form.
    event.stopPropagation();
    // The form is marked noValidate, so this check takes the place of the browser's own. Any
    // missing field stops the save and gets its error text; finish handles its own failures, which
    // is why its promise is not awaited.
    const lacks = missingBillingDetails(details);
    setMissing(lacks);
    if (lacks.length === 0) void finish(details);
  }

  // Editing a field clears the error of that field alone. The others keep theirs until the next
  // submit checks everything again.
  function change(field: BillingDetailsField, value: string): void {
    setDetails({ ...details, [field]: value });
    setMissing(missing.filter((other) => other !== field));
  }
  const errorOf = (field: BillingDetailsField) => (missing.includes(field) ? t("fieldRequired") : undefined);
  // Country is excluded because it is picked from a list and has its own control below.
  const text = (field: Exclude<BillingDetailsField, "country">, autoComplete: string) => (
    <StandardInput
      size="sm"
      label={t(`fields.${field}`)}
      autoComplete={autoComplete}
      value={details[field]}
      errorText={errorOf(field)}
      disabled={isSaving}
      onChange={({ target }) => change(field, target.value)}
    />
  );

  // Removal takes two clicks: the first only swaps the link for a confirmation, the second calls
  // finish with null. These buttons are of type "button", since a button in a form would otherwise
  // submit it and save the details.
  return (
    <form ref={form} noValidate onSubmit={submit} className="flex flex-col gap-4">
      {text("name", "billing organization")}
      {text("street", "billing street-address")}
      <div className="grid gap-4 sm:grid-cols-[1fr_2fr]">
        {text("postalCode", "billing postal-code")}
        {text("city", "billing address-level2")}
      </div>
      <SelectFieldShell id="billing-details-country" label={t("fields.country")} errorText={errorOf("country")}>
        {(control) => (
          <CountrySelect
            {...control}
            size="sm"
            value={details.country}
            disabled={isSaving}
            onChange={(country) => change("country", country)}
          />
        )}
      </SelectFieldShell>
      {isRemoving ? (
        <div role="alert" className="flex flex-wrap items-center gap-2 rounded-lg bg-red-bg p-3 text-sm">
          <p className="me-auto">{t("removeConfirm")}</p>
          <Button type="button" variant="outline" size="chat" disabled={isSaving} onClick={() => setRemoving(false)}>
            {t("keep")}
          </Button>
          <Button type="button" variant="destructive" size="chat" disabled={isSaving} onClick={() => void finish(null)}>
            {t("remove")}
          </Button>
        </div>
      ) : (
        isStored && (
          <Button
            type="button"
            variant="link"
            size="sm"
            className="self-start px-0 text-destructive"
            disabled={isSaving}
            onClick={() => setRemoving(true)}
          >
            {t("remove")}
          </Button>
        )
      )}
      <DialogFooter>
        <DialogClose disabled={isSaving} render={<Button variant="secondary" size="sm" />}>
          {t("cancel")}
        </DialogClose>
        <Button type="submit" size="sm" className="px-4" disabled={isSaving}>
          {isSaving && <Spinner className="size-4" />}
          {t(orderId ? "saveAndRequest" : "save")}
        </Button>
      </DialogFooter>
    </form>
  );
}
