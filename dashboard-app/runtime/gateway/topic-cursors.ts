import type { GatewayEvent, GatewayResumeGap } from "#sdk/gateway";

/** Events of a topic that will not come any more: whoever shows its data must read it anew. */
export type GatewayGap = { topic?: string; earliestSeq?: number; streamInstanceId?: string };

const instanceOf = (frame: GatewayEvent | GatewayResumeGap) => frame.stream_instance_id?.trim() || undefined;

/** How far each topic has been read, and from which stream. */
export class TopicCursors {
  readonly #watermarks = new Map<string, number>();
  readonly #streamInstances = new Map<string, string>();

  get watermarks(): Record<string, number> {
    return Object.fromEntries(this.#watermarks);
  }

  get streamInstances(): Record<string, string> {
    return Object.fromEntries(this.#streamInstances);
  }

  forget(topic: string): void {
    this.#watermarks.delete(topic);
    this.#streamInstances.delete(topic);
  }

  /** A stream that began anew counts its events from the start; what the old one had left to say is lost. */
  followStream(event: GatewayEvent): GatewayGap | undefined {
    const { topic, seq } = event;
    const instance = instanceOf(event);
    if (!topic || !instance) return undefined;
    const previous = this.#streamInstances.get(topic);
    this.#streamInstances.set(topic, instance);
    const hasChanged = previous === undefined ? this.#watermarks.has(topic) : previous !== instance;
    if (!hasChanged) return undefined;
    if (typeof seq === "number" && seq > 0) this.#watermarks.set(topic, seq - 1);
    else this.#watermarks.delete(topic);
    return { topic, earliestSeq: seq, streamInstanceId: instance };
  }

  /** Moves on to an event; false when it or a later one was there already. */
  accept({ topic, seq }: GatewayEvent): boolean {
    if (!topic || typeof seq !== "number") return true;
    const watermark = this.#watermarks.get(topic);
    if (watermark !== undefined && seq <= watermark) return false;
    this.#watermarks.set(topic, seq);
    return true;
  }

  skipGap(frame: GatewayResumeGap): GatewayGap {
    const { topic, earliest_seq: earliestSeq } = frame;
    const streamInstanceId = instanceOf(frame);
    if (topic) {
      if (streamInstanceId) this.#streamInstances.set(topic, streamInstanceId);
      if (typeof earliestSeq === "number") this.#watermarks.set(topic, Math.max(0, earliestSeq - 1));
      else this.#watermarks.delete(topic);
    }
    return { topic, earliestSeq, streamInstanceId };
  }
}
