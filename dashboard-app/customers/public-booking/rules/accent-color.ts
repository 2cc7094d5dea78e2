const channel = (value: number) => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4);

/** A fleet's own colour for the main button, with the text that can be read on it. Nothing for what is no colour. */
export function accentStyle(color: string): { backgroundColor: string; color: string } | undefined {
  const [, digits = ""] = /^#((?:[\da-f]{3}){1,2})$/i.exec(color.trim()) ?? [];
  if (!digits) return undefined;
  const hex = digits.length === 3 ? digits.replace(/./g, "$&$&") : digits;
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map((at) =>
    channel(Number.parseInt(hex.slice(at, at + 2), 16) / 255),
  );
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  // On this luminance, black and white are read equally well.
  return { backgroundColor: `#${hex}`, color: luminance > 0.179 ? "#000000" : "#ffffff" };
}
