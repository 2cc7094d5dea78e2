import phoneNumbers from "intl-tel-input/utils";

/** A phone number with its country's code, as the platform keeps it. One without a code is taken for a German one. */
export function normalizeOnboardingPhone(text: string): string | null {
  const number = text.trim().replace(/^00/, "+");
  const country = number.startsWith("+") ? undefined : "de";
  return phoneNumbers.isValidNumber(number, country) ? phoneNumbers.formatNumber(number, country, "E164") : null;
}
