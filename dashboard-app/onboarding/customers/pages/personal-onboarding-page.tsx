/*
 * Renders the form in which a private customer registers, starting with the name from the account.
 * On submit `register` calls `prepare`, which confirms the values, checks them and builds the
 * record; if it gives nothing, the form becomes editable again and no workspace is created.
 * Creating it and moving on are left to the registration hook.
 */
import { PERSONAL_ONBOARDING_SCHEMA } from "#app/onboarding/form-fields";
import { useTranslations } from "#ui/environment";
import { StandardInput } from "#ui/foundation";
import { AddressFields } from "../components/address-fields";
import { RegistrationForm } from "../components/registration-form";
import { useCustomerForm } from "../data/use-customer-form";
import { useFieldMessages } from "../data/use-field-messages";
import { useRegistration } from "../data/use-registration";
import { newOrganization } from "../rules/new-organization";

/** Where somebody who books transport for himself gets a workspace. */
export function PersonalOnboardingPage({ userName }: { /** As it stands in the account. */ userName: string }) {
  const t = useTranslations("customerOnboarding");
  const messages = useFieldMessages();
  const { values, errors, change, showIssues, confirmValues } = useCustomerForm({ fullName: userName });
  const { state, register } = useRegistration({
    type: "personal",
    values,
    createdText: t("personal.created"),
    failedText: t("personal.createFailed"),
  });
  const isBusy = state !== "idle";

  async function prepare() {
    const confirmed = await confirmValues();
    if (!confirmed) return undefined;
    // What remains after the name and the place's id is the address, which this schema expects as
    // an object of its own rather than as flat fields.
    const { fullName, placeId, ...address } = confirmed;
    const { data, error } = PERSONAL_ONBOARDING_SCHEMA(messages).safeParse({ fullName, address });
    if (error) {
      showIssues(error.issues);
      return undefined;
    }
    // The person's name becomes the workspace's name and part of its slug: "Čapek" gives
    // "personal-capek-" and eight random characters.
    return newOrganization({ type: "personal", name: data.fullName, address: data.address, placeId });
  }

  return (
    <RegistrationForm
      title={t("personal.title")}
      heading={t("personal.heading")}
      submitText={t("personal.create")}
      isBusy={isBusy}
      onSubmit={() => register(prepare)}
    >
      <StandardInput
        size="sm"
        label={t("personal.fullName")}
        autoComplete="name"
        value={values.fullName}
        errorText={errors.fullName}
        disabled={isBusy}
        onChange={({ target }) => change({ fullName: target.value })}
      />
      <AddressFields value={values} errors={errors} disabled={isBusy} onChange={change} />
    </RegistrationForm>
  );
}
