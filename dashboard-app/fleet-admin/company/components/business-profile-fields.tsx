/*
 * Renders the company details form on top of an editor object that owns the values, the saving
 * state and the list of missing fields. Every input sends a partial change through `update` and
 * reads its value back from `form`, so no form state lives here. The legal form comes first: until
 * it is chosen the other fields stay hidden, and afterwards `requirements` decides which of them
 * appear. Field errors come from `missing` once the caller asks for them, while a general error
 * appears in a box at the end.
 */
import type { ReactNode } from "react";
import { AddressAutocomplete } from "#app/runtime";
import { SignInAgainButton } from "#app/session";
import { isFreeTextLegalForm } from "#app/verification/legal-forms";
import { ReadinessNotice } from "#app/verification/readiness";
import { useLocale, useTranslations } from "#ui/environment";
import { CountrySelect, SelectFieldShell } from "#ui/fields";
import { Button, StandardInput, type StandardInputProps } from "#ui/foundation";
import type { BusinessProfileEditor } from "../data/use-business-profile-editor";
import { type BusinessProfileField, type BusinessProfileForm, isCompanyAbroad } from "../rules/business-profile";
import { DirectorsEditor } from "./directors-editor";
import { HeavyVehiclesQuestion } from "./heavy-vehicles-question";
import { LegalFormChooser } from "./legal-form-chooser";

type BusinessProfileFieldsProps = {
  editor: BusinessProfileEditor;
  /** The platform has admitted the fleet, and looks at changes afterwards. */
  isApproved: boolean;
  /**
   * While false, no field shows an error, even if `missing` has entries.
   */
  showsMissing: boolean;
  /**
   * Called from the button that appears with a `companyConflict` error.
   */
  onReload: () => void;
};

/** The form is long, and who presses its button is at another place. */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: "nearest" });

/**
 * Keeps the names of fields that hold a string; the others become `never` and drop out of the
 * union. So `legalName` is accepted by the `text` helper below, while the list `directors` is a
 * type error.
 */
type TextField = {
  [Name in BusinessProfileField]: BusinessProfileForm[Name] extends string ? Name : never;
}[BusinessProfileField];

