/*
 * Collects name, birthday, address and driving licence data, checks them and saves them to the
 * driver's draft. The values and errors live in the wizard's form; this component keeps only what
 * concerns the page, such as whether the address is expanded, which field to focus and which
 * contact data is missing. Each edit updates the form and clears the errors of the fields it
 * touched. Submitting clears the old errors, checks the latest values, and either shows what is
 * wrong or persists the patch and moves the wizard along. If the account lacks an email or phone,
 * the passed-in IdentifierDialog can add it.
 */
import { type ComponentType, Suspense, useMemo, useState } from "react";
import { useUnsavedChanges } from "#app/runtime/records";
import { DRIVING_LICENCE_CLASSES, type DriverRegistrationMessages, driverRegistrationMessages } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { toast } from "#ui/toast";
import { checkDriverIdentityStep } from "../data/save-driver-identity-step";
import type { EditedDraft } from "../data/use-driver-onboarding-draft-form";
import type { DriverWizard } from "../data/use-driver-wizard";
import { IDENTITY_FIELDS, type IdentityFieldPath } from "../rules/driver-identity-profile";
import { DriverAddressBlock } from "./driver-address-block";
import { DriverDateOfBirthField } from "./driver-date-of-birth-field";
import { IDENTITY_FIELD_IDS as IDS } from "./identity-field-ids";
import { StepCard } from "./step-card";
import { ToggleChips } from "./toggle-chips";
import { type FieldFocusRequest, useDriverFieldFocusRequest } from "./use-driver-field-focus-request";
import { useDriverIdentityStepDefaults } from "./use-driver-identity-step-defaults";

type Identity = NonNullable<EditedDraft["identity"]>;
type Profile = NonNullable<EditedDraft["profile"]>;

const MISSING_TEXTS = { email: "emailMissing", phone: "phoneMissing" } as const;

/**
 * The classes serve as their own labels and are not translated. Built once here, as they do not
 * depend on the user.
 */
const CLASS_OPTIONS = DRIVING_LICENCE_CLASSES.map((value) => ({ value, label: value }));

/** What the fields say, in the user's language where the catalog has it. */
function useDriverOnboardingValidationMessages(): DriverRegistrationMessages {
  const t = useTranslations("driverOnboarding.identity.validation");
  // Goes through the codes of the default messages, so the result has every code: the catalog's
  // text where there is one, otherwise the default. Memoised on t, so it is rebuilt only when the
  // translations change.
  return useMemo(() => {
    const entries = Object.entries(driverRegistrationMessages).map(([code, text]) => {
      const key = code as Parameters<typeof t>[0];
      // Asks the catalog first, since a code without a translation must fall back to the default
      // text and not to whatever t gives for an unknown key.
      return [code, t.has(key) ? t(key) : text];
    });
    return Object.fromEntries(entries) as DriverRegistrationMessages;
  }, [t]);
}

type Identifier = "email" | "phone";

/** Adds to the account what it lacks, over the open page. */
export type IdentifierDialog = ComponentType<{ identifier: Identifier; onClose: () => void }>;

type DriverIdentityStepProps = { wizard: DriverWizard; IdentifierDialog: IdentifierDialog };

