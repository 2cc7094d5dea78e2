/**
 * Turns a fleet's colour into the widget's CSS variables and its name into initials. A colour must
 * be # and six hex digits; anything else gives no theme.
 */
const BRAND_COLOR = /^#[0-9a-f]{6}$/i;

export type SharedOrderChatTheme = Record<`--scw-${string}`, string>;

/** The fleet's colour as the widget's variables, with letters that can be read on it. */
export function sharedOrderChatTheme(color: string): SharedOrderChatTheme | undefined {
  if (!BRAND_COLOR.test(color)) return undefined;
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(color.slice(start, start + 2), 16) / 255;
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  });
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  // White has a luminance of 1 and gets dark letters; #192338 comes to about 0.017 and gets white
  // ones.
  const letters = luminance > 0.4 ? "#192338" : "#ffffff";
  return {
    "--scw-header": color,
    "--scw-accent": color,
    "--scw-accent-hover": color,
    "--scw-header-fg": letters,
    "--scw-accent-fg": letters,
  };
}

export const brandInitials = (name: string): string =>
  name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => [...word][0]?.toUpperCase())
    .join("");
