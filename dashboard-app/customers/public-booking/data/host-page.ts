import { useEffect } from "react";

/** What the card says to the web site around it. Sites rely on these names. */
const RESIZE = "trovela:booking-card:resize";
const CHECKOUT = "trovela:booking-card:checkout";

const isFramed = () => window.parent !== window;

/** Anybody may put the card into his site, so it does not know whom it speaks to. It says nothing that is secret. */
const tellHost = (message: { type: string } & Record<string, unknown>) => window.parent.postMessage(message, "*");

/** Leads to the payment: in this window, or, from within another site, in the site's own. */
export function openCheckout(url: string): void {
  const { protocol, href } = new URL(url, window.location.href);
  if (protocol !== "https:" && protocol !== "http:") throw new Error("The checkout has no web address");
  if (isFramed()) tellHost({ type: CHECKOUT, url: href });
  else window.location.assign(href);
}

export function postCardHeight(): void {
  if (!isFramed()) return;
  const height = Math.max(document.body.scrollHeight, document.documentElement.scrollHeight);
  tellHost({ type: RESIZE, height });
}

/** Keeps the site's frame as high as the card. */
export function useCardHeight(): void {
  useEffect(() => {
    postCardHeight();
    const observer = new ResizeObserver(postCardHeight);
    observer.observe(document.body);
    return () => observer.disconnect();
  }, []);
}
