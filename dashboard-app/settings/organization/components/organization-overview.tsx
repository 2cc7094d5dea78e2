/*
 * Shows an organization's details for editing, the company card of a fleet, whatever children the
 * caller passes in, and the way to deletion. The member's roles decide whether the fields are open
 * or locked and whether the button for deletion appears. Edits pass through `change` into the
 * record form; `submit` checks them, compares them with the stored record and only then saves. The
 * flags in `ORGANIZATION_FIELDS` for the account type decide both which fields show and which of
 * them can be sent.
 */
import { type FormEvent, type ReactNode, useState } from "react";
import { BillingAddressEditor } from "#app/onboarding/customers";
import type { AuthOrganization } from "#app/runtime";
import { canManageFleetCompanyDetailsFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { CountrySelect, PhoneInputLazy, SelectFieldShell } from "#ui/fields";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";
import { isSlugTaken, useOrganizationForm, useOrganizationSaved } from "../data/use-save-organization";
import { ORGANIZATION_FIELDS, type OrganizationForm, organizationChanges } from "../rules/organization-changes";
import { BrandColorInput } from "./brand-color-input";
import { CompanyDetailsCard } from "./company-details-card";
import { DeleteOrganizationDialog } from "./delete-organization-dialog";
import { LogoField } from "./logo-field";

/**
 * Lower-case letters and digits in groups joined by single hyphens: "north-2" passes, while
 * "North", "-north" and "north--2" do not.
 */
const SLUG_FORM = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;

type OrganizationOverviewProps = {
  organization: AuthOrganization;
  /**
   * Picks the set of fields, and for a fleet also adds the company card.
   */
  accountType: "business" | "fleet";
  /** What else the organization can say of itself. */
  children?: ReactNode;
};

/** What the organization says of itself, and the way to end it. */
export function OrganizationOverview({ organization, accountType, children }: OrganizationOverviewProps) {
  const t = useTranslations("settingsPage.organization");
  // `isLoading` goes down inverted as `isKnown`, so that an editor does not briefly see the
  // read-only note while the roles are on their way.
  const { roles, isLoading } = useActiveMemberRoles();
  // The check applies to both account types here, whatever its name says of fleets.
  const mayEdit = canManageFleetCompanyDetailsFromRoles(roles);
  // The right to edit is enough to open the dialog; whether the member is an owner is passed to it
  // separately, because deletion asks for more than editing does.
  const [isDeleting, setDeleting] = useState(false);
  return (
    <>
      <OrganizationDetails
        organization={organization}
        accountType={accountType}
        mayEdit={mayEdit}
        isKnown={!isLoading}
      />
      {accountType === "fleet" && <CompanyDetailsCard organizationId={organization.id} />}
      {children}
      {mayEdit && (
        <AdministrationSurface className="flex flex-wrap items-center justify-between gap-4 text-sm">
          <div className="min-w-60 flex-1">
            <h3 className="font-semibold text-base">{t("danger.title")}</h3>
            <p className="text-trovela-grey">{t("danger.text")}</p>
          </div>
          <Button variant="outline" size="chat" className="text-destructive" onClick={() => setDeleting(true)}>
            {t("danger.open")}
          </Button>
        </AdministrationSurface>
      )}
      <DeleteOrganizationDialog
        organization={organization}
        isOwner={roles.includes("owner")}
        open={isDeleting}
        onClose={() => setDeleting(false)}
      />
    </>
  );
}

/**
 * Without `mayEdit` the fields are locked and the save button is left out. The note that explains
 * this waits for `isKnown`.
 */
type OrganizationDetailsProps = OrganizationOverviewProps & { mayEdit: boolean; isKnown: boolean };

function OrganizationDetails({ organization, accountType, mayEdit, isKnown }: OrganizationDetailsProps) {
  const t = useTranslations("settingsPage.organization.form");
  const fields = ORGANIZATION_FIELDS[accountType];
  const tToast = useTranslations("settingsPage.organization.toast");
  // `record` is the stored state to compare with and `form` the draft. The form's own `change`
  // stays inside `edit`, because the wrapper below takes that name and has to be used instead.
  const { record, values: form, save, ...edit } = useOrganizationForm(organization, fields);
  const saved = useOrganizationSaved();
  // Set by the first attempt to save and not taken back, so a new user sees no errors while still
  // typing, and after that attempt the messages follow each keystroke.
  const [isChecked, setChecked] = useState(false);
  // Fields also lock during a save, so that the draft cannot drift from what is being sent.
  const isLocked = !mayEdit || save.isPending;
  const change = (changes: Partial<OrganizationForm>) => {
    // The message about a taken slug is read from `save.error`. Without this reset it would stay
    // under a slug that has since been changed.
    if (save.isError) save.reset();
    edit.change(changes);
  };

  // Spaces alone count as missing, since the name is trimmed before it is sent and would arrive
  // empty.
  const isNameMissing = !form.name.trim();
  // An empty slug is no error: `organizationChanges` leaves it out and the stored one stays. Where
  // the slug cannot be edited it is not checked either, so an old one in another form cannot block
  // the save of other fields. For example " kuechen " passes after trimming and "Küchen" fails.
  const isSlugWrong = fields.canEditSlug && form.slug.trim() !== "" && !SLUG_FORM.test(form.slug.trim());

  function submit(event: FormEvent): void {
    event.preventDefault();
    // The button is hidden or disabled in these states, but a submit event that comes another way
    // must not start a save either.
    if (isLocked) return;
    // Has to come before the return below, or a refused attempt would show no reason.
    setChecked(true);
    if (isNameMissing || isSlugWrong) return;
    // Compares trimmed values, so "Bergmann " over a stored "Bergmann" gives an empty object: the
    // user gets a notice and no request goes out.
    if (Object.keys(organizationChanges(form, record, fields)).length === 0) toast.info(tToast("noChanges"));
    else save.mutate(undefined, saved);
  }

  // `name` serves as form key, translation key and key of the change at once. Call this as a
  // function, not as a component: a component defined in here would be a new type on each render,
  // and its input would lose focus while typing.
  const text = (name: "name" | "vat" | "street" | "postalCode" | "city", autoComplete: string, errorText?: string) => (
    <StandardInput
      size="sm"
      label={t(name)}
      autoComplete={autoComplete}
      value={form[name]}
      errorText={errorText}
      disabled={isLocked}
      onChange={({ target }) => change({ [name]: target.value })}
    />
  );

  // `noValidate` turns off the browser's own messages in favour of the `errorText` of the fields.
  // For the slug, a refusal by the server comes before the check of its form.
  return (
    <AdministrationSurface>
      <form noValidate onSubmit={submit} className="flex flex-col gap-5">
        <header>
          <h3 className="font-semibold text-lg">{t("title")}</h3>
          {isKnown && !mayEdit && <p className="text-sm text-trovela-grey">{t("readOnly")}</p>}
        </header>
        <LogoField logo={form.logo} name={form.name} disabled={isLocked} onChange={(logo) => change({ logo })} />
        <div className="grid gap-4 @xl:grid-cols-2">
          {text("name", "organization", isChecked && isNameMissing ? t("nameRequired") : undefined)}
          {fields.canEditSlug && (
            <StandardInput
              size="sm"
              label={t("slug")}
              helperText={t("slugHint")}
              errorText={
                isSlugTaken(save.error) ? t("slugTaken") : isChecked && isSlugWrong ? t("slugInvalid") : undefined
              }
              autoComplete="off"
              spellCheck={false}
              value={form.slug}
              disabled={isLocked}
              onChange={({ target }) => change({ slug: target.value })}
            />
          )}
          {fields.showPhone && (
            <PhoneInputLazy
              id="organization-phone"
              label={t("phone")}
              className="h-10! text-sm!"
              value={form.phone}
              disabled={isLocked}
              onChange={({ target }) => change({ phone: target.value })}
            />
          )}
          {fields.showVat && text("vat", "off")}
        </div>
        {fields.showAddress && (
          <div className="grid gap-4 @xl:grid-cols-[2fr_1fr_2fr]">
            {text("street", "street-address")}
            {text("postalCode", "postal-code")}
            {text("city", "address-level2")}
          </div>
        )}
        {fields.showCountry && (
          <SelectFieldShell id="organization-country" label={t("country")} className="@xl:w-1/2">
            {(control) => (
              <CountrySelect
                {...control}
                size="sm"
                value={form.country}
                disabled={isLocked}
                placeholder={t("countryPlaceholder")}
                onChange={(country) => change({ country })}
              />
            )}
          </SelectFieldShell>
        )}
        {fields.showBillingAddress && (
          <BillingAddressEditor
            value={form.billingAddress}
            defaultAddress={form}
            disabled={isLocked}
            onChange={(billingAddress) => change({ billingAddress })}
          />
        )}
        {fields.showBrandColor && (
          <BrandColorInput
            value={form.brandColor}
            disabled={isLocked}
            label={t("brandColor")}
            helper={t("brandColorHint")}
            resetLabel={t("brandColorReset")}
            onChange={(brandColor) => change({ brandColor })}
          />
        )}
        {mayEdit && (
          <Button type="submit" size="sm" disabled={save.isPending} className="self-start px-4">
            {save.isPending && <Spinner className="size-4" />}
            {t("save")}
          </Button>
        )}
      </form>
    </AdministrationSurface>
  );
}
