/*
 * Writes a chart's gradients as one defs block of markup. The ids come from gradientId, so a fill
 * that names a gradient must be built with the same prefix.
 */
import type { ChartGradient } from "../scene/definition";
import { attributes, idPart, idStart } from "./markup";

export function gradientId(idPrefix: string | undefined, id: string): string {
  return `${idStart(idPrefix)}ts-chart-gradient-${idPart(id)}`;
}

/** The gradients that fills can name as `url(#id)`. */
export function gradientDefinitions(gradients: readonly ChartGradient[], idPrefix: string | undefined): string {
  if (gradients.length === 0) return "";
  return `<defs data-ts-key="gradients">${gradients.map((gradient) => gradientMarkup(gradient, idPrefix)).join("")}</defs>`;
}

function gradientMarkup(gradient: ChartGradient, idPrefix: string | undefined): string {
  const key = `gradient:${gradient.id}`;
  const common = { "data-ts-key": key, id: gradientId(idPrefix, gradient.id) };
  // Offsets never go back: a browser would paint such a stop at the place of the one before.
  let furthest = 0;
  const stops = gradient.stops
    .map(({ offset, color, opacity }, index) => {
      // Offsets 0.2, 0.6, 0.4 and 1.5 come out as 0.2, 0.6, 0.6 and 1. A negative or non-finite
      // offset takes the place of the stop before it, or 0 when it is the first.
      furthest = Math.max(furthest, Number.isFinite(offset) ? Math.min(1, offset) : 0);
      const stop = {
        "data-ts-key": `${key}:stop:${index}`,
        offset: furthest,
        "stop-color": color,
        "stop-opacity": opacity,
      };
      return `<stop${attributes(stop)}/>`;
    })
    .join("");
  if (gradient.type === "radial") {
    // The focal point follows the center unless it is given: with only cx 0.3, fx is 0.3 and fy is
    // 0.5.
    const { cx = 0.5, cy = 0.5, r = 0.5, fx = cx, fy = cy } = gradient;
    return `<radialGradient${attributes({ ...common, cx, cy, r, fx, fy })}>${stops}</radialGradient>`;
  }
  // Without coordinates the gradient runs from the bottom (y 1) to the top (y 0).
  const { x1 = 0, y1 = 1, x2 = 0, y2 = 0 } = gradient;
  return `<linearGradient${attributes({ ...common, x1, y1, x2, y2 })}>${stops}</linearGradient>`;
}
