/*
 * Edits a billing address in a dialog on a draft, and tells the parent only when the editing is
 * finished. Opening fills the draft from the current address or the default, and the fields change
 * nothing but that draft. Applying sends it through parseBillingAddress: a parsed address goes to
 * the parent and closes the dialog, while a refused draft leaves it open with a note. Resetting
 * reports undefined, and cancelling reports nothing.
 */
import { useState } from "react";
import { hasChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "#ui/overlays";
import { addressLine, type PostalAddress, parseBillingAddress } from "../rules/billing-address";
import { CountryField } from "./country-field";

type BillingAddressEditorProps = {
  /**
   * Undefined means that there is no separate address: the summary and the reset button are then
   * left out, and the link offers to add one.
   */
  value: PostalAddress | undefined;
  /** What the editor begins with while there is no address of its own. */
  defaultAddress: PostalAddress;
  disabled?: boolean;
  onChange: (address: PostalAddress | undefined) => void;
};

/** Lets invoices go to another address than the company's. */
export function BillingAddressEditor({ value, defaultAddress, disabled, onChange }: BillingAddressEditorProps) {
  const t = useTranslations("onboarding.dashboard");
  // Undefined until the dialog is first opened, so the fields fall back to empty texts.
  const [edited, setEdited] = useState<PostalAddress>();
  // Set by a refused draft and cleared at the next opening. A field is marked only while it is
  // also blank, so its mark goes as soon as something is typed, though the note stays.
  const [isIncomplete, setIncomplete] = useState(false);
  const [isOpen, setOpen] = useState(false);
  const { street, postalCode, city, country } = value ?? defaultAddress;
  // Copies just these four fields, so whatever else the given object carries stays out of the
  // draft and out of the comparison for unsaved changes.
  const begun = { street, postalCode, city, country };

  function open(): void {
    // Each opening starts from the current address, so edits dropped by cancelling do not come
    // back.
    setEdited(begun);
    setIncomplete(false);
    setOpen(true);
  }

  // Shared by applying and resetting; undefined takes the separate address away.
  function finish(address: PostalAddress | undefined): void {
    onChange(address);
    setOpen(false);
  }

  function apply(): void {
    // The parent gets the parsed result, not the draft itself. Without a result nothing is
    // reported and the dialog stays open.
    const address = parseBillingAddress({ billingAddress: edited });
    if (address) finish(address);
    else setIncomplete(true);
  }

  // Called as a plain function, not used as a component: a component defined here would be a new
  // one at each render, and its input would lose the focus while typing. The name picks both the
  // draft's property and the label, as city gives organization.cityLabel.
  const field = (name: "street" | "postalCode" | "city", autoComplete: string) => (
    <StandardInput
      size="sm"
      required
      label={t(`organization.${name}Label`)}
      autoComplete={autoComplete}
      value={edited?.[name] ?? ""}
      aria-invalid={(isIncomplete && !edited?.[name].trim()) || undefined}
      onChange={({ target }) => edited && setEdited({ ...edited, [name]: target.value })}
    />
  );

  return (
    <div className="flex flex-col items-start gap-1">
      {value && (
        <p className="text-sm">
          {t("business.billingAddress.summary", { address: addressLine(value, value.country) })}
        </p>
      )}
      <Button
        type="button"
        variant="link"
        size="sm"
        className="h-auto whitespace-normal px-0 text-start"
        disabled={disabled}
        onClick={open}
      >
        {t(value ? "business.billingAddress.edit" : "business.billingAddress.add")}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen} isChanged={isOpen && hasChanges(begun, edited ?? begun)}>
        <DialogContent className="max-w-md">
          <DialogTitle>{t("business.billingAddress.title")}</DialogTitle>
          <DialogDescription>{t("business.billingAddress.description")}</DialogDescription>
          <form
            noValidate
            className="flex flex-col gap-4"
            onSubmit={(event) => {
              // Keeps the browser from sending the form itself and loading the page anew.
              event.preventDefault();
              // The dialog lies inside the registration's form, which must not be sent with it.
              event.stopPropagation();
              apply();
            }}
          >
            {field("street", "billing street-address")}
            <div className="grid gap-4 sm:grid-cols-[1fr_2fr]">
              {field("postalCode", "billing postal-code")}
              {field("city", "billing address-level2")}
            </div>
            <CountryField
              id="billing-country"
              value={edited?.country ?? ""}
              onChange={(country) => edited && setEdited({ ...edited, country })}
            />
            {isIncomplete && (
              <p role="alert" className="text-destructive text-sm">
                {t("business.billingAddress.incomplete")}
              </p>
            )}
            <DialogFooter>
              {value && (
                <Button type="button" variant="ghost" size="sm" onClick={() => finish(undefined)}>
                  {t("business.billingAddress.reset")}
                </Button>
              )}
              <Button type="button" variant="secondary" size="sm" onClick={() => setOpen(false)}>
                {t("business.billingAddress.cancel")}
              </Button>
              <Button type="submit" size="sm">
                {t("business.billingAddress.apply")}
              </Button>
            </DialogFooter>
          </form>
        </DialogContent>
      </Dialog>
    </div>
  );
}
