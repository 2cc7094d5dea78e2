/*
 * Checks the window of an axis and puts it on the scale. The scale passed in is changed: it leaves
 * with the window as its domain, so the caller must have read the content's domain before. Options
 * that do not fit are refused with a TypeError before that change.
 */
import type { ViewportOptions } from "../scene/definition";
import { sameValue } from "../scene/value-text";
import type { Scale } from "./scale";

/** The window that an axis shows of its content, or nothing when it shows all. */
export function resolveViewport(
  scale: Scale,
  id: string,
  viewport: ViewportOptions | undefined,
  contentDomain: readonly unknown[],
): { domain: unknown[]; translate: number } | undefined {
  if (!viewport) return undefined;
  if (scale.bandwidth || !scale.ticks || !scale.invert) {
    throw new TypeError(`Chart viewport "${id}" requires a continuous numeric or temporal scale`);
  }
  if (scale.clamp?.()) throw new TypeError(`Chart viewport "${id}" does not support a clamped scale`);

  const kind = windowKind(viewport.domain);
  if (!kind) throw new TypeError(`Chart viewport "${id}" needs two different finite values of one kind`);
  // Content may be a single point such as [5, 5]; a window may not, as it would have no length to
  // spread over the range.
  if (kind !== windowKind(contentDomain, true)) {
    throw new TypeError(`Chart viewport "${id}" does not fit the kind of its content domain`);
  }
  const { translate = 0 } = viewport;
  if (!Number.isFinite(translate)) throw new TypeError(`Chart viewport "${id}" translate must be a finite number`);

  // A scale that ignores its new domain would pass unnoticed if it already showed the window.
  if (sameDomain(scale.domain(), viewport.domain)) {
    // For a window of [0, 50] the domain is set to [50, 0]; a scale that still reads [0, 50]
    // ignores what it is given.
    scale.domain([...viewport.domain].reverse());
    if (sameDomain(scale.domain(), viewport.domain)) {
      throw new TypeError(`Chart viewport "${id}" requires independent configurable domain and range capabilities`);
    }
  }
  // Also undoes the reversal above.
  scale.domain(viewport.domain);
  const domain = scale.domain();
  // This asks only for two different finite values of one kind; resolvePositionScale compares them
  // with the window once the range is set.
  if (!windowKind(domain)) throw new TypeError(`Chart viewport "${id}" could not be applied to its scale`);
  return { domain, translate };
}

/** Whether two domains hold the same values; dates by their time. */
export function sameDomain(one: readonly unknown[], other: readonly unknown[]): boolean {
  return one.length === other.length && one.every((value, index) => sameValue(value, other[index]));
}

function windowKind(domain: readonly unknown[], mayBeEmpty = false): "date" | "number" | undefined {
  const [start, end] = domain;
  const dates = start instanceof Date && end instanceof Date;
  if (domain.length !== 2 || !(dates || (typeof start === "number" && typeof end === "number"))) return undefined;
  // An invalid Date becomes NaN here and is refused by the next line.
  const [from, to] = [Number(start), Number(end)];
  if (!Number.isFinite(from) || !Number.isFinite(to) || (from === to && !mayBeEmpty)) return undefined;
  return dates ? "date" : "number";
}
