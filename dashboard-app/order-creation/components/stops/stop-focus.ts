export const stopAddressId = (stopId: string) => `stop-address-${stopId}`;

/** Leads the keyboard to the address of a stop, once the page shows it. */
export function focusStopAddress(stopId: string): void {
  requestAnimationFrame(() => document.getElementById(stopAddressId(stopId))?.focus());
}
