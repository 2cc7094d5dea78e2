import { CSPProvider } from "@base-ui/react/csp-provider";
import { DirectionProvider } from "@base-ui/react/direction-provider";
import { createRoot } from "react-dom/client";
import { IntlProvider } from "use-intl";
import germanTexts from "#locales/de/shared.json";
import englishTexts from "#locales/en/shared.json";
import { DEFAULT_LOCALE, isSupportedLocale } from "#sdk/locale";
import { BenchPage } from "./bench-page";

const asked = new URLSearchParams(location.search).get("locale");
const locale = isSupportedLocale(asked) ? asked : DEFAULT_LOCALE;
const direction = locale === "ar" ? "rtl" : "ltr";
document.documentElement.lang = locale;
document.documentElement.dir = direction;

const root = document.getElementById("root");
if (!root) throw new Error("The bench page has no root element");
createRoot(root).render(
  <CSPProvider disableStyleElements>
    <DirectionProvider direction={direction}>
      <IntlProvider locale={locale} messages={locale === "de" ? germanTexts : englishTexts} timeZone="Europe/Berlin">
        <BenchPage />
      </IntlProvider>
    </DirectionProvider>
  </CSPProvider>,
);
