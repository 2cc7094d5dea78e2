/*
 * Runs one answer of the agent as a growing list of chunks. Whatever is written goes into the
 * list, into the parts of the stored message and to the connected listeners, in that order and
 * without waiting in between. A stream first replays the list and then listens, so a reader who
 * joins late gets the same events as the first. Pauses between words and lookups are the points
 * where an answer can be cut, which happens when the last listener of a cuttable turn has gone.
 */
import { createHash, randomUUID } from "node:crypto";
import { setTimeout } from "node:timers/promises";
import type { AgentChunk, AgentMessageRecord, AgentPartRecord } from "./agent-records";

/**
 * An answer of 40 words goes out in 10 pieces with a pause before each, so it takes at least 10 ×
 * 35 = 350 ms.
 */
const WORDS_AT_ONCE = 4;
const BETWEEN_WORDS_MS = 35;

/** How many milliseconds the agent takes between words, for tests that interrupt it. */
export const AGENT_PAUSE_KEY = "dispatch-agent/pause-ms";
/**
 * Ten minutes from the moment of asking, measured with the clock in the turn's options.
 */
export const APPROVAL_LIFETIME_MS = 10 * 60_000;

/** The user has stopped the answer. */
export class TurnCut extends Error {}

/** One answer of the agent: written once, heard by whoever is connected, kept in the chat. */
export class AgentTurn {
  /**
   * Kept whole, since later streams replay it from the start.
   */
  readonly chunks: AgentChunk[] = [];
  /**
   * A listener receives null once, as the sign that the answer is over.
   */
  readonly #listeners = new Set<(chunk: AgentChunk | null) => void>();
  /**
   * Once aborted it stays so, and each later pause then fails at once.
   */
  readonly #cut = new AbortController();
  #isOver = false;

  constructor(
    readonly message: AgentMessageRecord,
    readonly options: {
      /** Nobody listening any more ends it; what was approved is carried out all the same. */
      canBeCut: boolean;
      now: () => Date;
      /**
       * Replaces just the pause between words; lookups keep their own duration.
       */
      pauseMs?: number;
    },
  ) {}

  get isOver(): boolean {
    return this.#isOver;
  }

  write(chunk: AgentChunk): void {
    this.chunks.push(chunk);
    applyChunk(this.message.parts, chunk);
    for (const listener of this.#listeners) listener(chunk);
  }

  /**
   * The flag is set before the listeners are told, so a stream opened afterwards replays and
   * closes instead of waiting.
   */
  end(): void {
    this.#isOver = true;
    for (const listener of this.#listeners) listener(null);
  }

  async pause(ms: number): Promise<void> {
    // The controller itself serves as the options object, because its signal property is the
    // option that the timer reads.
    await setTimeout(ms, undefined, this.#cut).catch(() => {
      throw new TurnCut();
    });
  }

  async say(text: string): Promise<void> {
    const id = randomUUID();
    this.write({ type: "text-start", id });
    // Splits behind each whitespace character and keeps it, so the joined pieces give back the
    // exact text, line breaks of tables included.
    const words = text.split(/(?<=\s)/);
    while (words.length > 0) {
      await this.pause(this.options.pauseMs ?? BETWEEN_WORDS_MS);
      this.write({ type: "text-delta", id, delta: words.splice(0, WORDS_AT_ONCE).join("") });
    }
    this.write({ type: "text-end", id });
  }

  /** Looks something up and says so. */
  async use(toolName: string, input: object, work: () => unknown, ms = 500): Promise<void> {
    const toolCallId = randomUUID();
    this.write({ type: "tool-input-available", toolCallId, toolName, input });
    await this.pause(ms);
    // The work runs after the pause, so a turn that is cut while waiting never starts it.
    this.write({ type: "tool-output-available", toolCallId, output: work() });
  }

  askFor(toolName: string, input: object): void {
    const toolCallId = randomUUID();
    const approvalId = `approval-${randomUUID()}`;
    const expiresAt = new Date(this.options.now().getTime() + APPROVAL_LIFETIME_MS).toISOString();
    // The hash ties the approval to this tool and this input; a decision can then be compared with
    // what was asked.
    const data = { approvalId, argumentsHash: hashArguments(toolName, input), expiresAt };
    this.write({ type: "data-approval-binding", data });
    // The call has to be written before the request, because applyChunk looks for its part and
    // ignores a request without one.
    this.write({ type: "tool-input-available", toolCallId, toolName, input });
    this.write({ type: "tool-approval-request", toolCallId, approvalId });
  }

  /** The answer as events: from its beginning, then as it goes on. */
  stream(): ReadableStream<Uint8Array> {
    const encoder = new TextEncoder();
    let listener: ((chunk: AgentChunk | null) => void) | undefined;
    const forget = () => {
      if (listener) this.#listeners.delete(listener);
      if (this.options.canBeCut && this.#listeners.size === 0) this.#cut.abort();
    };
    return new ReadableStream({
      start: (controller) => {
        const send = (chunk: AgentChunk | null) => {
          controller.enqueue(encoder.encode(`data: ${chunk ? JSON.stringify(chunk) : "[DONE]"}\n\n`));
          if (chunk) return;
          forget();
          controller.close();
        };
        // Replay and registration happen in one synchronous run, so no chunk can fall between them
        // or arrive twice.
        for (const chunk of this.chunks) send(chunk);
        if (this.#isOver) return send(null);
        listener = send;
        this.#listeners.add(send);
      },
      cancel: () => void forget(),
    });
  }
}

/**
 * Depends on the order of properties: the same input with its keys in another order gives another
 * hash.
 */
export const hashArguments = (toolName: string, input: unknown): string =>
  createHash("sha256")
    .update(JSON.stringify([toolName, input]))
    .digest("hex");

/** Keeps a message as the chat will find it again. */
function applyChunk(parts: AgentPartRecord[], chunk: AgentChunk): void {
  const { type, toolCallId } = chunk;
  const call = parts.find((part) => part.toolCallId === toolCallId);
  if (type === "start-step") parts.push({ type: "step-start" });
  else if (type === "text-start") parts.push({ type: "text", text: "" });
  else if (type === "text-delta") {
    // A delta goes to the newest text part, whatever its id, so texts must not be written
    // interleaved.
    const text = parts.findLast((part) => part.type === "text");
    if (text) text.text = `${text.text}${chunk.delta}`;
  } else if (type === "tool-input-available") {
    parts.push({ type: `tool-${chunk.toolName}`, toolCallId, state: "input-available", input: chunk.input });
  } else if (type === "tool-approval-request" && call) {
    Object.assign(call, { state: "approval-requested", approval: { id: chunk.approvalId } });
  } else if (type === "tool-output-available" && call) {
    // A final output overwrites a preliminary one, and its missing flag clears the earlier one.
    Object.assign(call, { state: "output-available", output: chunk.output, preliminary: chunk.preliminary });
  } else if (type === "tool-output-error" && call) {
    Object.assign(call, { state: "output-error", errorText: chunk.errorText });
  } else if (type === "tool-output-denied" && call) {
    call.state = "output-denied";
  } else if (type.startsWith("data-")) parts.push({ type, data: chunk.data });
}
