/*
 * Renders the form for one person, showing only the fields that the roles call for and that an
 * identity check does not bring. It keeps no values itself: inputs read from `person` and report
 * partial changes, and the errors are worked out from the model's issues on each render. The
 * helpers `text`, `country` and `tick` bind an input to a field name. For texts and countries the
 * same key serves as `data-field` and for looking up the error, so the two cannot drift apart.
 */
import { useId } from "react";
import { platformDate } from "#app/runtime";
import { ReadinessFieldError } from "#app/verification/readiness";
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox, CountrySelect, DateField, NumberInput, SelectFieldShell, StandardInput } from "#ui/fields";
import { Button } from "#ui/foundation";
import type { PeopleStepModel } from "./use-people-step-model";
import { type PersonField, peopleIssueFieldKeys, personFieldKey } from "./validate-people";
import { needsPersonalDetails, takesIdentityCheck, type VerificationPerson } from "./verification-people";

type PersonFieldsProps = {
  model: PeopleStepModel;
  person: VerificationPerson;
  /**
   * Gets only the fields that changed; the caller merges them into the person.
   */
  onChange: (changes: Partial<VerificationPerson>) => void;
  onRemove: () => void;
};

/**
 * Links the names in `filledFromIdentityCheck` to translation keys. `isTyped` takes the same
 * names, so they have to be spelled as in the record; a misspelled one would never count as
 * filled.
 */
const FILLED_FIELDS = { date_of_birth: "dateOfBirth", nationality: "nationality", address: "homeAddress" } as const;

/**
 * Case and outer spaces do not matter, and an absent text equals an empty one, so a company
 * without a second address line matches a person without one.
 */
const isSameText = (a: string, b: string | undefined) => a.trim().toLowerCase() === (b ?? "").trim().toLowerCase();

