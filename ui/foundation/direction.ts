type Sideways = { readonly currentTarget: EventTarget | null };

/** Whether text runs from right to left where something happened. */
export function isRightToLeft({ currentTarget }: Sideways): boolean {
  const element = currentTarget instanceof Element ? currentTarget : document.documentElement;
  return getComputedStyle(element).direction === "rtl";
}

/** Where an arrow key leads along the line: 1 onwards, -1 back, 0 for any other key. */
export function arrowStep(event: Sideways & { readonly key: string }): -1 | 0 | 1 {
  if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return 0;
  return (event.key === "ArrowRight") === isRightToLeft(event) ? -1 : 1;
}
