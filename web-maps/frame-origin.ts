let origin: string | undefined;

/** Has every frame come from there. Give it an origin that the page does not share: the frame must not reach into it. */
export function setMapFrameOrigin(value: string): void {
  origin = value;
}

/** What was set, if anything. */
export const mapFrameOrigin = (): string | undefined => origin;
