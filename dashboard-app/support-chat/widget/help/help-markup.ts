/*
 * Reduces an article's HTML to a fixed set of formatting tags and attributes, and resolves its
 * addresses against the article's own page.
 */
import createDomPurify from "dompurify";

const ALLOWED_TAGS = [
  ..."h1 h2 h3 h4 h5 h6 p br hr ul ol li a img code pre blockquote".split(" "),
  ..."strong b em i u s del sub sup span div figure figcaption table thead tbody tfoot tr th td caption".split(" "),
];
const ALLOWED_ATTR = ["href", "title", "src", "alt", "width", "height", "colspan", "rowspan", "start"];

/** An article's text without anything that acts. Its links open beside the dashboard; short ones begin at its own page. */
export function cleanHelpMarkup(html: string, pageAddress: string | undefined): string {
  // A new instance for each call keeps the hook, which holds this call's page address, from piling
  // up on a shared one.
  const purify = createDomPurify(window);
  // Runs after the attribute check, so target and rel survive although ALLOWED_ATTR names neither.
  purify.addHook("afterSanitizeAttributes", (element) => {
    for (const name of ["href", "src"]) {
      const address = element.getAttribute(name);
      // A "#top" becomes the article page's address with #top, and so does not jump within the
      // dashboard.
      if (address && pageAddress) element.setAttribute(name, new URL(address, pageAddress).href);
    }
    if (element.tagName !== "A") return;
    element.setAttribute("target", "_blank");
    element.setAttribute("rel", "noopener noreferrer");
  });
  return purify.sanitize(html, {
    ALLOWED_TAGS,
    ALLOWED_ATTR,
    ALLOW_DATA_ATTR: false,
    ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|tel:|[/#])/i,
  });
}
