import type { LabelNode, TextAnchor, TextBaseline } from "../scene/scene";

/** Where a text lies, seen from the point at which it is written. */
export type TextBox = { x: number; y: number; width: number; height: number };

export type Typography = {
  fontFamily?: string;
  fontStyle?: string;
  fontStretch?: string;
  letterSpacing?: number;
  direction?: "ltr" | "rtl" | "inherit";
  locale?: string;
  fontScale?: number;
};
export type TextStyle = Typography & {
  fontSize?: number;
  fontWeight?: number;
  anchor?: TextAnchor;
  baseline?: TextBaseline;
};
export type TextMeasure = (text: string, style: TextStyle) => TextBox;

export const DEFAULT_FONT_SIZE = 11;
const DEFAULT_FONT_WEIGHT = 400;

/** How wide characters are in shares of the font size: a sans-serif font, rather too wide than too narrow. */
const WIDTHS: readonly [RegExp, number][] = [
  [/[iIjl.,:;'|!]/, 0.28],
  [/[frt()[\]\-/ ]/, 0.36],
  [/[mwMW@%]/, 0.88],
  [/[A-ZÄÖÜ&]/, 0.68],
  [/[⺀-鿿가-힯＀-￯]/, 1],
];
const USUAL_WIDTH = 0.56;

/** About how much room a text takes, where nothing can measure it. */
export function estimateTextBox(text: string, style: TextStyle): TextBox {
  const { fontSize = DEFAULT_FONT_SIZE, fontWeight = DEFAULT_FONT_WEIGHT, letterSpacing = 0, fontScale = 1 } = style;
  const size = fontSize * fontScale;
  const characters = [...text];
  if (characters.length === 0 || size === 0) return { x: 0, y: 0, width: 0, height: 0 };
  const share = characters.reduce(
    (sum, character) => sum + (WIDTHS.find(([pattern]) => pattern.test(character))?.[1] ?? USUAL_WIDTH),
    0,
  );
  const weight = 1 + (Math.min(900, Math.max(100, fontWeight)) - 400) / 12_500;
  const width = Math.max(0, share * size * weight + (characters.length - 1) * letterSpacing * fontScale);
  return { ...anchoredBox(width, size, style), width, height: size };
}

/** Where a box begins, as text in a drawing is placed by its anchor and baseline. */
export function anchoredBox(
  width: number,
  height: number,
  { anchor = "start", baseline = "auto", direction }: TextStyle,
) {
  const startsHere = (anchor === "start") !== (direction === "rtl");
  return {
    x: anchor === "middle" ? -width / 2 : startsHere ? 0 : -width,
    y: baseline === "middle" ? -height / 2 : baseline === "hanging" ? 0 : -0.8 * height,
  };
}

/** The room that a label takes in the scene, turned as it is. */
export function labelBounds(label: LabelNode, measureText: TextMeasure = estimateTextBox): TextBox {
  const { x, y, text, rotate, fontSize = DEFAULT_FONT_SIZE, fontWeight, anchor = "start", baseline = "auto" } = label;
  if (text === "") return { x, y, width: 0, height: 0 };
  const measured = measureText(text, { fontSize, fontWeight, anchor, baseline });
  const finite = (value: number) => (Number.isFinite(value) ? value : 0);
  const box = {
    x: x + finite(measured.x),
    y: y + finite(measured.y),
    width: finite(measured.width),
    height: finite(measured.height),
  };
  return rotate ? turnedBox(box, x, y, (rotate * Math.PI) / 180) : box;
}

function turnedBox(box: TextBox, centerX: number, centerY: number, angle: number): TextBox {
  const corners = [box.x, box.x + box.width].flatMap((x) =>
    [box.y, box.y + box.height].map((y) => [
      centerX + (x - centerX) * Math.cos(angle) - (y - centerY) * Math.sin(angle),
      centerY + (x - centerX) * Math.sin(angle) + (y - centerY) * Math.cos(angle),
    ]),
  );
  const xs = corners.map(([x = 0]) => x);
  const ys = corners.map(([, y = 0]) => y);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return { x: left, y: top, width: Math.max(...xs) - left, height: Math.max(...ys) - top };
}

const STRETCHES: readonly [keyword: string, percent: number][] = [
  ["ultra-condensed", 50],
  ["extra-condensed", 62.5],
  ["condensed", 75],
  ["semi-condensed", 87.5],
];
const WIDE_STRETCHES: readonly [keyword: string, percent: number][] = [
  ["normal", 112.5],
  ["semi-expanded", 125],
  ["expanded", 150],
  ["extra-expanded", 200],
];

/** The keyword for a font's stretch, which browsers tell as a percentage. */
export function normalizeFontStretch(stretch: string | undefined): string {
  const text = stretch?.trim() ?? "";
  if ([...STRETCHES, ...WIDE_STRETCHES].some(([keyword]) => keyword === text) || text === "ultra-expanded") return text;
  const percent = /^[\d.]+%$/.test(text) ? Number.parseFloat(text) : Number.NaN;
  if (Number.isNaN(percent)) return "normal";
  return (
    STRETCHES.find(([, end]) => percent <= end)?.[0] ??
    WIDE_STRETCHES.find(([, end]) => percent < end)?.[0] ??
    "ultra-expanded"
  );
}