/** The first step: who somebody is, where he lives and what he may drive. */
export function DriverIdentityStep({ wizard, IdentifierDialog }: DriverIdentityStepProps) {
  const { t, locale, form, isBusy } = wizard;
  const tProfile = useTranslations("profile");
  const tApplication = useTranslations("driverApplication");
  const tAddress = useTranslations("onboarding.dashboard.organization.addressValidation");
  const messages = useDriverOnboardingValidationMessages();
  // A new draft may have neither part, so empty objects stand in and the fields below can read
  // from them directly.
  const { identity = {}, profile = {} } = form.values;
  const address = profile.address ?? {};
  // Remembers that the address was opened. isExpanded is worked out from this and the address
  // itself, so a prefilled address is open on the first render already.
  const [wasExpanded, setExpanded] = useState(false);
  const [focusRequest, setFocusRequest] = useState<FieldFocusRequest | null>(null);
  const [missing, setMissing] = useState<Identifier | null>(null);
  const [isAdding, setAdding] = useState(false);
  useUnsavedChanges(form.isDirty, isBusy);
  // Must match the rule in the address block: a placeId, or postal code, city and country
  // together.
  const isKnown = Boolean(address.placeId || (address.postalCode && address.city && address.country));
  const isExpanded = wasExpanded || isKnown;
  // Once open, it stays so whatever is deleted in it.
  if (isExpanded && !wasExpanded) setExpanded(true);

  useDriverIdentityStepDefaults(wizard);
  // Needs to know whether the address is expanded, as postal code, city and country are not on the
  // page before that and cannot take the focus.
  useDriverFieldFocusRequest(focusRequest, { isBusy, isAddressExpanded: isExpanded });

  const errorOf = (path: IdentityFieldPath) => form.errors[path];
  // Clears the errors of just the changed fields by building their paths: "identity" with {
  // firstName: "A" } gives { "identity.firstName": undefined }.
  const answered = (section: string, fields: object) =>
    form.setErrors(Object.fromEntries(Object.keys(fields).map((field) => [`${section}.${field}`, undefined])));
  const changeIdentity = (change: Identity) => {
    // Merges into the values the form holds at that moment, not those of this render, so that two
    // changes in quick succession do not undo each other.
    form.change((values) => ({ ...values, identity: { ...values.identity, ...change } }));
    answered("identity", change);
  };
  const changeProfile = (change: Profile) => {
    form.change((values) => ({ ...values, profile: { ...values.profile, ...change } }));
    answered("profile", change);
  };

  // Checks and saves the step within wizard.run, together with the message for a failure. The
  // early returns end it before anything is persisted.
  const save = () =>
    wizard.run(t("errors.identity"), async () => {
      setMissing(null);
      // Clears every field of this step first, so that an error from the last attempt does not
      // outlive its correction.
      form.setErrors(Object.fromEntries(IDENTITY_FIELDS.map((path) => [path, undefined])));
      // Awaits the latest values instead of using form.values, which belong to the render in which
      // the button was pressed.
      const checked = await checkDriverIdentityStep(await wizard.latestValues(), locale, {
        messages,
        address: { missingHouseNumber: tAddress("missingHouseNumber"), unableToVerify: tAddress("unableToVerify") },
      });
      if (checked.result !== "valid") {
        form.setErrors(checked.errors);
        // An error in a hidden address field would be invisible, so the fields are opened before
        // the focus is requested below.
        if (Object.keys(checked.errors).some((path) => path.startsWith("profile.address"))) setExpanded(true);
        if (checked.result === "account-data-missing") {
          // If both are lacking, the email is asked for first; the phone follows on the next
          // attempt.
          const lacking = checked.errors["identity.email"] ? "email" : "phone";
          setMissing(lacking);
          toast.error(tApplication(MISSING_TEXTS[lacking]));
          return;
        }
        toast.error(tApplication("invalidFields"));
        // The rising id makes each request a new one: two failed attempts on the same field give
        // ids 1 and 2, so the field can be focused again.
        setFocusRequest((last) => ({ id: (last?.id ?? 0) + 1, path: checked.field }));
        return;
      }
      const { patch } = checked;
      // Puts the checked values into the form before saving, so that the page shows what is sent.
      // A section contained in the patch replaces the form's section as a whole.
      form.change((values) => ({ ...values, ...(patch as Pick<EditedDraft, "identity" | "profile">) }));
      // The session returned by the save is what the wizard's step is matched to, so this has to
      // finish first.
      const session = await wizard.persistDraft(patch);
      wizard.syncUpdatedDraftStep(session);
      toast.success(t("identity.cta"));
    });

  // A plain function called while rendering, not a component. A component defined here would be a
  // new type on each render, and its input would lose focus with every letter.
  const nameField = (field: "firstName" | "lastName", autoComplete: string) => (
    <StandardInput
      id={IDS[`identity.${field}`]}
      size="sm"
      label={tApplication(field)}
      autoComplete={autoComplete}
      value={identity[field] ?? ""}
      errorText={errorOf(`identity.${field}`)}
      disabled={isBusy}
      onChange={({ target }) => changeIdentity({ [field]: target.value })}
    />
  );

  return (
    <StepCard title={t("steps.identity")} text={tApplication("identityHint")}>
      <form
        noValidate
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form and reloading the page.
          event.preventDefault();
          save();
        }}
      >
        <div className="grid gap-4 sm:grid-cols-2">
          {nameField("firstName", "given-name")}
          {nameField("lastName", "family-name")}
        </div>
        <DriverDateOfBirthField
          id={IDS["identity.dateOfBirth"]}
          value={identity.dateOfBirth ?? ""}
          errorText={errorOf("identity.dateOfBirth")}
          disabled={isBusy}
          locale={locale}
          onChange={(dateOfBirth) => changeIdentity({ dateOfBirth })}
          onError={(message) => form.setErrors({ "identity.dateOfBirth": message })}
        />
        <DriverAddressBlock
          value={address}
          errorOf={(field) => errorOf(`profile.address.${field}`)}
          isExpanded={isExpanded}
          disabled={isBusy}
          locale={locale}
          onExpand={() => setExpanded(true)}
          onChange={(change) => {
            // Merged one level deeper than changeProfile does, which would replace the whole
            // address with the changed field. The errors, too, are cleared by the path of the
            // single field, such as profile.address.city.
            form.change((values) => ({
              ...values,
              profile: { ...values.profile, address: { ...values.profile?.address, ...change } },
            }));
            answered("profile.address", change);
          }}
        />
        <ToggleChips
          id={IDS["profile.licenseClasses"]}
          label={t("identity.licenseClasses")}
          hint={t("identity.licenseClassesHint")}
          errorText={errorOf("profile.licenseClasses")}
          options={CLASS_OPTIONS}
          value={profile.licenseClasses ?? []}
          disabled={isBusy}
          onChange={(licenseClasses) => changeProfile({ licenseClasses })}
        />
        <StandardInput
          id={IDS["profile.licenseSince"]}
          size="sm"
          label={tApplication("licenseSince")}
          inputMode="numeric"
          maxLength={4}
          value={profile.licenseSince ?? ""}
          errorText={errorOf("profile.licenseSince")}
          disabled={isBusy}
          onChange={({ target }) => {
            // Anything but digits is dropped: "20a1" becomes 201. An emptied field gives
            // undefined, because Number("") would be 0 and show up as a year.
            const digits = target.value.replace(/\D/g, "");
            changeProfile({ licenseSince: digits ? Number(digits) : undefined });
          }}
          containerClassName="max-w-56"
        />
        {missing && (
          <p role="alert" className="text-destructive text-sm">
            {tApplication(MISSING_TEXTS[missing])}{" "}
            <button type="button" className="font-semibold underline" onClick={() => setAdding(true)}>
              {tProfile(missing === "email" ? "addEmail" : "phoneNumberPlaceholder")}
            </button>
          </p>
        )}
        <Button type="submit" size="sm" disabled={isBusy} className="mt-2 self-start">
          {isBusy && <Spinner />}
          {tApplication("continue")}
        </Button>
      </form>
      {missing && isAdding && (
        <Suspense>
          <IdentifierDialog
            identifier={missing}
            onClose={() => {
              // Both are reset, so the hint goes away with the dialog. Whether the data is there
              // now is decided by the check on the next submit.
              setAdding(false);
              setMissing(null);
            }}
          />
        </Suspense>
      )}
    </StepCard>
  );
}
