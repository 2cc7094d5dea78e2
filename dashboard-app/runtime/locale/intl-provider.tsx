import type { ReactNode } from "react";
import { type IntlError, IntlProvider } from "use-intl";
import type { Catalog, Locale } from "#sdk/locale";
import { type DashboardMessages, type LateTexts, LateTextsContext } from "#ui/environment";
import { DISPLAY_TIME_ZONE } from "../time/display-time-zone";

const converted = new WeakMap<Catalog, DashboardMessages>();

/** Some texts write an argument as {{name}}; the formatter knows {name} only. What has none stays the same object. */
function withSingleBraces(catalog: Catalog): Catalog {
  let changed: Catalog | undefined;
  for (const [key, value] of Object.entries(catalog)) {
    const converted = convertValue(key, value);
    if (converted === value) continue;
    changed ??= { ...catalog };
    changed[key] = converted;
  }
  return changed ?? catalog;
}

function convertValue(key: string, value: Catalog[string]): Catalog[string] {
  if (typeof value === "string") {
    return value.includes("{{") ? value.replace(/\{\{\s*(\w+)\s*\}\}/g, "{$1}") : value;
  }
  if (typeof value === "object" && value !== null && !Array.isArray(value)) return withSingleBraces(value);
  throw new Error(`Invalid dashboard message at ${key}`);
}

export function toMessages(catalog: Catalog): DashboardMessages {
  let messages = converted.get(catalog);
  if (!messages) {
    // A test of the texts holds every language to the keys of the English one.
    messages = (import.meta.env.TEXTS_ARE_COMPILED ? catalog : withSingleBraces(catalog)) as DashboardMessages;
    converted.set(catalog, messages);
  }
  return messages;
}

const reported = new Set<string>();

/** A text that is missing or cannot be formatted fails tests; in use it is reported once and its key is shown. */
function reportTextProblem(error: IntlError): void {
  if (import.meta.env.MODE === "test") throw error;
  if (reported.has(error.message)) return;
  reported.add(error.message);
  console.error(error);
}

type DashboardIntlProviderProps = { locale: Locale; messages: Catalog; late?: LateTexts; children: ReactNode };

/** Gives the screens below it their texts. */
export function DashboardIntlProvider({ locale, messages, late, children }: DashboardIntlProviderProps) {
  return (
    <IntlProvider
      locale={locale}
      messages={toMessages(messages)}
      timeZone={DISPLAY_TIME_ZONE}
      onError={reportTextProblem}
    >
      <LateTextsContext value={late}>{children}</LateTextsContext>
    </IntlProvider>
  );
}
