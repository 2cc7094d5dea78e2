/*
 * Parses the wanted markup into a detached tree and walks it alongside the live one, attributes
 * first and then children matched by key. Without an animation each change is applied at once.
 * With one, number changes, entrances and exits are queued as movements, which start together
 * after the whole walk. Elements that fade out stay in the document, marked as leaving, until
 * their movement finishes or the next patch of their parent removes them.
 */
import type { Transition } from "../scene/states";
import { animate, interpolator, type Movement } from "./interpolate";

const SVG = "http://www.w3.org/2000/svg";
/** Marks elements that fade away and no longer belong to the scene. */
export const LEAVING = "data-ts-leaving";

/** The first element of some SVG markup. */
export function parseSvg(markup: string, document: Document): SVGElement | null {
  // The svg wrapper makes innerHTML create its elements in the SVG namespace; under an HTML
  // element a bare circle would not be drawn.
  const parser = document.createElementNS(SVG, "svg");
  parser.innerHTML = markup;
  return parser.firstElementChild as SVGElement | null;
}

/**
 * Makes a live element look like the markup. Elements with the same key stay the same objects,
 * and so keep keyboard focus. Returns a function that stops the animation.
 */
export function patchSvgElement(live: Element, markup: string, animation?: Transition): () => void {
  const wanted = parseSvg(markup, live.ownerDocument);
  if (!wanted) return () => {};
  // Another kind of root is swapped without animation, and the caller's reference to the live
  // element is then detached.
  if (!sameElement(live, wanted)) {
    live.replaceWith(wanted);
    return () => {};
  }
  // An empty list still means "queue the changes"; only undefined means "apply them now".
  const movements: Movement[] | undefined = animation && [];
  patch(live, wanted, movements);
  return movements && animation ? animate(movements, animation) : () => {};
}

function sameElement(one: Element, other: Element): boolean {
  return one.namespaceURI === other.namespaceURI && one.localName === other.localName;
}

function patch(live: Element, wanted: Element, movements: Movement[] | undefined): void {
  patchAttributes(live, wanted, movements);
  if (!live.firstElementChild && !wanted.firstElementChild) {
    if (live.textContent !== wanted.textContent) live.textContent = wanted.textContent;
    return;
  }
  patchChildren(live, wanted, movements);
}

function patchAttributes(live: Element, wanted: Element, movements: Movement[] | undefined): void {
  // Works on a copy, since removing from the live attribute list while looping would skip entries.
  for (const { name } of [...live.attributes]) {
    if (!wanted.hasAttribute(name)) live.removeAttribute(name);
  }
  for (const { name, value } of [...wanted.attributes]) {
    const current = live.getAttribute(name);
    if (current === value) continue;
    // A new attribute has no value to start from, and texts of different shape cannot be blended;
    // both are set at once.
    const between = movements && current !== null ? interpolator(name, current, value) : undefined;
    if (between) movements?.push(attributeMovement(live, name, between, value));
    else live.setAttribute(name, value);
  }
}

function attributeMovement(element: Element, name: string, at: (share: number) => string, end: string): Movement {
  return {
    move: (share) => element.setAttribute(name, at(share)),
    // Writes the wanted text itself, not the rounded numbers of the steps between.
    finish: () => element.setAttribute(name, end),
  };
}

/** Elements without a key are told apart by their kind. */
function identity(element: Element): string {
  return element.getAttribute("data-ts-key") ?? `<${element.localName}>`;
}

function patchChildren(live: Element, wanted: Element, movements: Movement[] | undefined): void {
  const known = new Map<string, Element>();
  for (const node of [...live.childNodes]) {
    // Leftovers still fading out go first, so that their keys cannot be matched again. Of live
    // children with the same key only the first is known; the others are treated as gone.
    if (!(node instanceof Element) || node.hasAttribute(LEAVING)) node.remove();
    else if (!known.has(identity(node))) known.set(identity(node), node);
  }
  const kept = new Set<Node>();
  let cursor = live.firstChild;
  const place = (node: Node) => {
    // The cursor is the next live child not yet placed. A node already there is not moved, because
    // reinserting it would lose its keyboard focus.
    if (node === cursor) cursor = node.nextSibling;
    else live.insertBefore(node, cursor);
    kept.add(node);
  };
  for (const next of [...wanted.childNodes]) {
    if (!(next instanceof Element)) {
      place(next.cloneNode(true));
      continue;
    }
    const key = identity(next);
    const current = known.get(key);
    // Each live element is used once: of two wanted circles without a key, only the first can take
    // over a known one.
    known.delete(key);
    if (current && sameElement(current, next)) {
      place(current);
      patch(current, next, movements);
      continue;
    }
    const added = next.cloneNode(true) as Element;
    place(added);
    // Two definitions of one id would fight: the old one leaves at once.
    if (current && live.localName === "defs") {
      // The cursor must step off the element before its removal, or the next insertBefore would
      // refer to a node that is no longer a child.
      if (cursor === current) cursor = current.nextSibling;
      current.remove();
    } else movements?.push(entering(added));
  }
  for (const child of [...live.children]) {
    if (kept.has(child)) continue;
    if (movements) movements.push(leaving(child));
    else child.remove();
  }
}

function entering(element: Element): Movement {
  // Read before the opacity is set to 0, so that finish can restore it or remove the attribute.
  const end = element.getAttribute("opacity");
  element.setAttribute("opacity", "0");
  return {
    move: (share) => element.setAttribute("opacity", String(share * Number(end ?? 1))),
    finish: () => (end === null ? element.removeAttribute("opacity") : element.setAttribute("opacity", end)),
  };
}

function leaving(element: Element): Movement {
  // Fades from the present opacity: an element stopped at 0.4 stands at 0.2 halfway, without a
  // jump.
  const start = Number(element.getAttribute("opacity") ?? 1);
  element.setAttribute(LEAVING, "");
  return {
    move: (share) => element.setAttribute("opacity", String(start * (1 - share))),
    finish: () => element.remove(),
  };
}
