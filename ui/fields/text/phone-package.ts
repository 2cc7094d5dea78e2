import intlTelInput, { type Iti, type SomeOptions } from "intl-tel-input";
import { useCallback, useState } from "react";
import { useLocale } from "#ui/environment";

/** The package has its own words for the country list. English is built in; Serbian it writes in Cyrillic only. */
const texts: Record<string, () => Promise<unknown>> = {
  ar: () => import("intl-tel-input/locale/ar"),
  bg: () => import("intl-tel-input/locale/bg"),
  bs: () => import("intl-tel-input/locale/bs"),
  de: () => import("intl-tel-input/locale/de"),
  et: () => import("intl-tel-input/locale/et"),
  hr: () => import("intl-tel-input/locale/hr"),
  lt: () => import("intl-tel-input/locale/lt"),
  lv: () => import("intl-tel-input/locale/lv"),
  pl: () => import("intl-tel-input/locale/pl"),
  ro: () => import("intl-tel-input/locale/ro"),
  ru: () => import("intl-tel-input/locale/ru"),
  "sr-Latn": () => import("intl-tel-input/locale/bs"),
  tr: () => import("intl-tel-input/locale/tr"),
  uk: () => import("intl-tel-input/locale/uk"),
};

type AttachedPhone = { phone: Iti; input: HTMLInputElement };

/**
 * Puts the country choice and the formatting of numbers on an input: give it the returned ref. The settings count
 * once, when the input appears.
 */
export function usePhonePackage(settings: SomeOptions) {
  const locale = useLocale();
  const [attached, setAttached] = useState<AttachedPhone | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other settings would need another field.
  const attach = useCallback(
    (input: HTMLInputElement | null) => {
      if (!input) return;
      let phone: Iti | undefined;
      let gone = false;
      const begin = async () => {
        // The package declares each of these modules as the index of all of them.
        const words = (await texts[locale]?.()) as { default: SomeOptions["uiTranslations"] } | undefined;
        if (gone) return;
        const hadFocus = document.activeElement === input;
        phone = intlTelInput(input, {
          countryOrder: ["de", "at", "ch", "nl", "us", "gb"],
          countryNameLocale: locale,
          placeholderNumberPolicy: "OFF",
          numberDisplayFormat: "NATIONAL",
          separateDialCode: false,
          loadUtils: () => import("intl-tel-input/utils"),
          ...(words && { uiTranslations: words.default }),
          ...settings,
        });
        // The package has moved the input into a frame of its own.
        if (hadFocus) input.focus();
        setAttached({ phone, input });
      };
      void begin();
      return () => {
        gone = true;
        phone?.destroy();
        setAttached(null);
      };
    },
    [locale],
  );

  return [attached, attach] as const;
}
