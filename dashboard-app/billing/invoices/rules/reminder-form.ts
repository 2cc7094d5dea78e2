/*
 * Translates between stored reminder settings and the strings that a form edits. On the way in,
 * defaults fill the gaps and the templates are laid out in a record by language and stage. On the
 * way back, the languages and stages are walked again to pick the texts out of that record, so
 * both directions have to build the same keys.
 */
import { create } from "@bufbuild/protobuf";
import {
  type FleetInvoiceReminderSettings,
  FleetInvoiceReminderSettingsSchema,
  FleetInvoiceReminderTemplateSchema,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";

export const REMINDER_LANGUAGES = ["de", "en"] as const;
export type ReminderLanguage = (typeof REMINDER_LANGUAGES)[number];
export const REMINDER_LEVEL_COUNTS = ["1", "2", "3"] as const;

const DEFAULT_LEVELS = 3;
const DEFAULT_INTERVAL_DAYS = 7;

export type ReminderTexts = { title: string; body: string };
/** Texts stand under language and stage, as in "de-2". */
export type ReminderForm = { levels: string; interval: string; texts: Record<string, ReminderTexts> };

export const reminderTextKey = (language: ReminderLanguage, level: number) => `${language}-${level}`;

/**
 * Zero counts as not set, because || replaces it too: settings with levels 0 give 3.
 */
export const storedLevels = (settings?: FleetInvoiceReminderSettings): number => settings?.levels || DEFAULT_LEVELS;
export const storedInterval = (settings?: FleetInvoiceReminderSettings): number =>
  settings?.intervalDays || DEFAULT_INTERVAL_DAYS;

/** The stages 1 to so many. */
export const reminderStages = (levels: number): number[] => Array.from({ length: levels }, (_, index) => index + 1);

export const reminderFormOf = (settings?: FleetInvoiceReminderSettings): ReminderForm => ({
  levels: String(storedLevels(settings)),
  interval: String(storedInterval(settings)),
  texts: Object.fromEntries(
    (settings?.templates ?? []).map(({ language, level, title, body }) => [`${language}-${level}`, { title, body }]),
  ),
});

/** What is stored. Stages without words of their own use the usual ones. */
export function reminderSettingsOf({ levels, interval, texts }: ReminderForm): FleetInvoiceReminderSettings {
  // Only stages up to the chosen count are read: with levels "2", a text under "de-3" is left out.
  const templates = REMINDER_LANGUAGES.flatMap((language) =>
    reminderStages(Number(levels)).flatMap((level) => {
      const { title = "", body = "" } = texts[reminderTextKey(language, level)] ?? {};
      const template = { level, language, title: title.trim(), body: body.trim() };
      // Blanks trim to nothing. A title without a body, or the reverse, is still kept.
      return template.title || template.body ? [create(FleetInvoiceReminderTemplateSchema, template)] : [];
    }),
  );
  return create(FleetInvoiceReminderSettingsSchema, {
    levels: Number(levels),
    intervalDays: Number(interval),
    templates,
  });
}
