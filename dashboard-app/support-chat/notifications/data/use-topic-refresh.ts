import { useEffect, useRef, useState } from "react";
import { createGatewayConfig, type GatewayOptions, registerResync, watchGatewayInvalidations } from "#app/runtime";

/** The way to live data; nothing where there is none, and then pages read anew on their own schedule. */
export function useGatewayOptions(): GatewayOptions | undefined {
  const [options] = useState(() => {
    try {
      return createGatewayConfig();
    } catch {
      return undefined;
    }
  });
  return options;
}

/** Runs `refresh` whenever something of a topic has changed, or may have changed unseen. */
export function useTopicRefresh(topic: string | undefined, refresh: () => unknown, resyncTopic = topic): void {
  const options = useGatewayOptions();
  const latest = useRef(refresh);
  useEffect(() => {
    latest.current = refresh;
  });
  useEffect(() => {
    if (resyncTopic) return registerResync(resyncTopic, () => latest.current());
  }, [resyncTopic]);
  useEffect(() => {
    if (options && topic) return watchGatewayInvalidations(options, topic, () => latest.current());
  }, [options, topic]);
}
