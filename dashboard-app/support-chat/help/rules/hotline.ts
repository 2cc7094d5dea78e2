/*
 * Turns the hotline settings into what can be shown and dialled in one language. The result is
 * undefined as soon as one condition fails, so callers must handle a missing hotline.
 */
import type { SupportHotlineSettings } from "#sdk/gen/communications/v1/support_hotline_pb";

export type SupportHotlineInfo = {
  phoneNumber: string;
  displayNumber: string;
  /** May have several lines. */
  serviceHours: string;
  shortInfo: string;
  callUrl: string;
};

/**
 * A plus, a first digit from 1 to 9 and 6 to 14 more, thus 7 to 15 digits without spaces. The
 * number goes unchanged into the `tel:` address.
 */
const PHONE_NUMBER = /^\+[1-9]\d{6,14}$/;

type HotlineSettings = Omit<SupportHotlineSettings, "$typeName" | "$unknown">;

/** The hotline as a company reads it; nothing where there is none, or none that says when somebody answers. */
export function resolveSupportHotline(
  settings: HotlineSettings | null | undefined,
  organizationType: string | undefined,
  locale: string,
): SupportHotlineInfo | undefined {
  if (!settings?.enabled || (organizationType !== "business" && organizationType !== "fleet")) return undefined;
  const { phoneNumber, displayPhoneNumber } = settings;
  // `de`, `de-AT` and `DE` select the German texts, other locales the English ones.
  const isGerman = locale.toLowerCase().startsWith("de");
  const serviceHours = (isGerman ? settings.serviceHoursDe : settings.serviceHoursEn).trim();
  // Hours made of spaces alone are empty after trimming and withhold the hotline, whereas an empty
  // short info does not.
  if (!PHONE_NUMBER.test(phoneNumber) || !serviceHours) return undefined;
  return {
    phoneNumber,
    displayNumber: displayPhoneNumber.trim() || phoneNumber,
    serviceHours,
    shortInfo: (isGerman ? settings.shortInfoDe : settings.shortInfoEn).trim(),
    callUrl: `tel:${phoneNumber}`,
  };
}
