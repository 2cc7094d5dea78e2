/** Text as it may stand inside a page. */
export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (letter) => `&#${letter.charCodeAt(0)};`);
}

export const FONT_PATH = "/fonts/inter.woff2";

const css = `
@font-face { font-family: Inter; src: url(${FONT_PATH}) format("woff2"); font-weight: 100 900 }
:root { color-scheme: light; font: 16px/1.5 Inter, system-ui, sans-serif; color: #192338; background: #e8eaec }
body { min-height: 100vh; margin: 0; display: grid; place-items: center }
main { width: min(400px, calc(100vw - 32px)); background: #fff; border-radius: 12px; padding: 32px;
  box-sizing: border-box; box-shadow: 0 8px 32px rgb(18 35 63 / .12) }
main > img { display: block; height: 32px; margin-bottom: 24px }
h1 { font-size: 20px; margin: 0 0 16px }
label { display: block; margin: 12px 0 4px; font-weight: 500; font-size: 14px }
input, button { width: 100%; box-sizing: border-box; height: 44px; border-radius: 8px; font: inherit }
input { border: 1px solid #c9cfd9; padding: 0 12px }
button { margin-top: 20px; border: 0; background: #192338; color: #fff; font-weight: 600; cursor: pointer }
button.link { width: auto; height: auto; margin: 0; padding: 0; background: none; color: LinkText; font-weight: 400;
  text-decoration: underline }
:focus-visible { outline: 3px solid #7aa7e8; outline-offset: 2px }
[role=alert] { color: #b3261e; min-height: 24px; margin: 12px 0 0 }
small, td { color: #5a6577; font-size: 14px } table { width: 100%; margin-bottom: 24px }
td { padding: 4px 16px 4px 0; vertical-align: top } td:last-child { padding: 4px 0; overflow-wrap: anywhere }
main:has(td + td + td) { width: min(880px, calc(100vw - 32px)); margin: 32px 0 }`;

/** A hosted page of the platform: plain, and the same for all. */
export function pageFrame({
  language = "en",
  title,
  body,
  hasLogo = false,
}: {
  language?: string;
  title: string;
  body: string;
  /** On pages that belong to the product itself. */
  hasLogo?: boolean;
}): string {
  const logo = hasLogo ? '<img src="/logo/trovela-logo-blue.svg" alt="Trovela">' : "";
  return `<!doctype html><html lang="${language}"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><link rel="icon" href="/favicon-32x32.png"><title>${escapeHtml(title)} – Trovela</title><style>${css}</style>
<main>${logo}<h1>${escapeHtml(title)}</h1>${body}</main></html>`;
}

/** A value as a script may hold it. */
export function scriptValue(value: unknown): string {
  return JSON.stringify(value).replace(/</g, "\\u003c");
}
