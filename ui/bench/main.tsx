/*
 * Starts the bench in the browser. It takes the locale from the query string, derives the text
 * direction and the message catalogs from it, and renders BenchPage inside the providers that hand
 * these values down. The steps run once, top to bottom, when the module loads.
 */
import { CSPProvider } from "@base-ui/react/csp-provider";
import { DirectionProvider } from "@base-ui/react/direction-provider";
import { createRoot } from "react-dom/client";
import { IntlProvider } from "use-intl";
import germanTexts from "#locales/de/dashboard.json";
import germanInvoiceTexts from "#locales/de/features/fleet-invoices.json";
import germanCancellationTexts from "#locales/de/features/order-cancellation.json";
import germanPasswordTexts from "#locales/de/features/password-requirements.json";
import germanSharedTexts from "#locales/de/shared.json";
import englishTexts from "#locales/en/dashboard.json";
import englishInvoiceTexts from "#locales/en/features/fleet-invoices.json";
import englishCancellationTexts from "#locales/en/features/order-cancellation.json";
import englishPasswordTexts from "#locales/en/features/password-requirements.json";
import englishSharedTexts from "#locales/en/shared.json";
import germanScreenTexts from "#locales/screens.de.json";
import englishScreenTexts from "#locales/screens.en.json";
import { DEFAULT_LOCALE, isSupportedLocale } from "#sdk/locale";
import { holdUnreadForms } from "#ui/fields";
import { holdStrayPresses, keepFieldFocus } from "#ui/foundation";
import { ToastProvider } from "#ui/toast";
import { BenchPage } from "./bench-page";

/**
 * The query drives the page: ?locale=de&part=a&part=b gives German and the parts a and b.
 */
const search = new URLSearchParams(location.search);
const asked = search.get("locale");
/**
 * Without a locale parameter, asked is null; that and an unsupported value both end at
 * DEFAULT_LOCALE.
 */
const locale = isSupportedLocale(asked) ? asked : DEFAULT_LOCALE;
const direction = locale === "ar" ? "rtl" : "ltr";
document.documentElement.lang = locale;
document.documentElement.dir = direction;

/**
 * Every locale but de reads the English catalogs, ar included. Spreads are shallow and a later key
 * replaces an earlier one, so fleetInvoices is merged by hand: spreading both files at the top
 * level would keep just one of the two objects.
 */
const messages =
  locale === "de"
    ? {
        ...germanSharedTexts,
        ...germanTexts,
        ...germanPasswordTexts,
        ...germanCancellationTexts,
        fleetInvoices: { ...germanInvoiceTexts.fleetInvoices, ...germanScreenTexts.fleetInvoices },
      }
    : {
        ...englishSharedTexts,
        ...englishTexts,
        ...englishPasswordTexts,
        ...englishCancellationTexts,
        fleetInvoices: { ...englishInvoiceTexts.fleetInvoices, ...englishScreenTexts.fleetInvoices },
      };

// These three get the whole document and run before the first render.
keepFieldFocus(document);
holdStrayPresses(document);
holdUnreadForms(document);
const root = document.getElementById("root");
if (!root) throw new Error("The bench page has no root element");
// getAll gives an empty array when the query names no part.
createRoot(root).render(
  <CSPProvider disableStyleElements>
    <DirectionProvider direction={direction}>
      <IntlProvider locale={locale} messages={messages} timeZone="Europe/Berlin">
        <ToastProvider>
          <BenchPage only={search.getAll("part")} />
        </ToastProvider>
      </IntlProvider>
    </DirectionProvider>
  </CSPProvider>,
);
