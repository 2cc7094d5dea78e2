/*
 * Builds the text of a script that gives a page its end of the bridge. `pageScript` joins the
 * source of `runPreload` and of the wire format with the options and the bridge script. In the
 * page, `runPreload` takes the host's binding, installs the receiver, says "hello" and only then
 * runs the bridge script. Calls to `invoke` wait in a map until `hear` settles them by id; ports
 * and listeners have maps of their own.
 */
import type { HostMessage, PageMessage } from "./page-messages";
import { createWireFormat } from "./wire-format";

type PageRuntimeOptions = { binding: string; receiver: string; process: { argv: string[]; platform: string } };
type Preload = (require: (name: string) => unknown, process: object, module: object, exports: object) => void;
type EventListener = (event: { ports: MessagePort[] }, ...args: unknown[]) => void;

/**
 * The script that runs in a window before its page: `contextBridge` and `ipcRenderer` for the bridge script, whose source
 * is `preload`. It runs in the page's own world, so the bridge script's values cross by copy, as they do in Electron.
 */
export function pageScript(options: PageRuntimeOptions, preload: string): string {
  // A function in a template becomes its source, and the options travel as JSON, so they may hold
  // plain data only. The line break after the bridge script keeps a closing line comment from
  // swallowing the brackets.
  return `(${runPreload})(${createWireFormat}, ${JSON.stringify(options)}, function (require, process, module, exports) {
${preload}
});`;
}