/** The details of a company, as its legal form asks for them. */
export function BusinessProfileFields({ editor, isApproved, showsMissing, onReload }: BusinessProfileFieldsProps) {
  const t = useTranslations("documentIssuer");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const optional = useTranslations("customerOnboarding")("optional");
  const language = useLocale();
  const { form, update, editable, saving, missing, requirements, error } = editor;
  // Locks the whole form during a save as well as when editing is not allowed, so the values can't
  // change under a running save.
  const disabled = !editable || saving;

  function problemOf(field: BusinessProfileField): string | undefined {
    // Returning undefined means no error, which the inputs take as `errorText` directly.
    if (!showsMissing || !missing.includes(field)) return undefined;
    // The website is labelled optional, so an entry in `missing` is worded as an invalid address
    // and not as a required field.
    if (field === "website") return tForm("websiteInvalid");
    // An email can be listed for two reasons: with "abc" in the field the text says it is invalid,
    // with nothing or just spaces it says the field is required.
    return field === "contactEmail" && form.contactEmail.trim() ? tForm("emailInvalid") : tForm("fieldRequired");
  }
  // Builds a text input for one field. `more` is spread first, so a caller can add a type or a
  // hint but can't replace the value, the error, the lock or the change handler. The computed key
  // makes a one-field change, for example `{ city: "Bonn" }`. The wrapper carries the field's name
  // in `data-field`, as the hand-built street and country blocks do.
  const text = (field: TextField, label: ReactNode, more: Partial<StandardInputProps> = {}) => (
    <div data-field={field}>
      <StandardInput
        {...more}
        size="sm"
        label={label}
        value={form[field]}
        errorText={problemOf(field)}
        disabled={disabled}
        onChange={({ target }) => update({ [field]: target.value })}
      />
    </div>
  );

  // Picking an address suggestion replaces street, postal code and city in one update, so the
  // parts can't come from different addresses. If the suggestion has no street, its formatted
  // address goes into the first line; if it has no country, the chosen one stays. The directors
  // appear when the legal form needs representatives and the editor either asks for them or
  // derives them from people. The region shows for companies abroad only. The error box scrolls
  // into view when it is mounted: `bringIntoView` is defined outside the component, so its
  // identity is stable and React doesn't call it again on each render.
  return (
    <div className="flex flex-col gap-6">
      {!editable && (
        <p role="status" className="text-sm">
          {t("companyInReview")}
        </p>
      )}
      {editable && isApproved && <ReadinessNotice tone="info" title={t("companyApprovedChangeNotice")} />}
      <LegalFormChooser
        value={form.legalForm}
        disabled={disabled}
        errorText={problemOf("legalForm")}
        onChange={(legalForm) => update({ legalForm })}
      />
      {form.legalForm && (
        <>
          <div className="flex flex-col gap-4">
            {isFreeTextLegalForm(form.legalForm) &&
              text("otherLegalForm", t(form.legalForm === "foreign" ? "legalFormForeignLabel" : "legalFormOtherLabel"))}
            {text("legalName", t("legalName"), { autoComplete: "organization" })}
            {requirements.register && (
              <div className="grid gap-4 sm:grid-cols-2">
                {text("registerCourt", t("registerCourt"))}
                {text("registerNumber", t("registerNumber"))}
              </div>
            )}
            {requirements.representatives && (editor.asksDirectors || editor.directorsFromPeople) && (
              <DirectorsEditor
                names={form.directors}
                isBoard={requirements.representatives === "board"}
                isFromPeople={editor.directorsFromPeople}
                disabled={disabled}
                errorText={problemOf("directors")}
                onChange={(directors) => update({ directors })}
              />
            )}
            {requirements.boardChair && text("supervisoryBoardChair", t("supervisoryBoardChair"))}
          </div>
          <section className="flex flex-col gap-4">
            <h3 className="font-semibold text-base">{t("registeredAddress")}</h3>
            <div data-field="line1">
              <AddressAutocomplete
                size="sm"
                label={t("street")}
                language={language}
                country={form.countryCode}
                value={form.line1}
                errorText={problemOf("line1")}
                disabled={disabled}
                onChange={(line1) => update({ line1 })}
                onPick={({ street, formattedAddress = "", postalCode, city, country }) =>
                  update({
                    line1: street || formattedAddress,
                    postalCode,
                    city,
                    ...(country && { countryCode: country }),
                  })
                }
              />
            </div>
            {text("line2", t("addressLine2"))}
            <div className="grid gap-4 sm:grid-cols-[1fr_2fr]">
              {text("postalCode", t("postalCode"))}
              {text("city", t("city"))}
            </div>
            {isCompanyAbroad(form) && text("region", t("region"))}
            <div data-field="countryCode">
              <SelectFieldShell id="company-country" label={t("country")} errorText={problemOf("countryCode")}>
                {(control) => (
                  <CountrySelect
                    {...control}
                    size="sm"
                    value={form.countryCode}
                    disabled={disabled}
                    onChange={(countryCode) => update({ countryCode })}
                  />
                )}
              </SelectFieldShell>
            </div>
          </section>
          <section className="flex flex-col gap-4">
            <h3 className="font-semibold text-base">{t("contactTitle")}</h3>
            {text("contactEmail", t("contactEmail"), { type: "email", autoComplete: "email" })}
            {text("contactPhone", t("contactPhone"), { type: "tel", autoComplete: "tel", labelHint: optional })}
            {text("website", t("website"), { type: "url", autoComplete: "url", labelHint: optional })}
          </section>
          {editor.asksVehicles && (
            <HeavyVehiclesQuestion
              value={form.heavyVehicles}
              isAbroad={isCompanyAbroad(form)}
              disabled={disabled}
              showsMissing={problemOf("heavyVehicles") !== undefined}
              onChange={(heavyVehicles) => update({ heavyVehicles })}
            />
          )}
        </>
      )}
      {error && (
        <div
          ref={bringIntoView}
          role="alert"
          className="flex flex-col items-start gap-3 rounded-xl border border-red-border bg-red-surface p-4 text-sm"
        >
          <p className="font-medium text-red-text">{t(error)}</p>
          {error === "companyConflict" && (
            <Button variant="outline" size="chat" onClick={onReload}>
              {t("companyReload")}
            </Button>
          )}
          {error === "companyReauthenticate" && <SignInAgainButton label={t("companySignInAgain")} />}
        </div>
      )}
    </div>
  );
}
