/*
 * Sends a sample of texts through the real catalog loader and provider, once per language, and
 * compares them in order. In test mode the provider throws on a text problem, so a missing key
 * fails the test instead of being shown.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { useTranslations } from "#ui/environment";
import { DashboardIntlProvider, toMessages } from "./intl-provider";
import { isMessageCatalog, loadSurfaceCatalog } from "./load-catalog";

function Texts() {
  const t = useTranslations();
  // The test splits the markup at this bar again, so no text may contain one.
  return [
    t("accountType.business.subtitle"),
    t("accountType.subtitle"),
    t("orderSheet.internal.timeline.event.created"),
    t("teamInvite.roleFor", { contact: "Jana" }),
    ...[0, 1, 5].map((count) => t("teamInvite.submit", { count })),
    t("subcontract.terms.count", { count: 1200, max: 5000 }),
    t("deliveryModal.arrivalNotice.notForStopKind", { kind: "pickup" }),
    t("sideNavigation.collapse"),
    t("profile.connectedAccountsHint"),
  ].join("|");
}

// After the language come the expected texts in the order of the component. Counts 0, 1 and 5 each
// have their own wording, and 1200 is grouped as the language does it.
it.each([
  [
    "en",
    "Book transport and deliveries for your company",
    "Select how you partner with Trovela",
    "Order created",
    "Role for Jana",
    "Send invitations",
    "Send invitation",
    "Send 5 invitations",
    "1,200 / 5,000",
    "Off for pickups",
    "Collapse sidebar",
    "",
  ],
  [
    "de",
    "Transporte und Lieferungen für Ihr Unternehmen buchen",
    "Wähle, wie du mit Trovela zusammenarbeiten möchtest",
    "Auftrag angelegt",
    "Rolle für Jana",
    "Einladungen senden",
    "Einladung senden",
    "5 Einladungen senden",
    "1.200 / 5.000",
    "Für Abholstellen aus",
    "Seitenleiste einklappen",
    "",
  ],
] as const)(
  "shows its texts in %s",
  async (locale, ...texts) => {
    const messages = await loadSurfaceCatalog("dashboard", locale);
    expect(isMessageCatalog(messages)).toBe(true);
    const html = renderToStaticMarkup(
      <DashboardIntlProvider locale={locale} messages={messages}>
        <Texts />
      </DashboardIntlProvider>,
    );
    expect(html.split("|")).toEqual(texts);
  },
  30_000,
);

it("refuses a catalog that holds anything but texts", () => {
  const odd = { a: { b: ["x"] } } as never;
  expect(isMessageCatalog(odd)).toBe(false);
  // The message names the innermost key only, since nested objects are converted with their own
  // keys.
  expect(() => toMessages(odd)).toThrow("Invalid dashboard message at b");
  expect(toMessages({ a: "Hello {{ name }}, {{name}}" })).toEqual({ a: "Hello {name}, {name}" });
});
