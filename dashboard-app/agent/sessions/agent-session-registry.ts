/*
 * Keeps the chats of one scope in a map, beside a store that screens can watch: active thread,
 * composers, open files, draft edits and created orders. Opening a thread makes its chat if there
 * is none; activating it makes it current, then lets an empty previous chat and surplus idle ones
 * go. Uploads run on their own and write their result into the composer's entry, if that is still
 * there. The transport is given functions, not values, so it reads what holds when it asks.
 * Disposing ends the watching, the uploads and the chats.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import { safeLocalStorage } from "#app/runtime";
import {
  type AgentCellEdit,
  type AgentExecutionMode,
  type AgentSurfaceContext,
  DEFAULT_AGENT_SURFACE_CONTEXT,
  type IntakeDraftEdit,
} from "#sdk/agent";
import { agentUploadErrorKey } from "../files/agent-file-errors";
import { type AgentOpenFile, agentFileProblem, mediaTypeOfFile } from "../files/agent-files";
import type { UploadAgentFile } from "../files/upload-agent-thread-file";
import type { AgentMessage } from "../turns/agent-message";
import type { AgentTransportFactory } from "../turns/turn-transport";
import { type AgentSession, createAgentSession, type FinishedTurn, isAnswering } from "./agent-session";
import {
  type AgentComposer,
  type AgentComposerFile,
  type AgentFileViewerState,
  type AgentRegistryState,
  EMPTY_AGENT_COMPOSER,
  newAgentThreadId,
  without,
} from "./agent-session-state";

/** So many idle chats stay open at once. */
export const AGENT_SESSION_LIMIT = 12;

/** A message takes no more; the latest ones go with it. */
const DRAFT_EDITS_PER_TURN = 25;

/** A draft still knows its order after a reload. */
const CREATED_ORDERS_KEPT = 200;
const createdKey = (scope: string) => `agent-created-orders:${scope}`;
/**
 * Nothing stored, storage that throws and broken JSON all give an empty record, so a chat can
 * start without it.
 */
function readCreated(scope: string): Record<string, string> {
  try {
    return JSON.parse(safeLocalStorage()?.getItem(createdKey(scope)) ?? "{}");
  } catch {
    return {};
  }
}

/**
 * Counts only when the thread has no open session yet; for an open one it is ignored.
 */
type InitialSession = { executionMode?: AgentExecutionMode; messages?: readonly AgentMessage[] };
type StoredFile = Pick<AgentComposerFile, "mediaType" | "name" | "size"> & { fileId: string };

export type AgentSessionRegistryOptions = {
  scope: string;
  /** A turn ended that nobody was looking at. */
  onUnobservedFinish(): void;
  createTransport: AgentTransportFactory;
  upload: UploadAgentFile;
  isDesktop?: () => boolean;
  /** Orders that were placed elsewhere, such as in the order form. */
  watchPlacedOrders?: (listener: (draftId: string, orderId: string) => void) => () => void;
};

/** The chats of one user in one organization. All places that show the agent work on the same one. */
export type AgentSessionRegistry = {
  readonly scope: string;
  readonly store: StoreApi<AgentRegistryState>;
  readonly activeThreadId: string;
  session(threadId: string): AgentSession | undefined;
  open(threadId: string, initial?: InitialSession): AgentSession;
  activate(threadId: string): AgentSession;
  activeSession(): AgentSession;
  startNewThread(): AgentSession;
  discard(threadId: string): void;
  /** Says what the user sees, for as long as the place is shown. */
  bindSurface(context: () => AgentSurfaceContext): () => void;
  composer(threadId: string): AgentComposer;
  updateComposer(threadId: string, change: Partial<AgentComposer>): void;
  queueFiles(threadId: string, files: readonly File[]): void;
  queueStoredFile(threadId: string, file: StoredFile): void;
  retryFile(threadId: string, entryId: string): void;
  removeFile(threadId: string, entryId: string): void;
  openFile(threadId: string, file: AgentOpenFile): void;
  closeFile(threadId: string): void;
  setFileEdits(threadId: string, fileId: string, edits: readonly AgentCellEdit[]): void;
  setDraftEdits(threadId: string, draftId: string, edit?: IntakeDraftEdit): void;
  noteCreatedOrder(draftId: string, orderId: string): void;
  onTurnFinish(listener: (turn: FinishedTurn) => void): () => void;
  handOff(): void;
  takeHandOff(): boolean;
  dispose(): void;
};

