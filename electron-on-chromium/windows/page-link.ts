/*
 * Carries messages between the host and the page over a DevTools session. `open` gives the page a
 * function to call and a script for new documents; `tell` packs and queues what the host says, and
 * `#flush` hands a queue over in one call. Both directions hang on the execution context that last
 * said "hello": without one, outgoing messages are dropped. Ports from either end share one map,
 * which `close` empties when the document goes.
 */
import type { CDPSession } from "playwright-core";
import { MessagePortMain } from "./message-ports";
import type { HostMessage, PageMessage } from "./page-messages";
import { pageScript } from "./page-runtime";
import { hostWireFormat } from "./wire-format";

const BINDING = "__toHost";
const RECEIVER = "__fromHost";

/** Larger batches wait for each other in the browser; smaller ones travel while the next is packed. */
const BATCH_CHARACTERS = 65_536;

type PageScript = { source: string; argv: string[] };

export type PageMessageHandler = (
  message: Exclude<PageMessage, { type: "port-message" | "port-close" }>,
  ports: MessagePortMain[],
) => void;

/** The messages between the host and the document that a window shows right now. */
export class PageLink {
  /**
   * Ids begin with `host-` when made here and with `page-` when made by the page, so the two
   * counts cannot collide.
   */
  readonly #ports = new Map<string, MessagePortMain>();
  /**
   * Zero means that no document listens; `tell` then drops its messages.
   */
  #context = 0;
  #batch: string[] = [];
  #batchCharacters = 0;
  #lastPort = 0;

  constructor(
    private readonly devtools: CDPSession,
    private readonly handle: PageMessageHandler,
  ) {}

  async open(script: PageScript): Promise<void> {
    // The listeners stand before the commands go out, so that no early event is missed.
    this.devtools.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
      if (name === BINDING) this.#hear(hostWireFormat.unpack(payload) as PageMessage, executionContextId);
    });
    this.devtools.on("Runtime.executionContextDestroyed", ({ executionContextId }) => {
      // Other contexts, such as those of frames, may end without touching this link.
      if (executionContextId === this.#context) this.close();
    });
    this.devtools.on("Runtime.executionContextsCleared", () => this.close());
    this.devtools.on("Inspector.targetCrashed", () => this.close());
    await Promise.all([
      this.devtools.send("Runtime.enable"),
      this.devtools.send("Inspector.enable"),
      this.devtools.send("Runtime.addBinding", { name: BINDING }),
      this.devtools.send("Page.addScriptToEvaluateOnNewDocument", {
        source: pageScript(
          { binding: BINDING, receiver: RECEIVER, process: { argv: script.argv, platform: process.platform } },
          script.source,
        ),
      }),
    ]);
  }

  /** The document is gone: its ports close, and answers on their way to it are dropped. */
  close(): void {
    this.#context = 0;
    this.#batch = [];
    this.#batchCharacters = 0;
    // The map is emptied before the ports close: their "close" listeners then find nothing to
    // delete and send nothing.
    const ports = [...this.#ports.values()];
    this.#ports.clear();
    for (const port of ports) port.close();
  }

  tell(message: HostMessage): void {
    if (!this.#context) return;
    const text = hostWireFormat.pack(message);
    // Only the first message of a batch schedules a flush. If size has flushed the batch earlier,
    // this one finds it empty or takes what has come since.
    if (this.#batch.length === 0) setImmediate(() => this.#flush());
    this.#batch.push(text);
    this.#batchCharacters += text.length;
    // With 40,000 characters waiting, 30,000 more make 70,000, and the batch leaves at once.
    if (this.#batchCharacters >= BATCH_CHARACTERS) this.#flush();
  }

  sendEvent(channel: string, args: unknown[], ports: MessagePortMain[]): void {
    const sent = ports.map((port) => [`host-${++this.#lastPort}`, port] as const);
    // The event goes before the ports start: the page must know an id before messages for it
    // arrive.
    this.tell({ type: "event", channel, args, ports: sent.map(([id]) => id) });
    for (const [id, port] of sent) this.#forward(id, port);
  }

  #flush(): void {
    if (this.#batch.length === 0) return;
    const messages = this.#batch;
    this.#batch = [];
    this.#batchCharacters = 0;
    this.devtools
      .send("Runtime.callFunctionOn", {
        functionDeclaration: `(...messages) => ${RECEIVER}(messages)`,
        executionContextId: this.#context,
        arguments: messages.map((value) => ({ value })),
      })
      // The document went away meanwhile; `close` tells everyone who waits for it.
      .catch(() => {});
  }

  #hear(message: PageMessage, context: number): void {
    if (message.type === "hello") {
      // A new document takes over: the ports and waiting messages of the former one go before its
      // context is adopted.
      this.close();
      this.#context = context;
    }
    if (context !== this.#context) return;
    switch (message.type) {
      case "port-message":
        this.#ports.get(message.port)?.postMessage(message.data);
        return;
      case "port-close":
        this.#ports.get(message.port)?.close();
        this.#ports.delete(message.port);
        return;
      default: {
        const ids = message.type === "send" ? message.ports : [];
        this.handle(
          message,
          ids.map((id) => {
            // The handler gets one end of the pair; the other relays to the page under the page's
            // id.
            const [hosts, pages] = MessagePortMain.pair();
            this.#forward(id, pages);
            return hosts;
          }),
        );
      }
    }
  }

  #forward(id: string, port: MessagePortMain): void {
    this.#ports.set(id, port);
    port.on("message", ({ data }) => this.tell({ type: "port-message", port: id, data }));
    // `delete` is true only while the id is still known, so a port that was already removed is not
    // announced again.
    port.on("close", () => this.#ports.delete(id) && this.tell({ type: "port-close", port: id }));
    port.start();
  }
}
