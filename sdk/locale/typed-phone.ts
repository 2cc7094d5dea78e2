/** The rules of the package for phone numbers, which only some pages load. */
type PhoneRules = {
  formatNumber(text: string, region: string | undefined, format: "E164"): string;
  getNumberType(text: string, region: string | undefined): string | null;
};

/**
 * A phone number as it was meant. "49 151 23456789" is a mobile number without its plus; to the package it is a landline in
 * Leer, where a stranger answers.
 */
export function typedPhoneNumber(typed: string, region: string, rules: PhoneRules): string {
  if (/^\s*[+0(]/.test(typed)) return typed;
  const digits = typed.replace(/\D/g, "");
  const countryCode = rules.formatNumber(typed, region, "E164").slice(1, -digits.length);
  const whole = `+${digits}`;
  const isWhole =
    countryCode !== "" && digits.startsWith(countryCode) && rules.getNumberType(whole, region) === "MOBILE";
  return isWhole ? whole : typed;
}
