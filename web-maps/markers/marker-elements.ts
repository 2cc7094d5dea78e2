type Styles = Partial<Record<Extract<keyof CSSStyleDeclaration, string>, string>>;

/** A box of a marker. Markers are drawn by the maps service, outside of React. */
export function box(styles: Styles, part?: string): HTMLDivElement {
  const element = document.createElement("div");
  if (part) element.dataset.part = part;
  Object.assign(element.style, styles);
  return element;
}

export function partOf<Kind extends HTMLElement>(marker: HTMLElement, name: string): Kind | null {
  return marker.querySelector<Kind>(`[data-part="${name}"]`);
}

export const px = (size: number) => `${size}px`;
