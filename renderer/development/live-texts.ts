import { type Catalog, type Locale, mergeLocaleNamespaces } from "#sdk/locale";

/** The router shows itself to development tools. */
declare const __TSR_ROUTER__: {
  state: { matches: { params: { locale?: Locale }; loaderData?: { messages?: Catalog } }[] };
};

// Right after this, the frame around every page is drawn anew, and with it all texts.
import.meta.hot?.on("texts-changed", ({ locale, texts }: { locale: Locale; texts: Catalog }) => {
  for (const { params, loaderData } of __TSR_ROUTER__.state.matches) {
    if (params.locale !== locale || !loaderData?.messages) continue;
    loaderData.messages = mergeLocaleNamespaces("dashboard", [loaderData.messages, texts]);
  }
});
