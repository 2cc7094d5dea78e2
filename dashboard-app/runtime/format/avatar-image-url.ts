import { PUBLIC_ORIGINS } from "#sdk/addresses";

const LARGE_VARIANT = "/trovelaavatarlg";
const SMALL_VARIANT = "/trovelaavatar";
const SMALL_VARIANT_MAX_PIXELS = 96;

/** Serves the pictures of accounts that sign in with Google; the size stands at the end of the address. */
const PROFILE_PHOTO_HOST = "lh3.googleusercontent.com";

/** The address of a person's picture in a size that fits the place where it is shown. */
export function resolveAvatarImageUrl(address: string | null | undefined, displayPixels: number): string | null {
  const text = address?.trim();
  if (!text) return null;
  if (!URL.canParse(text)) return text;
  const url = new URL(text);
  if (url.origin === PUBLIC_ORIGINS.images) {
    const fitsSmall = displayPixels <= SMALL_VARIANT_MAX_PIXELS && text.endsWith(LARGE_VARIANT);
    return fitsSmall ? text.slice(0, -LARGE_VARIANT.length) + SMALL_VARIANT : text;
  }
  if (url.host === PROFILE_PHOTO_HOST) {
    const pixels = Math.min(Math.max(Math.round(displayPixels * 2), 32), 512);
    return `${text.replace(/=[A-Za-z0-9-]+$/, "")}=s${pixels}-c`;
  }
  return text;
}
