import {
  createDesktopMapRenderMessage,
  type DesktopMapHostMessage,
  type DesktopMapRenderPayload,
  isDesktopMapHostMessage,
} from "#sdk/map-frame";

const DESKTOP_RENDER_REQUEST_ID = "desktop-render-state";

/** Tells the map frame the whole state whenever it changes, from the moment when the frame can listen. */
export function createDesktopRenderStateSender(post: (message: DesktopMapHostMessage) => void) {
  let latest: DesktopMapRenderPayload | undefined;
  let isReady = false;

  function send(): void {
    if (!isReady || !latest) return;
    const message = createDesktopMapRenderMessage(latest, DESKTOP_RENDER_REQUEST_ID);
    if (!isDesktopMapHostMessage(message)) throw new Error("Invalid desktop map render payload");
    post(message);
  }

  return {
    show(payload: DesktopMapRenderPayload): void {
      latest = payload;
      send();
    },
    /** Also after every reload of the frame. */
    frameReady(): void {
      isReady = true;
      send();
    },
  };
}