/** Runs in the page, as text: it may use nothing from outside itself. */
function runPreload(makeWireFormat: typeof createWireFormat, options: PageRuntimeOptions, preload: Preload): void {
  const page = globalThis as unknown as Record<string, unknown>;
  const tellHost = page[options.binding] as (message: string) => void;
  // Taken away before the check below, so that frames and blank pages lose the binding too. From
  // here on only `tellHost` reaches it.
  delete page[options.binding];
  if (window !== window.top || location.href === "about:blank") return;

  const wire = makeWireFormat(
    (bytes) => bytes.toBase64(),
    (text) => Uint8Array.fromBase64(text),
  );
  const tell = (message: PageMessage) => tellHost(wire.pack(message));
  const answers = new Map<number, PromiseWithResolvers<unknown>>();
  const ports = new Map<string, MessagePort>();
  const listeners = new Map<string, EventListener[]>();
  // Invocations and ports share this count: after `invoke` number 1, the next port sent is
  // `page-2`.
  let lastId = 0;

  /** The host's side of a port: what arrives here goes to the host, until either end closes. */
  function forward(port: MessagePort, id: string): string {
    ports.set(id, port);
    // Assigning `onmessage` also starts the port, so messages already queued in it are delivered
    // from here on.
    port.onmessage = ({ data }) => tell({ type: "port-message", port: id, data });
    port.addEventListener("close", () => ports.delete(id) && tell({ type: "port-close", port: id }));
    return id;
  }

  function hear(message: HostMessage): void {
    switch (message.type) {
      case "result":
      case "failure": {
        // An id that is not waiting is passed over: there is then no promise to settle.
        const answer = answers.get(message.id);
        answers.delete(message.id);
        if (message.type === "result") answer?.resolve(message.value);
        else answer?.reject(new Error(message.message));
        return;
      }
      case "event": {
        const received = message.ports.map((id) => {
          const { port1, port2 } = new MessageChannel();
          forward(port1, id);
          return port2;
        });
        for (const listener of [...(listeners.get(message.channel) ?? [])]) {
          listener({ ports: received }, ...message.args);
        }
        return;
      }
      case "port-message":
        ports.get(message.port)?.postMessage(message.data);
        return;
      case "port-close":
        ports.get(message.port)?.close();
        ports.delete(message.port);
    }
  }
  // A property defined this way can be neither overwritten nor deleted by the page.
  Object.defineProperty(page, options.receiver, {
    value: (messages: string[]) => {
      // One listener that throws must not keep the rest from their messages.
      for (const text of messages) {
        try {
          hear(wire.unpack(text) as HostMessage);
        } catch (error) {
          reportError(error);
        }
      }
    },
  });

  const ipcRenderer = {
    invoke(channel: string, ...args: unknown[]) {
      const answer = Promise.withResolvers<unknown>();
      const id = ++lastId;
      tell({ type: "invoke", id, channel, args });
      // Kept only after telling: arguments that cannot be packed throw above and leave no entry
      // behind. The answer cannot overtake this line, since it arrives in a later task.
      answers.set(id, answer);
      return answer.promise;
    },
    send: (channel: string, ...args: unknown[]) => tell({ type: "send", channel, args, ports: [] }),
    postMessage(channel: string, message: unknown, transfer: MessagePort[] = []) {
      const sent = transfer.map((port) => [port, `page-${++lastId}`] as const);
      tell({ type: "send", channel, args: [message], ports: sent.map(([, id]) => id) });
      // Only now: what already waits in a port must arrive after the port itself.
      for (const [port, id] of sent) forward(port, id);
    },
    on(channel: string, listener: EventListener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    once(channel: string, listener: EventListener) {
      const once: EventListener = (event, ...args) => {
        // Removed before the call, so that a listener that throws or causes the same event again
        // does not run twice.
        ipcRenderer.removeListener(channel, once);
        listener(event, ...args);
      };
      return ipcRenderer.on(channel, once);
    },
    removeListener(channel: string, listener: EventListener) {
      // Works on a copy and stores it, so that a listener removing itself during an event does not
      // disturb the loop in `hear`.
      const rest = [...(listeners.get(channel) ?? [])];
      // Of equal listeners the latest goes first: taking `a` from `[a, b, a]` leaves `[a, b]`.
      const index = rest.lastIndexOf(listener);
      if (index >= 0) rest.splice(index, 1);
      listeners.set(channel, rest);
      return ipcRenderer;
    },
    off: (channel: string, listener: EventListener) => ipcRenderer.removeListener(channel, listener),
    removeAllListeners(channel: string) {
      listeners.delete(channel);
      return ipcRenderer;
    },
  };

  /** Functions cross as functions, errors with their message alone, everything else as a copy without its class. */
  function cross(value: unknown): unknown {
    if (typeof value === "function") {
      // Arguments are copied on the way in, results and thrown values on the way out, so neither
      // side holds the other's objects.
      return (...args: unknown[]) => {
        try {
          return cross(value(...args.map(cross)));
        } catch (error) {
          throw cross(error);
        }
      };
    }
    if (value === null || typeof value !== "object") return value;
    if (value instanceof Promise) {
      return value.then(cross, (error) => {
        throw cross(error);
      });
    }
    if (value instanceof Error) return new Error(value.message);
    if (Array.isArray(value)) return value.map(cross);
    // What prints as `[object Map]` or `[object ArrayBuffer]` is cloned whole. Plain objects print
    // as `[object Object]` and go on to the next line, field by field, because `structuredClone`
    // would throw on the functions in them.
    if (ArrayBuffer.isView(value) || /^\[object (?!Object\])/.test(String(value))) return structuredClone(value);
    return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, cross(field)]));
  }

  function freeze(value: unknown): unknown {
    // Views are left as they are, since `Object.freeze` throws on a typed array that has elements.
    if (value === null || typeof value !== "object" || ArrayBuffer.isView(value)) return value;
    for (const field of Object.values(value)) freeze(field);
    return Object.freeze(value);
  }

  const contextBridge = {
    // The page cannot reassign the name, and exposing the same name twice throws.
    exposeInMainWorld: (name: string, api: unknown) =>
      Object.defineProperty(page, name, { value: freeze(cross(api)), enumerable: true }),
  };

  // Links that Chromium would hand to another program are the host's to judge.
  const { navigation } = page as { navigation?: EventTarget };
  navigation?.addEventListener("navigate", (event) => {
    const { url } = (event as Event & { destination: { url: string } }).destination;
    // A move to `https:` goes its usual way; one to `mailto:` is stopped here and its address told
    // to the host.
    if (/^(https?|blob|data|about|file|javascript):/i.test(url)) return;
    event.preventDefault();
    tell({ type: "outside-link", url });
  });

  // This must come before the bridge script runs: `PageLink` ignores a context until it has said
  // "hello", and the script may send at once.
  tell({ type: "hello", url: location.href });
  const module = { exports: {} };
  preload(
    (name) => {
      if (name === "electron") return { contextBridge, ipcRenderer };
      throw new Error(`module not found: ${name}`);
    },
    { ...options.process, type: "renderer", sandboxed: true, contextIsolated: true },
    module,
    module.exports,
  );
}
