import type { NodeStyle } from "../scene/scene";
import { numberText } from "../scene/value-text";

const ENTITIES: Readonly<Record<string, string>> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/** A text that may stand between tags and in quotes, whatever it holds. */
export function escapeText(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: markup cannot hold them
  return text.replace(/[\0-\x08\x0b\x0c\x0e-\x1f]/g, "").replace(/[&<>"]/g, (character) => ENTITIES[character] ?? "");
}

/** Attributes in their order; those without a value are left out. */
export function attributes(values: Readonly<Record<string, string | number | undefined>>): string {
  return Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ` ${name}="${typeof value === "number" ? numberText(value) : escapeText(value ?? "")}"`)
    .join("");
}

/** The style of a node as attributes. */
export function styleAttributes(style: NodeStyle = {}, paint: (color: string) => string = (color) => color) {
  return {
    fill: style.fill && paint(style.fill),
    "fill-opacity": style.fillOpacity,
    stroke: style.stroke && paint(style.stroke),
    "stroke-opacity": style.strokeOpacity,
    "stroke-width": style.strokeWidth,
    "stroke-dasharray": style.strokeDasharray,
    "stroke-linecap": style.lineCap,
    "stroke-linejoin": style.lineJoin,
    opacity: style.opacity,
  };
}

/** A part of an id without characters that an address or selector would read otherwise. */
export function idPart(text: string): string {
  return text.replace(/[^\w-]/g, (character) => `_${character.charCodeAt(0).toString(16)}_`);
}

/** The beginning of a chart's ids: plain letters, digits, "_" and "-", followed by a "-" when anything is left. */
export function idStart(idPrefix = ""): string {
  const plain = idPrefix.replace(/[^\w-]/g, "");
  return plain ? `${plain}-` : "";
}
