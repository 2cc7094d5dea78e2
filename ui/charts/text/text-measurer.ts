/*
 * Measures texts with a canvas set to the font of a container element, and falls back to the
 * estimate when no 2D context can be had. The font is read once at creation, and its serialized
 * form is part of each cache key. Callers must use `refresh` to notice a changed font; measuring
 * alone does not read the element's style again. Explicit values in a text's style win over the
 * container's.
 */
import {
  anchoredBox,
  DEFAULT_FONT_SIZE,
  estimateTextBox,
  normalizeFontStretch,
  type TextBox,
  type TextMeasure,
  type TextStyle,
  type Typography,
} from "./text-box";

export type TextMeasurer = {
  measureText: TextMeasure;
  typography: () => Typography;
  /** Reads the container's font again. True when it changed, and every text has another size. */
  refresh: () => boolean;
  invalidate: () => void;
};

type ContainerFont = Required<Omit<Typography, "locale" | "fontScale">> & { fontWeight: string };

/** Measures texts in the font of an element, each text once. */
export function createTextMeasurer(container: HTMLElement): TextMeasurer {
  let font = containerFont(container);
  let signature = JSON.stringify(font);
  // Undefined means that no context has been asked for yet, null that there is none. The
  // distinction keeps a failed attempt from being repeated for each text.
  let canvas: CanvasRenderingContext2D | null | undefined;
  const boxes = new Map<string, TextBox>();

  return {
    measureText(text, style) {
      if (canvas === undefined) canvas = container.ownerDocument.createElement("canvas").getContext("2d");
      if (!canvas) return estimateTextBox(text, style);
      const { fontSize = DEFAULT_FONT_SIZE, fontScale = 1, anchor = "start", baseline = "auto" } = style;
      // Undefined entries are dropped first, since spreading them would erase the container's
      // values.
      const whole = { ...font, ...defined(style), fontSize, fontScale, anchor, baseline };
      // Everything that can alter the box belongs in the key. An empty weight stands for the
      // container's own, which the signature already covers.
      const key = [
        signature,
        fontSize,
        style.fontWeight ?? "",
        whole.fontFamily,
        whole.fontStyle,
        whole.fontStretch,
        whole.letterSpacing,
        whole.direction,
        style.locale ?? "",
        fontScale,
        anchor,
        baseline,
        text,
      ].join("\0");
      const known = boxes.get(key);
      // Callers with the same key share one box object, so changing it would change the later
      // answers too.
      if (known) return known;
      const box = canvasTextBox(canvas, text, whole);
      boxes.set(key, box);
      return box;
    },
    typography() {
      const { fontWeight: _, ...typography } = font;
      return typography;
    },
    refresh() {
      const current = containerFont(container);
      const currentSignature = JSON.stringify(current);
      if (currentSignature === signature) return false;
      font = current;
      signature = currentSignature;
      // Boxes stored under the former signature could not be found again while the new font is in
      // use.
      boxes.clear();
      return true;
    },
    // Drops the boxes without reading the font, so that the next call measures again even though
    // the signature is the same.
    invalidate: () => boxes.clear(),
  };
}

function containerFont(container: HTMLElement): ContainerFont {
  const style = container.ownerDocument.defaultView?.getComputedStyle(container);
  const direction = style?.direction;
  // Each field has a fallback for a document without a window. A letter spacing of "normal" parses
  // to NaN and so becomes 0.
  return {
    fontFamily: style?.fontFamily || "sans-serif",
    fontStyle: style?.fontStyle || "normal",
    fontStretch: normalizeFontStretch(style?.fontStretch),
    fontWeight: style?.fontWeight || "400",
    direction: direction === "rtl" || direction === "ltr" ? direction : "inherit",
    letterSpacing: Number.parseFloat(style?.letterSpacing ?? "") || 0,
  };
}

function defined(style: TextStyle): TextStyle {
  return Object.fromEntries(Object.entries(style).filter(([, value]) => value !== undefined));
}

type CanvasStyle = Omit<ContainerFont, "fontWeight"> &
  Required<Pick<TextStyle, "fontSize" | "fontScale" | "anchor" | "baseline">> & { fontWeight: string | number };

function canvasTextBox(canvas: CanvasRenderingContext2D, text: string, style: CanvasStyle): TextBox {
  const size = style.fontSize * style.fontScale;
  canvas.font = `${style.fontStyle} ${style.fontWeight} ${size}px ${style.fontFamily}`;
  if ("fontStretch" in canvas) canvas.fontStretch = normalizeFontStretch(style.fontStretch) as CanvasFontStretch;
  // Spacing grows with the font scale as the size does: 2 at scale 1.5 is set as 3px.
  if ("letterSpacing" in canvas) canvas.letterSpacing = `${style.letterSpacing * style.fontScale}px`;
  canvas.textAlign = style.anchor === "middle" ? "center" : style.anchor;
  canvas.textBaseline = style.baseline === "auto" ? "alphabetic" : style.baseline;
  canvas.direction = style.direction;

  const measured = canvas.measureText(text);
  const { width: advance, actualBoundingBoxLeft: left, actualBoundingBoxRight: right } = measured;
  const { actualBoundingBoxAscent: ascent, actualBoundingBoxDescent: descent } = measured;
  const known = [left, right, ascent, descent].every(Number.isFinite);
  // The drawn extent is taken when it has an area, or when the text has no advance at all. A lone
  // space has an advance but no ink, so it goes on to the box made of advance and font size below.
  if (known && (advance === 0 || (left + right > 0 && ascent + descent > 0))) {
    // The canvas reports distances leftwards and upwards from the writing point as positive, hence
    // the signs. Left 1, right 20, ascent 8 and descent 2 give x -1, y -8, width 21 and height 10.
    return { x: -left, y: -ascent, width: left + right, height: ascent + descent };
  }
  const width = Number.isFinite(advance) ? Math.max(0, advance) : 0;
  const { anchor, baseline, direction } = style;
  return { ...anchoredBox(width, size, { anchor, baseline, direction }), width, height: size };
}
