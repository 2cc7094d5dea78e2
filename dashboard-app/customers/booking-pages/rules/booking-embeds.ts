import type { BookingPresentation } from "../presentation";
import { normalizeBookingPageSlug } from "./booking-page-config";

const UNNAMED = "fleet-booking";

/** The slug that the code for other web sites names, also before there is a page. */
export const embedSlugFor = (organizationName?: string, slug?: string): string =>
  normalizeBookingPageSlug(slug || organizationName || UNNAMED) || UNNAMED;

const ENTITIES: Record<string, string> = { "&": "&amp;", '"': "&quot;", "<": "&lt;", ">": "&gt;" };
const escapeAttribute = (text: string) => text.replace(/[&"<>]/g, (character) => ENTITIES[character] ?? "");

/** A frame for web sites that allow no scripts. */
export const bookingEmbedIframeSnippet = (url: string, title: string): string =>
  [
    "<iframe",
    `  src="${url}"`,
    `  title="${escapeAttribute(title)}"`,
    '  style="width:100%;min-height:390px;border:0;border-radius:12px;overflow:hidden;"',
    '  loading="lazy"',
    '  referrerpolicy="strict-origin-when-cross-origin"',
    '  sandbox="allow-forms allow-scripts allow-same-origin allow-popups allow-popups-to-escape-sandbox">',
    "</iframe>",
  ].join("\n");

/** A script that makes the frame, fits its height and opens payments in the whole window. */
export const bookingEmbedScriptSnippet = (
  origin: string,
  locale: string,
  slug: string,
  { content, layout }: BookingPresentation,
): string =>
  [
    "<script",
    "  async",
    `  src="${origin}/embed/booking-card.js"`,
    `  data-slug="${slug}"`,
    `  data-locale="${locale}"`,
    `  data-content="${content}"`,
    `  data-layout="${layout}">`,
    "</script>",
  ].join("\n");
