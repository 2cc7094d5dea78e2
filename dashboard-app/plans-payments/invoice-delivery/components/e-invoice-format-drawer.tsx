/*
 * Lets a user edit the e-invoice preferences of an organization in a drawer. The stored
 * preferences become form values, edits run through the record form, and saving validates them
 * before they are written back. The public sector switch decides which input appears: the
 * Leitweg-ID when it is on, the choice of format when it is off. A validation error is kept apart
 * from a failed save: the first shows at its field, the second as an alert below the form.
 */
import { useId, useState } from "react";
import { DashboardLink } from "#app/runtime";
import { readAnew, useRecordForm } from "#app/runtime/records";
import type { OrganizationEInvoicePreferences } from "#sdk/gen/payments/v1/invoicing_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { useTranslations } from "#ui/environment";
import { SelectField, Switch } from "#ui/fields";
import { Button, Input, Spinner } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { useEInvoicePreferences, useSaveEInvoicePreferences } from "../data/use-e-invoice-preferences";
import {
  type EInvoiceForm,
  type EInvoiceFormError,
  eInvoiceFormFromPreferences,
  isStructuredDelivery,
  validateLeitwegId,
  withPublicSector,
} from "../rules/e-invoice-form";

export type EInvoiceFormatDrawerProps = {
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  organizationId: string;
  organizationSettingsHref: string;
  preferences: OrganizationEInvoicePreferences;
};

/**
 * The keys serve as option values of the select field and as parts of translation keys, so
 * renaming one also affects its label.
 */
const FORMATS = {
  automatic: EInvoiceFormat.AUTOMATIC,
  zugferd: EInvoiceFormat.ZUGFERD,
  xrechnung: EInvoiceFormat.XRECHNUNG,
};
type FormatChoice = keyof typeof FORMATS;
const CHOICES = Object.keys(FORMATS) as FormatChoice[];

/** In which format the organization gets its invoices. */
export function EInvoiceFormatDrawer({ open, onOpenChange, ...form }: EInvoiceFormatDrawerProps) {
  // The form is mounted only while open, so each opening starts from the current preferences,
  // without old edits or errors.
  return open && <FormatDrawer {...form} onClose={() => onOpenChange(false)} />;
}

type FormatDrawerProps = Omit<EInvoiceFormatDrawerProps, "open" | "onOpenChange"> & { onClose: () => void };

function FormatDrawer({ organizationId, preferences, organizationSettingsHref, onClose }: FormatDrawerProps) {
  const t = useTranslations("settingsPage.invoiceDeliveryCard");
  const tCommon = useTranslations("common");
  // Prefixes the ids of the inputs, which link the label to the switch and let save find the field
  // to focus.
  const id = useId();
  const query = useEInvoicePreferences(organizationId);
  const store = useSaveEInvoicePreferences(organizationId);
  // The public sector flag, the format and the Leitweg-ID are grouped because the flag decides
  // which of the other two the user can edit.
  const edit = useRecordForm({
    record: preferences,
    valuesOf: eInvoiceFormFromPreferences,
    together: [["publicSector", "formatPreference", "leitwegId"]],
    read: () => readAnew(query),
    // The order of the spreads matters: the validated values replace the stored ones, and the
    // version of the record passed to save comes last, so it wins over the one in the preferences
    // prop. The values written are those validateLeitwegId returns, not the raw input.
    save: ({ record: { version }, values }) => store({ ...preferences, ...validateLeitwegId(values).values, version }),
  });
  const { values: form } = edit;
  const [error, setError] = useState<EInvoiceFormError | null>(null);

  // Any edit clears the validation error, even one in another field; the next save checks the
  // whole form again.
  const change = (next: EInvoiceForm) => {
    edit.change(next);
    setError(null);
  };
  const save = () => {
    // An invalid form never reaches the mutation. The error picks the input to focus: a missing
    // buyer reference leads to "reference", any other error to "leitweg". The optional call covers
    // an input that is not on screen, since both are rendered conditionally.
    const checked = validateLeitwegId(form);
    if (checked.error) {
      setError(checked.error);
      const field = checked.error === "buyer_reference_required" ? "reference" : "leitweg";
      document.getElementById(`${id}-${field}`)?.focus();
      return;
    }
    // Closes only on success; after a failure the drawer stays open and the input is kept.
    edit.save.mutate(undefined, { onSuccess: onClose });
  };
  const isSaving = edit.save.isPending;
  const problem = edit.problem(t("format.saveFailed"));
  // Returns text only if the current error is one of those the input names, so a missing buyer
  // reference does not appear under the Leitweg-ID.
  const messageFor = (...errors: EInvoiceFormError[]) =>
    error && errors.includes(error) ? t(`format.errors.${error}`) : undefined;

  // The drawer is always open while mounted; closing means telling the parent, which then unmounts
  // it. A change to open is ignored.
  return (
    <Drawer open onOpenChange={(next) => next || onClose()} isChanged={edit.isChanged} isSaving={isSaving}>
      <DrawerPanel showBackdrop>
        <form
          noValidate
          className="flex min-h-0 flex-1 flex-col"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            save();
          }}
        >
          <DrawerPanelHeader
            title={t("format.title")}
            description={t("format.description")}
            closeLabel={tCommon("close")}
            closeDisabled={isSaving}
          />
          <DrawerPanelBody className="flex flex-col gap-5">
            <div className="flex items-center justify-between gap-4">
              <label htmlFor={`${id}-public`} className="font-medium text-label">
                {t("format.publicSector")}
              </label>
              <Switch
                id={`${id}-public`}
                checked={form.publicSector}
                onCheckedChange={(isOn) => change(withPublicSector(form, isOn))}
              />
            </div>
            {form.publicSector ? (
              <Input
                id={`${id}-leitweg`}
                size="sm"
                label={t("format.leitwegId")}
                placeholder="04011000-1234512345-06"
                value={form.leitwegId}
                errorText={messageFor("leitweg_required", "leitweg_invalid")}
                onChange={({ currentTarget }) => change({ ...form, leitwegId: currentTarget.value })}
              />
            ) : (
              <SelectField
                id={`${id}-format`}
                size="sm"
                label={t("format.choice")}
                value={CHOICES.find((choice) => FORMATS[choice] === form.formatPreference)}
                options={CHOICES.map((value) => ({
                  value,
                  label: value === "automatic" ? t("format.automatic") : t(`formats.${value}`),
                }))}
                onValueChange={(choice) => change({ ...form, formatPreference: FORMATS[choice] })}
              />
            )}
            {isStructuredDelivery(form) && (
              <Input
                id={`${id}-reference`}
                size="sm"
                label={t("format.buyerReference")}
                helperText={t("format.buyerReferenceHint")}
                value={form.buyerReference}
                errorText={messageFor("buyer_reference_required")}
                onChange={({ currentTarget }) => change({ ...form, buyerReference: currentTarget.value })}
              />
            )}
            <DashboardLink href={organizationSettingsHref} className="self-start text-sm underline">
              {t("format.companyDetails")}
            </DashboardLink>
            {problem && (
              <p role="alert" className="text-destructive text-sm">
                {problem}
              </p>
            )}
          </DrawerPanelBody>
          <DrawerPanelFooter>
            <Button type="submit" size="sm" disabled={isSaving || !edit.isChanged}>
              {isSaving && <Spinner className="size-4" />}
              {t("format.save")}
            </Button>
            <DrawerClose render={<Button variant="secondary" size="sm" disabled={isSaving} />}>
              {t("format.cancel")}
            </DrawerClose>
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}
