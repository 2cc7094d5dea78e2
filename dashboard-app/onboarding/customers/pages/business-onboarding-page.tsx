/*
 * Renders the form in which a company registers and turns what it holds into the record of a new
 * workspace. The fields live in the form hook and the billing address in a state of its own. On
 * submit `register` calls `prepare`, which confirms the values, checks them against the schema and
 * builds the record. If either check stops it, nothing is created and the form becomes editable
 * again.
 */
import { useState } from "react";
import { BUSINESS_ORGANIZATION_SCHEMA } from "#app/onboarding/form-fields";
import { useTranslations } from "#ui/environment";
import { StandardInput } from "#ui/foundation";
import { AddressFields } from "../components/address-fields";
import { BillingAddressEditor } from "../components/billing-address-editor";
import { RegistrationForm } from "../components/registration-form";
import { useCustomerForm } from "../data/use-customer-form";
import { useFieldMessages } from "../data/use-field-messages";
import { useRegistration } from "../data/use-registration";
import type { PostalAddress } from "../rules/billing-address";
import { newOrganization } from "../rules/new-organization";

/** Where a company that books transport gets its workspace. */
export function BusinessOnboardingPage() {
  const t = useTranslations("customerOnboarding");
  const tBusiness = useTranslations("onboarding.dashboard.business");
  const messages = useFieldMessages();
  const { values, errors, change, showIssues, confirmValues } = useCustomerForm({ name: "", vat: "" });
  const [billingAddress, setBillingAddress] = useState<PostalAddress>();
  // The billing address is joined to the fields here, so that a change to it alone also counts as
  // unsaved.
  const { state, register } = useRegistration({
    type: "business",
    values: { ...values, billingAddress },
    createdText: tBusiness("accountCreated"),
    failedText: tBusiness("accountCreateFailed"),
  });
  // This includes "redirecting", so the fields stay locked after success until the next page has
  // replaced this one.
  const isBusy = state !== "idle";

  async function prepare() {
    const confirmed = await confirmValues();
    if (!confirmed) return undefined;
    const { data, error } = BUSINESS_ORGANIZATION_SCHEMA(messages).safeParse(confirmed);
    if (error) {
      showIssues(error.issues);
      return undefined;
    }
    // An absent VAT number becomes an empty string, which the form's field can hold and which
    // `newOrganization` leaves out of the record.
    const { name, vat = "", street, postalCode, city, country } = data;
    // Puts the checked spelling back into the form, so that it shows what is sent: " Ring 1 "
    // becomes "Ring 1" and "de" becomes "DE".
    change({ name, vat, street, postalCode, city, country });
    const address = { street, postalCode, city, country };
    // The place's id is read from the confirmed values, because it is not among the fields taken
    // from the schema's result.
    return newOrganization({ type: "business", name, vat, address, placeId: confirmed.placeId, billingAddress });
  }

  return (
    <RegistrationForm
      title={t("business.title")}
      heading={t("business.heading")}
      submitText={t("business.create")}
      isBusy={isBusy}
      onSubmit={() => register(prepare)}
    >
      <StandardInput
        size="sm"
        label={t("business.name")}
        autoComplete="organization"
        value={values.name}
        errorText={errors.name}
        disabled={isBusy}
        onChange={({ target }) => change({ name: target.value })}
      />
      <AddressFields value={values} errors={errors} disabled={isBusy} onChange={change} />
      <StandardInput
        size="sm"
        label={t("business.vat")}
        labelHint={t("optional")}
        autoComplete="off"
        placeholder="DE123456789"
        value={values.vat}
        errorText={errors.vat}
        disabled={isBusy}
        onChange={({ target }) => change({ vat: target.value })}
      />
      <BillingAddressEditor
        value={billingAddress}
        defaultAddress={values}
        disabled={isBusy}
        onChange={setBillingAddress}
      />
    </RegistrationForm>
  );
}