export function createAgentSessionRegistry(options: AgentSessionRegistryOptions): AgentSessionRegistry {
  const { scope, onUnobservedFinish, createTransport, upload, isDesktop = () => true } = options;
  /** The least recently opened comes first. */
  const sessions = new Map<string, AgentSession>();
  // Works as a stack: the place bound last speaks for the user, and when it goes the one before it
  // does so again.
  const surfaces: (() => AgentSurfaceContext)[] = [];
  const listeners = new Set<(turn: FinishedTurn) => void>();
  // By the id of the composer's entry, not by thread. An entry has a handle here only while its
  // upload runs.
  const uploads = new Map<string, AbortController>();
  let isHandedOff = false;
  const store = createStore<AgentRegistryState>(() => ({
    activeThreadId: newAgentThreadId(),
    composers: {},
    viewers: {},
    draftEdits: {},
    createdOrderIds: readCreated(scope),
  }));
  const { getState, setState } = store;

  // Reading does not store anything: a chat without a composer gets the shared frozen one.
  const composerOf = (threadId: string) => getState().composers[threadId] ?? EMPTY_AGENT_COMPOSER;

  function updateComposer(threadId: string, change: Partial<AgentComposer>): void {
    setState(({ composers }) => ({
      composers: { ...composers, [threadId]: { ...(composers[threadId] ?? EMPTY_AGENT_COMPOSER), ...change } },
    }));
  }

  // The state keeps all orders noted, while the storage gets the last 200. With 201, the first is
  // missing after a reload but still known until then.
  function noteCreatedOrder(draftId: string, orderId: string): void {
    setState(({ createdOrderIds }) => ({ createdOrderIds: { ...createdOrderIds, [draftId]: orderId } }));
    const latest = Object.entries(getState().createdOrderIds).slice(-CREATED_ORDERS_KEPT);
    safeLocalStorage()?.setItem(createdKey(scope), JSON.stringify(Object.fromEntries(latest)));
  }
  const stopWatching = options.watchPlacedOrders?.(noteCreatedOrder);

  // Makes the chat and ties it to the store. The functions given to the transport use `session`
  // before it is assigned, which works because they run only once a turn is sent.
  function createSession(threadId: string, initial?: InitialSession): AgentSession {
    const messages = initial?.messages ?? [];
    const session: AgentSession = createAgentSession({
      threadId,
      messages,
      isStored: messages.length > 0,
      createTransport,
      transport: {
        executionMode: () => composerOf(threadId).executionMode,
        // The chat's history holds what was handed over before.
        draftEdits() {
          // Edits stand in the order of their last change, which setDraftEdits sees to. With 30 of
          // them, the five changed longest ago stay out.
          const edits = Object.values(getState().draftEdits[threadId] ?? {}).slice(-DRAFT_EDITS_PER_TURN);
          const sent = Object.fromEntries(edits.map((edit) => [edit.draftId, edit]));
          // Adds to what was sent before, so an edit that no longer fits into a turn still counts
          // as told.
          session.sentDraftEdits = { ...session.sentDraftEdits, ...sent };
          return edits;
        },
        // Asked anew on each call; with no place bound, the default context is used.
        context: () => surfaces.at(-1)?.() ?? DEFAULT_AGENT_SURFACE_CONTEXT,
      },
      onFinish(turn) {
        // Having a listener is what counts as being looked at, whichever chat that listener cares
        // about.
        if (listeners.size === 0) onUnobservedFinish();
        for (const listener of listeners) listener(turn);
      },
    });
    const edits = session.sentDraftEdits;
    // Edits from the history fill the store only where it has none for this chat. Those in the
    // store outlive a removed session and may be newer, so they must not be overwritten when it is
    // opened again.
    if (Object.keys(edits).length > 0 && !getState().draftEdits[threadId]) {
      setState(({ draftEdits }) => ({ draftEdits: { ...draftEdits, [threadId]: edits } }));
    }
    const mode = initial?.executionMode;
    if (mode && mode !== composerOf(threadId).executionMode) updateComposer(threadId, { executionMode: mode });
    return session;
  }

  // Taking the entry out and setting it again moves it to the end of the map, since setting alone
  // would keep its old place. The eviction relies on this order.
  function open(threadId: string, initial?: InitialSession): AgentSession {
    const session = sessions.get(threadId) ?? createSession(threadId, initial);
    sessions.delete(threadId);
    sessions.set(threadId, session);
    return session;
  }

  // Idle means that nothing would be lost: no answer under way, no draft beyond blanks, no file in
  // the composer, not even a failed one, and no unsaved cell edits.
  function isIdle(session: AgentSession): boolean {
    const { draft, files } = composerOf(session.threadId);
    const edits = getState().viewers[session.threadId]?.edits ?? {};
    return !isAnswering(session) && !draft.trim() && files.length === 0 && Object.keys(edits).length === 0;
  }

  // Draft edits stay in the store. Nothing is stopped here: evict passes idle chats only, and
  // discard stops the chat and its uploads first.
  function remove(threadId: string): void {
    sessions.delete(threadId);
    setState(({ composers, viewers }) => ({
      composers: without(composers, threadId),
      viewers: without(viewers, threadId),
    }));
  }

  // Has two steps: an empty chat that was just left goes whatever the count, then idle ones go,
  // oldest first, until twelve remain.
  function evict(previousThreadId: string): void {
    const { activeThreadId } = getState();
    const previous = sessions.get(previousThreadId);
    if (previous && previousThreadId !== activeThreadId && previous.chat.messages.length === 0 && isIdle(previous)) {
      remove(previousThreadId);
    }
    // Walks over a copy, as sessions are taken out on the way. Busy chats and the active one are
    // passed over, so more than twelve can remain: with 14 open and 13 of them busy, at most one
    // goes.
    for (const session of [...sessions.values()]) {
      if (sessions.size <= AGENT_SESSION_LIMIT) return;
      if (session.threadId !== activeThreadId && isIdle(session)) remove(session.threadId);
    }
  }

  function activate(threadId: string): AgentSession {
    // Must be read before the state changes, or the chat that was left could not be told from the
    // new one.
    const previousThreadId = getState().activeThreadId;
    const session = open(threadId);
    setState({ activeThreadId: threadId });
    // Comes after the switch, because evict spares whichever chat is active by then.
    evict(previousThreadId);
    return session;
  }

  const fileOf = (threadId: string, entryId: string) => composerOf(threadId).files.find(({ id }) => id === entryId);

  // Does nothing once the entry is gone. Otherwise a late result would create a composer anew for
  // a chat that was removed.
  function changeFile(threadId: string, entryId: string, change: (file: AgentComposerFile) => AgentComposerFile): void {
    if (!fileOf(threadId, entryId)) return;
    const files = composerOf(threadId).files.map((file) => (file.id === entryId ? change(file) : file));
    updateComposer(threadId, { files });
  }

  // Settles by changing the entry's status, so the callers need not wait or catch.
  async function send(threadId: string, { id, file, mediaType, name, size }: AgentComposerFile): Promise<void> {
    if (!file) return;
    const cancel = new AbortController();
    uploads.set(id, cancel);
    try {
      const { fileId } = await upload({ threadId, body: file, mediaType, name, size, signal: cancel.signal });
      // An upload may still succeed after it was cancelled; its result is then dropped.
      if (!cancel.signal.aborted) changeFile(threadId, id, (entry) => ({ ...entry, fileId, status: "uploaded" }));
    } catch (error) {
      if (cancel.signal.aborted) return;
      changeFile(threadId, id, (entry) => ({ ...entry, status: "failed", errorKey: agentUploadErrorKey(error) }));
    } finally {
      // A second attempt has a handle of its own.
      if (uploads.get(id) === cancel) uploads.delete(id);
    }
  }

  // A viewer with neither a file nor edits is taken out, so the keys name just the chats that hold
  // something.
  function changeViewer(threadId: string, change: (viewer: AgentFileViewerState) => AgentFileViewerState): void {
    setState(({ viewers }) => {
      const next = change(viewers[threadId] ?? { edits: {} });
      const isEmpty = !next.file && Object.keys(next.edits).length === 0;
      return { viewers: isEmpty ? without(viewers, threadId) : { ...viewers, [threadId]: next } };
    });
  }

  return {
    scope,
    store,
    get activeThreadId() {
      return getState().activeThreadId;
    },
    session: (threadId) => sessions.get(threadId),
    open,
    activate,
    activeSession() {
      const { activeThreadId } = getState();
      // The first active id exists before any session does; its chat is made when it is first
      // asked for.
      return sessions.get(activeThreadId) ?? open(activeThreadId);
    },
    startNewThread: () => activate(newAgentThreadId()),
    discard(threadId) {
      // Moves on first, so that the active id does not point at a removed chat. This step may
      // already have evicted the chat if it was empty and idle, which is why the next line allows
      // for none.
      if (threadId === getState().activeThreadId) activate(newAgentThreadId());
      sessions.get(threadId)?.chat.stop();
      for (const { id } of composerOf(threadId).files) uploads.get(id)?.abort();
      remove(threadId);
    },
    // The returned function removes one binding, the latest of that function, and does nothing if
    // none is left.
    bindSurface(context) {
      surfaces.push(context);
      return () => {
        const index = surfaces.lastIndexOf(context);
        if (index >= 0) surfaces.splice(index, 1);
      };
    },
    composer: composerOf,
    updateComposer,
    queueFiles(threadId, files) {
      // A file with a problem joins the list as failed and is not sent, so the user sees it beside
      // the others with its reason.
      const entries = files.map((file): AgentComposerFile => {
        const mediaType = mediaTypeOfFile(file);
        const problem = agentFileProblem({ mediaType, size: file.size }, isDesktop());
        const entry = { id: crypto.randomUUID(), file, mediaType, name: file.name, size: file.size };
        return problem ? { ...entry, status: "failed", errorKey: problem } : { ...entry, status: "uploading" };
      });
      // All entries go in at once and keep the order in which they were picked, however their
      // uploads end.
      updateComposer(threadId, { files: [...composerOf(threadId).files, ...entries] });
      for (const entry of entries) if (entry.status === "uploading") void send(threadId, entry);
    },
    queueStoredFile(threadId, file) {
      const entry: AgentComposerFile = { ...file, id: crypto.randomUUID(), status: "uploaded" };
      updateComposer(threadId, { files: [...composerOf(threadId).files, entry] });
    },
    retryFile(threadId, entryId) {
      const entry = fileOf(threadId, entryId);
      // A file that was already stored has no body to send, and one that is uploading or uploaded
      // needs no second attempt.
      if (!entry?.file || entry.status !== "failed") return;
      // The old reason is left out, or it would stay on the entry while the new attempt runs and
      // after it succeeds.
      const { errorKey, ...again } = entry;
      changeFile(threadId, entryId, () => ({ ...again, status: "uploading" }));
      void send(threadId, again);
    },
    removeFile(threadId, entryId) {
      uploads.get(entryId)?.abort();
      updateComposer(threadId, { files: composerOf(threadId).files.filter(({ id }) => id !== entryId) });
    },
    openFile: (threadId, file) => changeViewer(threadId, ({ edits }) => ({ file, edits })),
    // Drops the file but not the edits, so they are there when it is opened again.
    closeFile: (threadId) => changeViewer(threadId, ({ edits }) => ({ edits })),
    setFileEdits: (threadId, fileId, edits) =>
      changeViewer(threadId, (viewer) => ({
        ...viewer,
        edits: edits.length > 0 ? { ...viewer.edits, [fileId]: edits } : without(viewer.edits, fileId),
      })),
    // Leaving out the edit takes back what was changed. An empty edit then replaces the held one
    // instead of deleting it, so that the agent can be told of this too.
    setDraftEdits(threadId, draftId, edit) {
      const held = getState().draftEdits[threadId]?.[draftId];
      if (!edit && !held) return;
      const next = edit ?? { draftId, windows: [], takenPlaces: [] };
      // An equal edit changes neither the store nor the order, so it does not push others out of
      // the 25 that are sent.
      if (JSON.stringify(next) === JSON.stringify(held)) return;
      setState(({ draftEdits }) => ({
        // What was changed last stands last.
        draftEdits: { ...draftEdits, [threadId]: { ...without(draftEdits[threadId] ?? {}, draftId), [draftId]: next } },
      }));
    },
    noteCreatedOrder,
    onTurnFinish(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    handOff() {
      isHandedOff = true;
    },
    // Reading clears the mark, so one hand-off is taken once, and two of them before a take count
    // as one.
    takeHandOff() {
      const wasHandedOff = isHandedOff;
      isHandedOff = false;
      return wasHandedOff;
    },
    dispose() {
      stopWatching?.();
      // The handles are used before the maps are cleared; afterwards there would be nothing left
      // to stop.
      for (const cancel of uploads.values()) cancel.abort();
      for (const { chat } of sessions.values()) chat.stop();
      uploads.clear();
      sessions.clear();
      listeners.clear();
      surfaces.length = 0;
    },
  };
}
