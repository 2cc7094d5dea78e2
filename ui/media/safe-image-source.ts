import type { Surface } from "#ui/environment";

const inlinePicture = /^data:image\/(avif|gif|jpeg|png|webp);base64,/i;
const localHosts = ["localhost", "127.0.0.1"];

/**
 * The source as it may stand in an image element, or null. The desktop loads packaged pictures, blobs and inline
 * pictures; the web also loads https pictures, and http ones from this machine.
 */
export function resolveSafeImageSource(source: string, surface: Surface): string | null {
  const trimmed = source.trim();
  if (!trimmed || trimmed.startsWith("//") || /[\r\n\\]/.test(trimmed)) return null;
  if (trimmed.startsWith("/")) return trimmed;
  if (trimmed.startsWith("blob:")) return /["'&<>]/.test(trimmed) ? null : trimmed;
  if (inlinePicture.test(trimmed)) return trimmed;

  if (surface !== "web" || !URL.canParse(trimmed)) return null;
  const address = new URL(trimmed);
  if (address.username || address.password || address.hash) return null;
  const allowed =
    address.protocol === "https:" || (address.protocol === "http:" && localHosts.includes(address.hostname));
  return allowed ? address.href : null;
}
