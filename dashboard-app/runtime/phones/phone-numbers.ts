import type { NumberType } from "intl-tel-input";
import utils from "intl-tel-input/utils";
import { typedPhoneNumber } from "#sdk/locale";

export type PhoneNumberOptions = {
  /** The country that a number without international prefix belongs to. */
  countryHint?: string;
  /** Takes only numbers that can receive messages. */
  mobileOnly?: boolean;
};

const MOBILE_TYPES: (NumberType | null)[] = ["MOBILE", "FIXED_LINE_OR_MOBILE"];
const VOICE_ONLY_TYPES: (NumberType | null)[] = ["FIXED_LINE", "PREMIUM_RATE", "SHARED_COST", "TOLL_FREE", "UAN"];

const regionOf = (countryHint = "DE") => countryHint.toLowerCase();

/** A number in its one international form, "+491711234567", or null for what nobody can call. */
export function normalizePhoneNumber(
  typed: string,
  { countryHint, mobileOnly = false }: PhoneNumberOptions = {},
): string | null {
  // The library would skip over words and read the digits behind them.
  if (/\p{L}/u.test(typed)) return null;
  const region = regionOf(countryHint);
  const text = typedPhoneNumber(typed, region, utils);
  if (!utils.isValidNumberPrecise(text, region)) return null;
  if (mobileOnly && !MOBILE_TYPES.includes(utils.getNumberType(text, region))) return null;
  return utils.formatNumber(text, region, "E164");
}

/** A number as people read it, "+49 171 1234567"; the text itself when it is no number. */
export function formatPhoneNumber(text: string, countryHint?: string): string {
  return utils.formatNumber(text, regionOf(countryHint), "INTERNATIONAL");
}

/** Whether a number can be called but gets no messages. */
export function isVoiceOnlyPhoneNumber(phoneNumber: string): boolean {
  return VOICE_ONLY_TYPES.includes(utils.getNumberType(phoneNumber, regionOf()));
}