/** What the platform has to know of one person. */
export function PersonFields({ model, person, onChange, onRemove }: PersonFieldsProps) {
  const t = useTranslations("verificationPeople");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const tPeople = useTranslations("peopleForm");
  // Keeps the ids of inputs and labels apart when several of these forms are on the page.
  const id = useId();
  const { structure, directorTitle, editor, issues, identityChecks, identityChecksPassed, companyAddress } = model;
  // One flag locks each input here and the remove button.
  const disabled = editor.busy;
  // Built from the issues and the whole list of people, because a fault of the list can mark a
  // field here: two owners with 60% each are both marked, though either share is fine by itself.
  const marked = peopleIssueFieldKeys(issues, model.people);
  const isMarked = (field: PersonField) => marked.has(personFieldKey(person.id, field));
  // Tells a fault in this person's own share from a wrong total. Both mark the field, but this one
  // is asked first and picks the wording.
  const isShareWrong = issues.some(
    (issue) => issue.kind === "person" && issue.personId === person.id && issue.field === "ownership",
  );
  // A sole owner is shown no share, no job title and no remove button.
  const isSoleOwner = structure === "sole_owner";

  const takesCheck = identityChecks && takesIdentityCheck(person);
  const isPassed = identityChecksPassed.has(person.id);
  const filled = person.filledFromIdentityCheck;
  // A field is typed if no check applies, or if the check has passed without bringing it. Before
  // that it stays hidden. For example, a passed check that filled only `date_of_birth` leaves the
  // nationality to be typed.
  const isTyped = (name: keyof typeof FILLED_FIELDS) => !takesCheck || (isPassed && !filled.includes(name));
  // An empty string would still be an entry, and `flatMap` keeps it; a filled name gives its
  // translated word.
  const filledNames = Object.entries(FILLED_FIELDS).flatMap(([name, key]) => (filled.includes(name) ? t(key) : []));
  // The second line is not needed. If a passed check counts the address as filled but one of these
  // three is empty, the address fields appear all the same.
  const hasAddress = Boolean(person.addressLine1 && person.postalCode && person.city);
  // Compared anew on each render instead of being stored, so the box unticks itself as soon as one
  // line of the address is changed.
  const isCompanyAddress =
    isSameText(person.addressLine1, companyAddress?.line1) &&
    isSameText(person.addressLine2, companyAddress?.line2) &&
    isSameText(person.postalCode, companyAddress?.postalCode) &&
    isSameText(person.city, companyAddress?.city) &&
    isSameText(person.country, companyAddress?.countryCode);

  // Works out the names of the text fields: a field of another type becomes `never` and falls out
  // of the union. This way a flag or a number cannot be bound to a text input by mistake.
  type TextField = {
    [Name in keyof VerificationPerson]: VerificationPerson[Name] extends string ? Name : never;
  }[keyof VerificationPerson];
  // Passing undefined as the error, as the phone does, also brings the default text, because a
  // default parameter applies to undefined.
  const text = (name: Exclude<TextField, "id">, label: string, error = tForm("fieldRequired"), type = "text") => (
    <div data-field={personFieldKey(person.id, name as PersonField)} className="min-w-0 flex-1">
      <StandardInput
        size="sm"
        type={type}
        label={label}
        value={person[name]}
        disabled={disabled}
        autoComplete="off"
        errorText={isMarked(name as PersonField) ? error : undefined}
        onChange={({ currentTarget }) => onChange({ [name]: currentTarget.value })}
      />
    </div>
  );
  // The code is shown in upper case however it is stored, while a pick is reported just as the
  // select gives it.
  const country = (name: "nationality" | "country", label: string) => (
    <div data-field={personFieldKey(person.id, name)} className="min-w-0 flex-1">
      <SelectFieldShell
        id={`${id}-${name}`}
        label={label}
        errorText={isMarked(name) ? tForm("fieldRequired") : undefined}
      >
        {(control) => (
          <CountrySelect
            {...control}
            size="sm"
            value={person[name].toUpperCase()}
            disabled={disabled}
            placeholder={tPeople("selectCountry")}
            onChange={(code) => onChange({ [name]: code })}
          />
        )}
      </SelectFieldShell>
    </div>
  );
  // Sends the tick and what follows from it as one change, so the person is never left half
  // updated. Unticking `owner` also sets the share to 0, as a share without owning counts as a
  // fault. Ticking `director` fills in the usual title, but only where none was typed.
  const tick = (
    name: "director" | "owner",
    label: string,
    changes: (isTicked: boolean) => Partial<VerificationPerson>,
  ) => (
    <span className="flex items-center gap-2">
      <Checkbox
        id={`${id}-${name}`}
        checked={person[name]}
        disabled={disabled}
        onCheckedChange={(isTicked) => onChange({ [name]: isTicked, ...changes(isTicked) })}
      />
      <label htmlFor={`${id}-${name}`}>{label}</label>
    </span>
  );

  // The share is stored in basis points and shown in percent: 2,550 appears as 25.5, and typing
  // 33.33 gives 3,333. Rounding removes what floating point leaves behind, and an emptied input
  // counts as 0. Only a corporation offers the role boxes. Ticking the company's address copies
  // it, so later changes to the company do not follow; unticking empties the four texts but leaves
  // the country. The phone is labelled optional for anyone who does not represent the company.
  return (
    <div className="flex flex-col gap-4 text-sm">
      <div className="flex flex-wrap gap-3">
        {text("firstName", t("firstName"))}
        {text("lastName", t("lastName"))}
      </div>
      {structure === "corporation" && (
        <div data-field={personFieldKey(person.id, "roles")} className="flex flex-col gap-1">
          <div className="flex flex-wrap gap-6">
            {tick("director", t("director"), (isTicked) =>
              isTicked && !person.title.trim() ? { title: directorTitle } : {},
            )}
            {tick("owner", t("owner"), (isTicked) => (isTicked ? {} : { ownershipBasisPoints: 0 }))}
          </div>
          {isMarked("roles") && <ReadinessFieldError>{t("roleRequired")}</ReadinessFieldError>}
        </div>
      )}
      {!isSoleOwner && (person.owner || person.director) && (
        <div className="flex flex-wrap gap-3">
          {person.owner && (
            <div data-field={personFieldKey(person.id, "ownership")} className="w-44">
              <NumberInput
                size="sm"
                label={structure === "partnership" ? t("share") : t("ownership")}
                value={person.ownershipBasisPoints / 100}
                min={0}
                max={100}
                step={0.01}
                disabled={disabled}
                errorText={
                  isShareWrong ? tPeople("ownershipInvalid") : isMarked("ownership") ? t("ownershipTotal") : undefined
                }
                onValueChange={(percent) => onChange({ ownershipBasisPoints: Math.round((percent ?? 0) * 100) })}
              />
            </div>
          )}
          {person.director && text("title", t("jobTitle"))}
        </div>
      )}

      {needsPersonalDetails(person) && (
        <>
          {takesCheck && !isPassed && <p className="text-trovela-grey">{t("identityCheckFills")}</p>}
          {filledNames.length > 0 && (
            <p className="text-trovela-grey">{t("filledFromCheck", { fields: joinWords(filledNames) })}</p>
          )}
          {(isTyped("date_of_birth") || isTyped("nationality")) && (
            <div className="flex flex-wrap gap-3">
              {isTyped("date_of_birth") && (
                <div data-field={personFieldKey(person.id, "dateOfBirth")} className="min-w-0 flex-1">
                  <DateField
                    size="sm"
                    label={t("dateOfBirth")}
                    value={person.dateOfBirth}
                    disabled={disabled}
                    captionLayout="dropdown"
                    max={platformDate().toISOString().slice(0, 10)}
                    defaultMonth="1980-01-01"
                    error={isMarked("dateOfBirth") ? tForm("fieldRequired") : undefined}
                    onChange={(dateOfBirth) => onChange({ dateOfBirth })}
                  />
                </div>
              )}
              {isTyped("nationality") && country("nationality", t("nationality"))}
            </div>
          )}
          <div className="flex flex-wrap gap-3">
            {text("email", t("email"), person.email.trim() ? t("emailInvalid") : tForm("fieldRequired"), "email")}
            {text("phone", person.representative ? t("phone") : t("phoneOptional"), undefined, "tel")}
          </div>
          {(isTyped("address") || (isPassed && !hasAddress)) && (
            <fieldset className="flex flex-col gap-3">
              <legend className="mb-3 font-semibold">{t("homeAddress")}</legend>
              {isSoleOwner && companyAddress?.line1 && (
                <span className="flex items-center gap-2">
                  <Checkbox
                    id={`${id}-same`}
                    checked={isCompanyAddress}
                    disabled={disabled}
                    onCheckedChange={(isSame) =>
                      onChange(
                        isSame
                          ? {
                              addressLine1: companyAddress.line1,
                              addressLine2: companyAddress.line2,
                              postalCode: companyAddress.postalCode,
                              city: companyAddress.city,
                              country: companyAddress.countryCode.toUpperCase(),
                            }
                          : { addressLine1: "", addressLine2: "", postalCode: "", city: "" },
                      )
                    }
                  />
                  <label htmlFor={`${id}-same`}>{t("sameAsCompany")}</label>
                </span>
              )}
              {text("addressLine1", t("addressLine1"))}
              {text("addressLine2", t("addressLine2"))}
              <div className="flex flex-wrap gap-3">
                {text("postalCode", t("postalCode"))}
                {text("city", t("city"))}
              </div>
              {country("country", t("country"))}
            </fieldset>
          )}
        </>
      )}
      {!isSoleOwner && (
        <Button variant="outline" size="chat" className="self-start" disabled={disabled} onClick={onRemove}>
          {t("remove")}
        </Button>
      )}
    </div>
  );
}
