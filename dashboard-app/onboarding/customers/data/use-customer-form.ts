import { useState } from "react";
import { addressIssueMessage } from "#app/onboarding/address-check";
import { useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { confirmAddress, type TypedAddress } from "./confirm-address";
import { useFieldMessages } from "./use-field-messages";

const emptyAddress: TypedAddress = { street: "", postalCode: "", city: "", country: "DE", placeId: "" };

type Issue = { path: PropertyKey[]; message: string };

/** The fields of a registration: an address and whatever texts it asks for besides, each with its error. */
export function useCustomerForm<Field extends string>(empty: Record<Field, string>) {
  type Values = Record<Field, string> & TypedAddress;
  const t = useTranslations("onboarding.dashboard.organization.addressValidation");
  const messages = useFieldMessages();
  const { locale } = useDashboardLocation();
  const [values, setValues] = useState<Values>({ ...emptyAddress, ...empty });
  const [errors, setErrors] = useState<Partial<Record<keyof Values, string | undefined>>>({});

  /** Takes what somebody typed; what was wrong with those fields no longer counts. */
  function change(changed: Partial<Values>): void {
    setValues((current) => ({ ...current, ...changed }));
    const answered = Object.fromEntries(Object.keys(changed).map((name) => [name, undefined]));
    setErrors((current) => ({ ...current, ...answered }));
  }

  /** Shows each problem at its field, which the last step of its path names. */
  function showIssues(issues: readonly Issue[]): void {
    const found = issues.map(({ path, message }) => [path.at(-1), message]);
    setErrors((current) => ({ ...current, ...Object.fromEntries(found) }));
  }

  /** The values with an address that can be found, or nothing and the reason at the street. */
  async function confirmValues(): Promise<Values | undefined> {
    const trimmed = Object.fromEntries(
      Object.entries<string>(values).map(([name, value]) => [name, value.trim()]),
    ) as Values;
    const checked = await confirmAddress(trimmed, locale);
    if ("issue" in checked) {
      const texts = { missingHouseNumber: t("missingHouseNumber"), unableToVerify: t("unableToVerify") };
      const missing = (["postalCode", "city"] as const).filter((name) => !trimmed[name]);
      showIssues([
        { path: ["street"], message: addressIssueMessage(checked.issue, texts) },
        ...missing.map((name) => ({ path: [name], message: messages[`${name}Required`] })),
      ]);
      return undefined;
    }
    const confirmed = { ...trimmed, ...checked.address };
    change(confirmed);
    return confirmed;
  }

  return { values, errors, change, showIssues, confirmValues };
}
