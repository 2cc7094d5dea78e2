/*
 * Checks the rules behind a fleet's booking page: slugs, addresses, settings read from the server,
 * logos and the code for embedding. The cases call the rule functions directly, without rendering
 * or a network. Addresses on the fleet's own host depend on the runtime configuration, which one
 * of the tests sets from the fixture further down.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { configureDashboardRuntimeConfig, type DashboardRuntimeConfigInput } from "#app/runtime";
import { FleetBookingPageSchema } from "#sdk/gen/orders/v1/order_pb";
import { EMBED_PRESENTATION_DEFAULT, parseBookingPresentation } from "./presentation";
import { bookingEmbedIframeSnippet, bookingEmbedScriptSnippet, embedSlugFor } from "./rules/booking-embeds";
import {
  bookingEmbedUrl,
  bookingPageUrlOnOrigin,
  normalizeBookingPageSlug,
  publicBookingPageUrl,
  validateBookingPageSlug,
} from "./rules/booking-page-config";
import { createBookingPageDraft } from "./rules/booking-page-draft";
import {
  bookingPageSettingsFromView,
  mapFleetBookingPage,
  sameBookingPageSettings,
  sanitizeBookingLogoUrl,
} from "./rules/booking-page-settings";
import { directOrderSettingsFrom } from "./rules/direct-order-settings";

// Runs of other characters shrink to one hyphen, and hyphens at the ends go. The ü is not
// transliterated but becomes a hyphen as well, and a text without usable characters gives an empty
// slug, which callers must expect.
it.each([
  ["Mein Fuhrpark GmbH & Co.", "mein-fuhrpark-gmbh-co"],
  ["  --Abc__Def--  ", "abc-def"],
  ["Müller Transporte 24", "m-ller-transporte-24"],
  ["!!!", ""],
])("makes of %o the slug %o", (text, slug) => {
  expect(normalizeBookingPageSlug(text)).toBe(slug);
});

// Three to 48 characters are accepted, so 49 and two mark the limits from outside. The validator
// does not normalize: "Abc" is refused for its capital letter, although the normalizer would have
// made it "abc".
it.each([
  ["", "required"],
  ["ab", "too-short"],
  ["a".repeat(49), "too-long"],
  ["a--b", "consecutive-hyphen"],
  ["-abc", "format"],
  ["abc-", "format"],
  ["Abc", "format"],
  ["www", "reserved"],
  ["abc", undefined],
  ["a".repeat(48), undefined],
])("finds the slug %o %s", (slug, reason) => {
  // A row without a reason expects exactly { ok: true }, with no reason beside it.
  expect(validateBookingPageSlug(slug)).toEqual(reason ? { ok: false, reason } : { ok: true });
});

it("leads to the fleet's own host", () => {
  // The fixture is declared further down as a const. That works because test callbacks run after
  // the whole module has been evaluated.
  configureDashboardRuntimeConfig(settings);
  const presentation = { content: "vehicle", layout: "inline" } as const;
  expect(publicBookingPageUrl("de", "nord-kurier")).toBe("https://nord-kurier.trovela.example/de");
  // The unknown locale "xx" is dropped instead of being passed on, and without a presentation no
  // query is left at all.
  expect(bookingEmbedUrl("nord-kurier", "xx")).toBe("https://nord-kurier.trovela.example/embed");
  expect(bookingEmbedUrl("nord-kurier", "en", presentation)).toBe(
    "https://nord-kurier.trovela.example/embed?locale=en&content=vehicle&layout=inline",
  );
  // An invalid slug throws instead of yielding an address, since "www" would name a host that is
  // reserved.
  expect(() => publicBookingPageUrl("de", "www")).toThrow(new TypeError("Invalid fleet portal slug"));
});

// Apart from the first, which is not HTTPS, these are addresses a URL parser accepts but whose
// origin is written differently: without the slash, the capital, the user or the default port.
it.each([
  "http://a.example",
  "https://a.example/",
  "https://A.example",
  "https://u@a.example",
  "https://a.example:443",
])("takes no page address on %s", (origin) => {
  expect(() => bookingPageUrlOnOrigin(origin, "de")).toThrow("canonical HTTPS origin");
});

it("begins a page with the fleet's name", () => {
  // Without a name the draft falls back to fixed values. With one, the second argument decides the
  // slug and the first the title.
  expect(createBookingPageDraft()).toMatchObject({ slug: "fleet-booking", title: "Fleet Booking", enabled: true });
  const named = createBookingPageDraft("Nord Kurier GmbH", "My Page", { enabled: false });
  expect(named).toMatchObject({ slug: "my-page", title: "Nord Kurier GmbH", enabled: false });
});

it("reads a page with what is missing, and saves nobody's payment as inherited", () => {
  // "guess" is no known quote mode, and most other fields are left unset, so the mapping has to
  // supply its defaults.
  const stored = create(FleetBookingPageSchema, { slug: "nord", quoteMode: "guess", customerPaymentPolicy: "inherit" });
  const page = mapFleetBookingPage(stored);
  expect(page).toMatchObject({
    quoteMode: "off",
    customerPaymentPolicy: "inherit",
    orderEmailIntakeSenderPolicy: "any_authenticated_sender",
    itemCatalog: null,
    updatedAt: "1970-01-01T00:00:00.000Z",
  });
  // "inherit" survives reading but not the step to editable settings, where it becomes an explicit
  // choice.
  const settings = bookingPageSettingsFromView(page);
  expect(settings).toMatchObject({ customerPaymentPolicy: "fleet_handles_payment", transportInputMode: "items" });
  // Case and outer spaces of a slug do not count as a change, whereas the order of approved
  // senders does.
  expect(sameBookingPageSettings(settings, { ...settings, slug: " NORD " })).toBe(true);
  const senders = { ...settings, orderEmailIntakeApprovedSenders: ["@a.example", "@b.example"] };
  const reordered = { ...senders, orderEmailIntakeApprovedSenders: ["@b.example", "@a.example"] };
  expect(sameBookingPageSettings(senders, reordered)).toBe(false);
});

// The third address merely begins with the expected host, so comparing prefixes would let it
// through. The spaces added around each address show that it is trimmed first.
it.each([
  ["https://images.trovela.example/l/nord.png", true],
  ["http://images.trovela.example/l/nord.png", false],
  ["https://images.trovela.example.evil.example/nord.png", false],
  ["https://me@images.trovela.example/nord.png", false],
  ["nord.png", false],
])("shows the logo %s: %s", (address, isShown) => {
  expect(sanitizeBookingLogoUrl(` ${address} `)).toBe(isShown ? address : "");
});

it("leaves out what an address says wrongly", () => {
  // "vehicles" is not a known content, "vehicle" is. The wrong value is dropped alone, and the
  // valid layout stays.
  expect(parseBookingPresentation({ content: "vehicles", layout: "inline" })).toEqual({ layout: "inline" });
});

const settings: DashboardRuntimeConfigInput = {
  apiBaseUrl: "https://api.trovela.example",
  authBaseUrl: "https://auth.trovela.example/auth/api",
  authOrigin: "https://auth.trovela.example",
  siteOrigin: "https://dashboard.trovela.example",
  webOrigin: "https://www.trovela.example",
  gatewayUrl: "wss://gateway.trovela.example/ws",
  fleetPortalBaseDomain: "trovela.example",
  mode: "test",
  surface: "web",
  dispatchKanbanViewEnabled: true,
  fleetCalendarEnabled: true,
  fleetTelematicsEnabled: true,
  supportAiEnabled: true,
};

// Quotes and angle brackets in a title must be escaped, or they would end the attribute in the
// page that embeds the form.
it("writes code for other web sites that no title can break out of", () => {
  const lines = bookingEmbedIframeSnippet("https://nord.trovela.example/embed", 'Nord "24" <Kurier>').split("\n");
  expect(lines).toHaveLength(8);
  expect(lines[2]).toBe('  title="Nord &quot;24&quot; &lt;Kurier&gt;"');
  const script = bookingEmbedScriptSnippet("https://www.trovela.example", "de", "nord", EMBED_PRESENTATION_DEFAULT);
  expect(script).toContain('  src="https://www.trovela.example/embed/booking-card.js"\n  data-slug="nord"');
  // A saved slug goes before the fleet's name, and a name that normalizes to nothing gives the
  // fixed slug.
  expect([embedSlugFor(), embedSlugFor("!!!"), embedSlugFor("Nord", "my-page")]).toEqual([
    "fleet-booking",
    "fleet-booking",
    "my-page",
  ]);
});

// Binding quotes and online checkout are both overridden once vehicle selection is off, so the
// three settings cannot contradict each other.
it("names no price where customers choose no vehicle, and then takes no money online", () => {
  const orders = {
    allowVehicleSelection: false,
    quoteMode: "binding",
    customerPaymentPolicy: "trovela_online_checkout",
  } as const;
  expect(directOrderSettingsFrom(orders)).toEqual({
    allowVehicleSelection: false,
    quoteMode: "off",
    customerPaymentPolicy: "fleet_handles_payment",
  });
});
