/*
 * Supplies the bench with sample wording in English, German and Arabic, chosen by the current
 * locale through a single hook.
 */
import { useLocale } from "#ui/environment";

/** Words of the length and script that real screens have; the bench has no catalog of its own. */
const samples = {
  en: {
    save: "Save changes",
    cancel: "Cancel",
    remove: "Remove vehicle",
    more: "More",
    delivered: "Delivered",
    name: "Company",
    optional: "optional",
    nameExample: "Holzwerk Grauenstein",
    help: "As it stands in the trade register.",
    error: "One digit is missing: DE and 9 digits.",
    note: "Ring the bell at gate 3",
  },
  de: {
    save: "Änderungen speichern",
    cancel: "Abbrechen",
    remove: "Fahrzeug entfernen",
    more: "Mehr",
    delivered: "Zugestellt",
    name: "Unternehmen",
    optional: "optional",
    nameExample: "Holzwerk Grauenstein",
    help: "Wie es im Handelsregister steht.",
    error: "Eine Ziffer fehlt: DE und 9 Ziffern.",
    note: "Bitte an Tor 3 klingeln",
  },
  ar: {
    save: "حفظ التغييرات",
    cancel: "إلغاء",
    remove: "إزالة المركبة",
    more: "المزيد",
    delivered: "تم التسليم",
    name: "الشركة",
    optional: "اختياري",
    nameExample: "Holzwerk Grauenstein",
    help: "كما هو مدوّن في السجل التجاري.",
    error: "ينقص رقم واحد.",
    note: "اقرع الجرس عند البوابة 3",
  },
};

/**
 * Taken from the English entry. The hook returns any of the three entries under this type, so a
 * key missing from German or Arabic fails type checking there.
 */
export type SampleTexts = (typeof samples)["en"];

/**
 * A locale without an entry gets English. The result is a shared module constant, the same object
 * on each render, so callers must not change it.
 */
export function useSampleTexts(): SampleTexts {
  const locale = useLocale();
  return locale in samples ? samples[locale as keyof typeof samples] : samples.en;
}
