import type { Catalog, Locale } from "#sdk/locale";
import type { LateTexts } from "#ui/environment";
import { toMessages } from "./intl-provider";
import { FIRST_TEXTS, loadAllTexts, loadFirstTexts } from "./text-parts";

/** A language's texts, and how to get those that are not there yet. */
export type DashboardTexts = { messages: Catalog; late?: LateTexts };

export async function loadWholeTexts(locale: Locale): Promise<DashboardTexts> {
  return { messages: await loadAllTexts(locale) };
}

/** The texts of the first screens. All others join them in the same object: with another one, every screen would be drawn again. */
export async function loadGrowingTexts(locale: Locale): Promise<DashboardTexts> {
  const messages = await loadFirstTexts(locale);
  let loading: (Promise<void> & { status?: "fulfilled" }) | undefined;

  async function complete(): Promise<void> {
    Object.assign(toMessages(messages), toMessages(await loadAllTexts(locale)));
    // React reads this, and does not wait for what is there.
    if (loading) loading.status = "fulfilled";
  }

  return {
    messages,
    late: {
      isFirst: (path = "") => FIRST_TEXTS.some((first) => `${path}.`.startsWith(`${first}.`)),
      load() {
        loading ??= complete();
        return loading;
      },
    },
  };
}
