/*
 * Serves a fixed set of help articles in German or English through two GET routes. One lists the
 * articles without their text, the other gives the title and text of a single article found by its
 * slug. Both choose the language from the `locale` parameter and send plain strings, so callers
 * never see the pairs of translations.
 */
import { notFound, type RestRoute, route } from "../rest/rest-route";

/**
 * Both languages are required, so a text without its translation fails type checking and the
 * lookups by language need no fallback.
 */
type Words = Record<"de" | "en", string>;
type Article = {
  slug: string;
  collection: string;
  collectionName: Words;
  title: Words;
  description: Words;
  html: Words;
};

/**
 * Spread into articles, so that a collection's key and its names stay the same in all of them.
 */
const CUSTOMERS = { collection: "customer", collectionName: { de: "Versenden", en: "Shipping" } };
const FLEETS = { collection: "delivery-fleet", collectionName: { de: "Flotten", en: "Fleets" } };

/**
 * A slug must be unique across both collections, since an article is looked up by slug alone and
 * the first match wins. The list route keeps this order.
 */
const ARTICLES: Article[] = [
  {
    ...CUSTOMERS,
    slug: "cancel-order",
    title: { de: "Auftrag stornieren", en: "Cancel an order" },
    description: {
      de: "Bis wann es kostenlos ist und was danach gilt",
      en: "Until when it is free, and what applies later",
    },
    html: {
      de: "<p>Öffnen Sie den Auftrag und wählen Sie <strong>Stornieren</strong>.</p><h2>Kosten</h2><ul><li>Bevor der Fahrer losfährt: kostenlos</li><li>Danach: die Gebühr, die im Auftrag steht</li></ul>",
      en: "<p>Open the order and choose <strong>Cancel</strong>.</p><h2>Costs</h2><ul><li>Before the driver sets off: free</li><li>Later: the fee named in the order</li></ul>",
    },
  },
  {
    ...CUSTOMERS,
    slug: "report-damage",
    title: { de: "Schaden melden", en: "Report damage" },
    description: { de: "Fotos, Fristen und wer Ihnen hilft", en: "Photos, time limits and who helps you" },
    html: {
      de: "<p>Melden Sie den Schaden im Auftrag unter <strong>Probleme</strong>, am besten am selben Tag.</p><h2>Was wir brauchen</h2><ol><li>Fotos der Ware und der Verpackung</li><li>Den Wert der Ware</li></ol>",
      en: "<p>Report the damage in the order under <strong>Issues</strong>, ideally on the same day.</p><h2>What we need</h2><ol><li>Photos of the goods and the packaging</li><li>The value of the goods</li></ol>",
    },
  },
  {
    ...CUSTOMERS,
    slug: "invoice-pdf",
    title: { de: "Rechnung als PDF", en: "Invoice as PDF" },
    description: { de: "Wo Sie Belege finden und wer sie bekommt", en: "Where you find receipts, and who gets them" },
    html: {
      de: "<p>Jeder abgeschlossene Auftrag hat seinen Beleg unter <strong>Dokumente</strong>.</p><p>Unternehmen bekommen Rechnungen auch per E-Mail.</p>",
      en: "<p>Every completed order has its receipt under <strong>Documents</strong>.</p><p>Companies also get invoices by email.</p>",
    },
  },
  {
    ...FLEETS,
    slug: "plan-tour",
    title: { de: "Tour planen", en: "Plan a tour" },
    description: { de: "Aufträge bündeln und an einen Fahrer geben", en: "Combine orders and hand them to a driver" },
    html: {
      de: "<p>Wählen Sie in der Disposition mehrere Aufträge und dann <strong>Tour anlegen</strong>.</p>",
      en: "<p>Select several orders in dispatch, then <strong>Create tour</strong>.</p>",
    },
  },
  {
    ...FLEETS,
    slug: "invite-driver",
    title: { de: "Fahrer einladen", en: "Invite a driver" },
    description: { de: "Per Link, E-Mail oder SMS", en: "By link, email or text message" },
    html: {
      de: "<p>Unter <strong>Team</strong> laden Sie Fahrer ein. Der Link gilt sieben Tage.</p>",
      en: "<p>Invite drivers under <strong>Team</strong>. The link is good for seven days.</p>",
    },
  },
];

/**
 * `de` and `de-AT` give German; `fr`, an upper-case `DE` or no locale at all give English.
 */
const languageOf = (query: URLSearchParams) => (query.get("locale")?.startsWith("de") ? "de" : "en");

/** The articles of the public web site's help centre. */
export function helpCenterRoutes(): RestRoute[] {
  // `isPublic` comes after the spread, so it holds whatever `route` returns.
  return [
    {
      ...route("GET", "/api/help-search", ({ query }) => {
        const language = languageOf(query);
        // Leaves out `html`, which a reader gets from the article route by the slug given here.
        return ARTICLES.map(({ slug, collection, collectionName, title, description }) => ({
          slug,
          collection,
          collectionName: collectionName[language],
          title: title[language],
          description: description[language],
        }));
      }),
      isPublic: true,
    },
    {
      ...route("GET", "/api/help-article", ({ query }) => {
        const article = ARTICLES.find(({ slug }) => slug === query.get("slug"));
        // A request without a slug ends here too: `get` then gives null, which equals no slug.
        if (!article) throw notFound("article");
        const language = languageOf(query);
        // For `slug=plan-tour&locale=de-AT` the title is "Tour planen"; with `locale=fr` it is
        // "Plan a tour".
        return { title: article.title[language], html: article.html[language] };
      }),
      isPublic: true,
    },
  ];
}
