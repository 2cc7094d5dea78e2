/** What listeners get first: they may prevent what would follow. */
export class HostEvent {
  defaultPrevented = false;

  preventDefault(): void {
    this.defaultPrevented = true;
  }
}

export function hostEvent<Details extends object>(details: Details): HostEvent & Details {
  return Object.assign(new HostEvent(), details);
}
