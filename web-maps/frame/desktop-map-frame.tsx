import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import {
  type DesktopMapCapability,
  type DesktopMapError,
  type DesktopMapFrameMessage,
  type DesktopMapPosition,
  type DesktopMapRenderPayload,
  isDesktopMapFrameMessage,
} from "#sdk/map-frame";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";
import { resolveDesktopMapFrameUrl } from "./frame-address";
import { createDesktopRenderStateSender } from "./render-state-sender";

export type DesktopMapFrameProps = {
  /** Everything that is to be seen. Keep the value as long as nothing in it changes. */
  payload: DesktopMapRenderPayload;
  title?: string;
  className?: string;
  /** For a small picture of the way: the keyboard passes it by, and keeps working around it when it was pressed. */
  isPicture?: boolean;
  /** Lies above the map. */
  children?: ReactNode;
  onReady?: (capabilities: readonly DesktopMapCapability[]) => void;
  onError?: (error: DesktopMapError) => void;
  onMarkerSelected?: (markerId: string) => void;
  onBackgroundSelected?: (position: DesktopMapPosition) => void;
  onPinMoved?: (pinId: string, position: DesktopMapPosition) => void;
};

const LOADING = "Loading isolated map…";
const STATUS_TEXTS: Partial<Record<DesktopMapFrameMessage["type"], string>> = {
  "map.ready": "Map ready",
  "map.error": "Map unavailable",
  "map.rendered": "Map rendered",
};

/** A map on the desktop. A page on an origin of its own draws it; nothing of the maps service runs in the dashboard. */
export function DesktopMapFrame({
  payload,
  title = "Trovela operational map",
  className,
  isPicture = false,
  children,
  onReady,
  onError,
  onMarkerSelected,
  onBackgroundSelected,
  onPinMoved,
}: DesktopMapFrameProps) {
  const locale = useLocale();
  const frame = useRef<HTMLIFrameElement>(null);
  const [status, setStatus] = useState(LOADING);
  const [url] = useState(() => resolveDesktopMapFrameUrl(window.location));
  const [sender] = useState(() =>
    createDesktopRenderStateSender((message) => frame.current?.contentWindow?.postMessage(message, url.origin)),
  );

  useEffect(() => sender.show(payload), [sender, payload]);

  const receive = useEffectEvent((message: DesktopMapFrameMessage) => {
    setStatus((before) => STATUS_TEXTS[message.type] ?? before);
    switch (message.type) {
      case "map.ready":
        sender.frameReady();
        return onReady?.(message.payload.capabilities);
      case "map.error":
        return onError?.(message.payload);
      case "map.marker-selected":
        return onMarkerSelected?.(message.payload.markerId);
      case "map.background-selected":
        return onBackgroundSelected?.(message.payload.position);
      case "map.pin-moved":
        return onPinMoved?.(message.payload.pinId, message.payload.position);
    }
  });

  useEffect(() => {
    const listen = ({ origin, source, data }: MessageEvent<unknown>) => {
      const isFromFrame = origin === url.origin && source !== null && source === frame.current?.contentWindow;
      if (isFromFrame && isDesktopMapFrameMessage(data)) receive(data);
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, [url]);

  const isLoading = status === LOADING;
  useEffect(() => {
    if (!isLoading) return;
    // A frame that found no line stays empty by itself.
    const loadAnew = () => frame.current?.setAttribute("src", url.href);
    window.addEventListener("online", loadAnew);
    return () => window.removeEventListener("online", loadAnew);
  }, [isLoading, url]);

  useEffect(() => {
    if (!isPicture) return;
    const takeFocusBack = () => {
      // Before the frame has it, the keys would still go there.
      setTimeout(() => {
        if (document.activeElement === frame.current) frame.current?.parentElement?.focus({ preventScroll: true });
      });
    };
    window.addEventListener("blur", takeFocusBack);
    return () => window.removeEventListener("blur", takeFocusBack);
  }, [isPicture]);

  return (
    <div tabIndex={isPicture ? -1 : undefined} className={cn("relative size-full outline-none", className)}>
      <p role="status" className="sr-only">
        {status}
      </p>
      <iframe
        ref={frame}
        src={url.href}
        // By its name, a framed page can know in which language it is read.
        name={locale}
        title={title}
        tabIndex={isPicture ? -1 : undefined}
        referrerPolicy="no-referrer"
        sandbox="allow-scripts allow-same-origin"
        className="block size-full min-h-48 border-0"
      />
      {children}
    </div>
  );
}
