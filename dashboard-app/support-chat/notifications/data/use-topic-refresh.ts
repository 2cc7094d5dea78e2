/*
 * Connects a component to gateway invalidations and to resyncs of a topic, and leaves out
 * whichever has no topic.
 */
import { useEffect, useRef, useState } from "react";
import { findGatewayConfig, registerResync, type ToldChanges, watchGatewayInvalidations } from "#app/runtime";

/** Runs `refresh` whenever something of a topic has changed, or may have changed unseen. */
export function useTopicRefresh(
  topic: string | undefined,
  refresh: (told: ToldChanges) => unknown,
  resyncTopic = topic,
): void {
  const [options] = useState(findGatewayConfig);
  // Holds the newest callback, so callers may pass an inline function without a new subscription
  // on each render. A resync calls it with undefined, as no particular change is known.
  const latest = useRef(refresh);
  useEffect(() => {
    latest.current = refresh;
  });
  useEffect(() => {
    if (resyncTopic) return registerResync(resyncTopic, () => latest.current(undefined));
  }, [resyncTopic]);
  useEffect(() => {
    if (options && topic) return watchGatewayInvalidations(options, topic, (told) => latest.current(told));
  }, [options, topic]);
}
