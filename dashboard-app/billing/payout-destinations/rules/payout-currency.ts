const OWN_CURRENCIES: Partial<Record<string, string>> = {
  US: "usd",
  GB: "gbp",
  CH: "chf",
  SE: "sek",
  NO: "nok",
  DK: "dkk",
  PL: "pln",
  CZ: "czk",
  RO: "ron",
  HU: "huf",
};

/** In which currency a bank of this country is paid. */
export const payoutCurrencyForCountry = (countryCode?: string | null): string =>
  OWN_CURRENCIES[countryCode?.trim().toUpperCase() ?? ""] ?? "eur";
