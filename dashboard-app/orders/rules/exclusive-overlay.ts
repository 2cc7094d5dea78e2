/** Dialogs and sheets of one drawer: opening one closes the other, closing one leaves the other alone. @public */
export function nextExclusiveOverlay<Overlay extends string>(
  current: Overlay | null,
  request: { overlay: Overlay; open: boolean },
): Overlay | null {
  if (request.open) return request.overlay;
  return current === request.overlay ? null : current;
}
