import { hashKey, type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import {
  findGatewayConfig,
  type GatewayOptions,
  registerResync,
  type ToldChanges,
  type TopicState,
  watchGatewayInvalidations,
} from "#app/runtime";

type AvailableOrdersFeed = {
  enabled?: boolean;
  /** The list that is kept up to date. */
  queryKey?: QueryKey | undefined;
  /** Reads the list in place of its key, perhaps no more of it than what the events told. */
  refetch?: ((told: ToldChanges) => unknown) | undefined;
  topics?: readonly string[] | undefined;
};

/** The same topics give the same text, whatever order or spaces they come in. */
export const topicSetKey = (topics: readonly string[] = []): string =>
  [...new Set(topics.map((topic) => topic.trim()).filter(Boolean))].sort().join("\n");

/** Reads a list of orders anew whenever one of its topics says so. Tells whether all of them are being heard. */
export function useAvailableOrdersRealtime({ enabled = true, queryKey, refetch, topics }: AvailableOrdersFeed): {
  connected: boolean;
} {
  const queryClient = useQueryClient();
  const [gateway] = useState(findGatewayConfig);
  const [connected, setConnected] = useState(false);
  const latest = useRef({ refetch, queryKey });
  useEffect(() => {
    latest.current = { refetch, queryKey };
  });
  const topicKey = topicSetKey(topics);
  const listKey = queryKey && hashKey(queryKey);

  useEffect(() => {
    setConnected(false);
    if (!enabled || !listKey || !topicKey) return;
    const ended = new AbortController();
    const { signal } = ended;
    const refresh = (told: ToldChanges) => {
      if (signal.aborted) return;
      const { refetch: read, queryKey: key } = latest.current;
      return read ? read(told) : queryClient.invalidateQueries({ queryKey: key });
    };
    const names = topicKey.split("\n");
    const states = new Map<string, TopicState>();
    const stops = [registerResync("dispatch", () => refresh(undefined))];
    for (const topic of gateway ? names : []) {
      const onStateChange = (state: TopicState) => {
        states.set(topic, state);
        setConnected(names.every((name) => states.get(name) === "live"));
      };
      stops.push(watchGatewayInvalidations(gateway as GatewayOptions, topic, refresh, { signal, onStateChange }));
    }
    return () => {
      ended.abort();
      for (const stop of stops) stop();
    };
  }, [enabled, listKey, topicKey, queryClient, gateway]);

  return { connected };
}
