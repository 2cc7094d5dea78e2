import { Code, ConnectError } from "@connectrpc/connect";
import { useId, useState } from "react";
import { DashboardLink } from "#app/runtime";
import type { OrganizationEInvoicePreferences } from "#sdk/gen/payments/v1/invoicing_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { useTranslations } from "#ui/environment";
import { SelectField, Switch } from "#ui/fields";
import { Button, Input, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { useUpdateEInvoicePreferences } from "../data/use-e-invoice-preferences";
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

const FORMATS = {
  automatic: EInvoiceFormat.AUTOMATIC,
  zugferd: EInvoiceFormat.ZUGFERD,
  xrechnung: EInvoiceFormat.XRECHNUNG,
};
type FormatChoice = keyof typeof FORMATS;
const CHOICES = Object.keys(FORMATS) as FormatChoice[];

/** In which format the organization gets its invoices. */
export function EInvoiceFormatDrawer({ open, onOpenChange, organizationId, ...form }: EInvoiceFormatDrawerProps) {
  const update = useUpdateEInvoicePreferences(organizationId);
  const close = () => {
    update.reset();
    onOpenChange(false);
  };
  return (
    <Drawer open={open} onOpenChange={(isOpen) => !isOpen && !update.isPending && close()}>
      <DrawerPanel showBackdrop>{open && <FormatForm {...form} update={update} onClose={close} />}</DrawerPanel>
    </Drawer>
  );
}

type FormatFormProps = Pick<EInvoiceFormatDrawerProps, "preferences" | "organizationSettingsHref"> & {
  update: ReturnType<typeof useUpdateEInvoicePreferences>;
  onClose: () => void;
};

function FormatForm({ preferences, organizationSettingsHref, update, onClose }: FormatFormProps) {
  const t = useTranslations("settingsPage.invoiceDeliveryCard");
  const tCommon = useTranslations("common");
  const id = useId();
  const [start] = useState(() => eInvoiceFormFromPreferences(preferences));
  const [form, setForm] = useState(start);
  const [error, setError] = useState<EInvoiceFormError | null>(null);
  const isUnchanged = (Object.keys(start) as (keyof EInvoiceForm)[]).every((field) => start[field] === form[field]);

  const change = (next: EInvoiceForm) => {
    setForm(next);
    setError(null);
  };
  const save = () => {
    const checked = validateLeitwegId(form);
    if (checked.error) {
      setError(checked.error);
      const field = checked.error === "buyer_reference_required" ? "reference" : "leitweg";
      document.getElementById(`${id}-${field}`)?.focus();
      return;
    }
    // The version that the user has seen: a change made meanwhile is not written over.
    update.mutate({ ...checked.values, version: preferences.version }, { onSuccess: onClose });
  };
  const isConflict = update.error instanceof ConnectError && update.error.code === Code.Aborted;
  const messageFor = (...errors: EInvoiceFormError[]) =>
    error && errors.includes(error) ? t(`format.errors.${error}`) : undefined;

  return (
    <form
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      <DrawerPanelHeader
        title={t("format.title")}
        description={t("format.description")}
        closeLabel={tCommon("close")}
        closeDisabled={update.isPending}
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
        {update.error && (
          <p role="alert" className="text-destructive text-sm">
            {isConflict ? t("format.conflict") : t("format.saveFailed")}
          </p>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter>
        <Button type="submit" size="sm" disabled={update.isPending || isUnchanged}>
          {update.isPending && <Spinner className="size-4" />}
          {t("format.save")}
        </Button>
        <Button variant="secondary" size="sm" disabled={update.isPending} onClick={onClose}>
          {t("format.cancel")}
        </Button>
      </DrawerPanelFooter>
    </form>
  );
}
