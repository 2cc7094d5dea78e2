import { randomUUID } from "node:crypto";
import type { GatewayEvent, GatewayResumeGap } from "#sdk/gateway";
import type { PlatformEvent } from "../events";

type LoggedEvent = GatewayEvent & { seq: number };

export type TopicLog = {
  record: (event: PlatformEvent) => LoggedEvent;
  /** What a client has missed that has seen a topic up to `watermark`, led by the gap when some of it is gone. */
  missed: (topic: string, watermark: number) => (GatewayEvent | GatewayResumeGap)[];
};

/** Numbers the events of each topic and remembers the last ones, so that a client can go on after a break. */
export function createTopicLog({ retained = 200 } = {}): TopicLog {
  const streamInstanceId = randomUUID();
  // Every start counts from above the numbers of the last, so that no client takes new events for old ones.
  const firstSeq = Date.now();
  const topics = new Map<string, { nextSeq: number; events: LoggedEvent[] }>();

  return {
    record: ({ topic, payload }) => {
      const log = topics.get(topic) ?? { nextSeq: firstSeq, events: [] };
      topics.set(topic, log);
      const event = {
        type: "event" as const,
        topic,
        seq: log.nextSeq++,
        stream_instance_id: streamInstanceId,
        payload,
      };
      log.events.push(event);
      if (log.events.length > retained) log.events.shift();
      return event;
    },
    missed: (topic, watermark) => {
      const { nextSeq = firstSeq, events = [] } = topics.get(topic) ?? {};
      const earliest = events[0]?.seq ?? nextSeq;
      // A number that was never given out comes from elsewhere and tells nothing about this stream.
      const isGap = watermark + 1 < earliest || watermark >= nextSeq;
      if (!isGap) return events.filter(({ seq }) => seq > watermark);
      return [{ type: "resume_gap", topic, earliest_seq: earliest, stream_instance_id: streamInstanceId }, ...events];
    },
  };
}
