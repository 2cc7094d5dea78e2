/** Beside an open chat, a drawer lets go of the page: people write and look up at the same time. */
export function drawerModality(sidePanelOpen: boolean): { modal: boolean; disablePointerDismissal: boolean } {
  return { modal: !sidePanelOpen, disablePointerDismissal: sidePanelOpen };
}

/** Escape and presses outside leave the drawer open then; its own close button does not ask here. */
export function shouldIgnoreDrawerClose(nextOpen: boolean, sidePanelOpen: boolean): boolean {
  return !nextOpen && sidePanelOpen;
}
