/*
 * Runs the dispatch agent's chats over REST. A turn is either a message or a decision on an
 * approval; takeMessage and takeDecision check it, store the chat and hand the work to run, which
 * answers in the background while the response streams the turn. The running map allows one answer
 * at a time per chat and lets a repeated request join the stream it started. When the work ends,
 * the answer is merged into the stored chat. The remaining routes read or change the stored chat
 * directly.
 */
import { randomUUID } from "node:crypto";
import {
  AGENT_APPROVAL_PART_TYPES,
  AGENT_TEXT_FOR_FILES_ALONE,
  type AgentTurnRequest,
  agentMessageFeedbackSchema,
  agentThreadIdSchema,
  agentThreadPatchSchema,
  agentTurnRequestSchema,
  normalizeAgentThreadTitle,
} from "#sdk/agent";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { entitlementsOf } from "../rest/entitlements";
import { memberWith, RestRefusal, type RestRequest, type RestRoute, route, routeWithBody } from "../rest/rest-route";
import { agentFileRoutes } from "./agent-files";
import { type AgentMessageRecord, type AgentThread, agentRecords, summaryOf, threadNotFound } from "./agent-records";
import { AGENT_PAUSE_KEY, AgentTurn, APPROVAL_LIFETIME_MS, hashArguments, TurnCut } from "./agent-turn";
import { answerDecision, answerMessage } from "./answer-message";

const THREADS = "/api/fleet/dispatch-agent/threads";
const TITLE_LENGTH = 60;
const ATTACHMENT = "data-attachment";

type MessageRequest = Extract<AgentTurnRequest, { kind: "message" }>;
type ApprovalRequest = Extract<AgentTurnRequest, { kind: "approval" }>;

const refusal = (status: number, code: string) => new RestRefusal(status, `dispatch_agent_${code}`, code);

/** The dispatch agent: chats of a fleet's dispatchers, with answers that stream in and changes that need an approval. */
export function agentRoutes(backend: Backend): RestRoute[] {
  const { clock, store } = backend;
  const records = agentRecords(backend);
  // Answers being written, by chat ID. The key is the clientTurnId or the approvalId that started
  // the turn, which is how a repeated request is told from a new one. It lives in memory and
  // doesn't outlast the process.
  const running = new Map<string, { key: string; turn: AgentTurn }>();

  // Requires the fleetControl right as well as the enabled ai_agent module.
  function userOf(request: RestRequest<unknown>): Caller {
    const caller = memberWith(request, "fleetControl");
    const isOn = entitlementsOf(backend, caller).some(({ module, enabled }) => module === "ai_agent" && enabled);
    if (!isOn) throw refusal(403, "module_disabled");
    return caller;
  }

  /** Answers in the background, so that what was begun ends well, whoever listens. */
  function run(caller: Caller, thread: AgentThread, key: string, turn: AgentTurn, work: () => Promise<void>): Response {
    // Registered before the work starts and without an await in between, so a second request can't
    // slip past the check.
    running.set(thread.id, { key, turn });
    const answer = async () => {
      turn.write({ type: "start", messageId: turn.message.id });
      try {
        await work();
        turn.write({ type: "finish" });
      } catch (error) {
        // A TurnCut ends the answer early on purpose, so neither finish nor error is sent, yet
        // what was written is still saved below. Other errors are logged, and the client gets just
        // a fixed code.
        if (!(error instanceof TurnCut)) {
          console.error("[agent]", error);
          turn.write({ type: "error", errorText: "dispatch_agent_timeout" });
        }
      }
      // This step, the save and the end of the stream run without an await, so no request finds
      // the chat neither running nor saved. The stream ends last: a client that reloads on its end
      // gets the complete answer.
      running.delete(thread.id);
      // The chat may have been renamed or read meanwhile.
      const { messages, decisions } = thread;
      // Messages and decisions come from this turn's copy, everything else from the store as it is
      // now. The new updatedAt is later than seenAt, which makes the answer unread until the chat
      // is marked as seen.
      records.save({ ...records.get(caller, thread.id), messages, decisions, updatedAt: clock.now().toISOString() });
      turn.end();
    };
    // Not awaited, so the response goes out while the answer is still being written.
    void answer();
    return eventStream(turn);
  }

  function takeMessage(caller: Caller, threadId: string, body: MessageRequest, language: "de" | "en"): Response {
    // Works on a copy, and nothing is stored before the save further down, so a refusal on the way
    // leaves the chat unchanged.
    const thread = records.find(caller, threadId) ?? records.begin(caller, threadId);
    const current = running.get(threadId);
    if (current) {
      // The same clientTurnId means a retry, for instance after a lost connection, and joins the
      // running answer. A different message has to wait.
      if (current.key === body.clientTurnId) return eventStream(current.turn);
      throw refusal(409, "turn_active");
    }
    const files = (body.fileIds ?? []).map((fileId) => thread.files.find((file) => file.fileId === fileId));
    // Covers unknown IDs, which give undefined, as well as files whose upload isn't confirmed yet.
    if (files.some((file) => !file?.isReady)) throw refusal(422, "file_unavailable");

    // The same message again: rewritten, or to be answered anew. What had come of it, is replaced.
    const known = thread.messages.findIndex(({ id }) => id === body.clientTurnId);
    if (known >= 0) {
      // Looks at this message and everything after it for an approval part that already has its
      // output. Such a step has been carried out, and dropping its messages would hide that.
      const hasChanged = thread.messages
        .slice(known)
        .some(({ parts }) =>
          parts.some(({ type, state }) => AGENT_APPROVAL_PART_TYPES.includes(type) && state === "output-available"),
        );
      if (hasChanged) throw refusal(409, "approval_replayed");
      // Cuts off the message and all that followed: with six messages and a match at index 2, two
      // remain and the message is added again as the third.
      thread.messages.splice(known);
    }
    const attached = files.flatMap((file) => file ?? []);
    // Files sent without words arrive with a fixed text. It is kept out of the chat, the title
    // uses the file names, and the answer gets an empty text.
    const isFilesAlone = attached.length > 0 && body.text === AGENT_TEXT_FOR_FILES_ALONE;
    // Has to run after the cut and before the new message is added; otherwise it would find files
    // that were just dropped or the ones sent now.
    const lastWithFiles = thread.messages.findLast(({ parts }) => parts.some(({ type }) => type === ATTACHMENT));
    const earlierFiles = thread.files.filter(({ fileId }) =>
      lastWithFiles?.parts.some(({ data }) => (data as { fileId?: string } | undefined)?.fileId === fileId),
    );
    const title = isFilesAlone ? attached.map(({ filename }) => filename).join(", ") : body.text;
    thread.messages.push({
      id: body.clientTurnId,
      role: "user",
      parts: [
        ...attached.map(({ isReady, ...data }) => ({ type: ATTACHMENT, data })),
        ...(isFilesAlone ? [] : [{ type: "text", text: body.text }]),
        ...(body.intakeDraftEdits ? [{ type: "data-intakeDraftEdits", data: { edits: body.intakeDraftEdits } }] : []),
      ],
    });
    // Sets the title just while it is empty, so neither a later message nor a rewritten one
    // replaces it.
    thread.title ||= title.replace(/\s+/g, " ").slice(0, TITLE_LENGTH);
    thread.executionMode = body.executionMode ?? "ask";
    const message: AgentMessageRecord = { id: `answer-${randomUUID()}`, role: "assistant", parts: [] };
    // The empty answer is stored along with the question. The turn gets this same object, so what
    // it writes is in thread.messages when run saves them.
    thread.messages.push(message);
    thread.updatedAt = clock.now().toISOString();
    records.save(thread);
    const mode = thread.executionMode;
    const pauseMs = store.values.get(AGENT_PAUSE_KEY) as number | undefined;
    // An answer can be cut in "ask" mode alone; in other modes it runs to its end.
    const turn = new AgentTurn(message, { canBeCut: mode === "ask", now: clock.now, pauseMs });
    return run(caller, thread, body.clientTurnId, turn, () =>
      answerMessage(backend, caller, turn, {
        text: isFilesAlone ? "" : body.text,
        language,
        mode,
        context: body.uiContext,
        files: attached,
        earlierFiles,
      }),
    );
  }

  function takeDecision(caller: Caller, threadId: string, body: ApprovalRequest, language: "de" | "en"): Response {
    // Unlike a message, a decision can't begin a chat, so a missing one is refused.
    const thread = records.get(caller, threadId);
    const { approvalId, approved } = body;
    const current = running.get(threadId);
    if (current?.key === approvalId) return eventStream(current.turn);
    const decided = thread.decisions[approvalId];
    // Repeating a decision replays its answer without doing anything again, while the opposite
    // decision is refused. This comes before the check for a running turn, so an old decision can
    // be replayed while another answer is being written.
    if (decided) {
      if (decided.approved !== approved) throw refusal(409, "approval_replayed");
      return eventStream(replay(decided.chunks, clock.now));
    }
    if (current) throw refusal(409, "turn_active");

    // Approvals are sought in the last message alone, so one that was left unanswered lapses as
    // soon as the chat goes on.
    const message = thread.messages.at(-1);
    const call = message?.parts.find((part) => (part.approval as { id: string } | undefined)?.id === approvalId);
    if (!message || !call) throw refusal(409, "approval_expired");
    const binding = message.parts
      .map(({ data }) => data as { approvalId?: string; expiresAt?: string } | undefined)
      .find((data) => data?.approvalId === approvalId);
    const endsAt = Date.parse(binding?.expiresAt ?? "");
    // At the exact end the approval has already expired.
    if (endsAt <= clock.now().getTime()) throw refusal(409, "approval_expired");
    const tool = call.type.slice("tool-".length);
    // The hash is computed from the stored call, so the approval holds for precisely the arguments
    // the client was shown. If they differ, it has to be asked for again.
    if (hashArguments(tool, call.input) !== body.argumentsHash) throw refusal(409, "approval_required");

    // Changes the part inside the thread's own message, so the save below keeps the response and
    // the answer continues in the same message.
    Object.assign(call, { state: "approval-responded", approval: { id: approvalId, approved } });
    const turn = new AgentTurn(message, { canBeCut: false, now: clock.now });
    // Kept before anything is done: a second request finds it.
    thread.decisions[approvalId] = { approved, chunks: turn.chunks };
    records.save(thread);
    // The time of the proposal isn't stored, so it is worked out from the end of the approval less
    // its lifetime.
    return run(caller, thread, approvalId, turn, () =>
      answerDecision(backend, caller, turn, {
        call: {
          id: String(call.toolCallId),
          tool,
          input: call.input as object,
          proposedAt: new Date(endsAt - APPROVAL_LIFETIME_MS),
        },
        approved,
        language,
      }),
    );
  }

  const threadOf = (request: RestRequest<unknown>) => records.get(userOf(request), request.params.thread ?? "");

  return [
    route("GET", THREADS, (request) => {
      const threads = records.list(userOf(request), request.query.get("q") ?? "");
      // Sums over the chats returned, so a search or the limit of the list narrows the count too.
      // A chat adds 1 at most.
      return { threads, attentionCount: threads.reduce((sum, { attentionCount }) => sum + attentionCount, 0) };
    }),
    route("GET", `${THREADS}/{thread}`, (request) => {
      const { id, messages } = threadOf(request);
      // While an answer is being written the store still has its earlier state, so the live
      // message takes its place. When nothing runs, writing is undefined and the stored messages
      // go out as they are.
      const writing = running.get(id)?.turn.message;
      return { id, messages: messages.map((message) => (message.id === writing?.id ? writing : message)) };
    }),
    route("POST", `${THREADS}/{thread}/seen`, (request) => {
      const thread = threadOf(request);
      // Leaves updatedAt alone, so reading a chat neither moves it up the list nor extends its
      // life.
      thread.seenAt = clock.now().toISOString();
      records.save(thread);
      return { seenAt: thread.seenAt };
    }),
    routeWithBody("PATCH", `${THREADS}/{thread}`, agentThreadPatchSchema, (request) => {
      const thread = threadOf(request);
      // Fields that aren't sent keep their value. An empty title counts as not sent, and a new one
      // marks the title as customized.
      const { title, pinned = thread.pinned } = request.body;
      const changed = { ...thread, pinned };
      if (title) Object.assign(changed, { title: normalizeAgentThreadTitle(title) ?? title, titleCustomized: true });
      records.save(changed);
      return { thread: summaryOf(changed, clock.now()) };
    }),
    route("DELETE", `${THREADS}/{thread}`, (request) => {
      const thread = threadOf(request);
      // A running answer reads the chat again when it ends, which would fail on a deleted one.
      if (running.has(thread.id)) throw refusal(409, "thread_busy");
      // The content goes but the record stays with its mark, so the chat is refused from now on
      // and not begun afresh under the same ID.
      records.save({ ...thread, messages: [], files: [], isDeleted: true });
      return { success: true };
    }),
    routeWithBody("POST", `${THREADS}/{thread}/turns`, agentTurnRequestSchema, (request) => {
      const caller = userOf(request);
      // The client chooses the ID and a first message creates the chat under it, so its form is
      // checked here before it becomes a key.
      const threadId = agentThreadIdSchema.safeParse(request.params.thread);
      if (!threadId.success) throw threadNotFound();
      return request.body.kind === "message"
        ? takeMessage(caller, threadId.data, request.body, request.language)
        : takeDecision(caller, threadId.data, request.body, request.language);
    }),

    route("GET", `${THREADS}/{thread}/feedback`, (request) => ({
      feedback: Object.entries(threadOf(request).feedback).map(([messageId, value]) => ({ messageId, ...value })),
    })),
    routeWithBody("POST", `${THREADS}/{thread}/messages/{message}/feedback`, agentMessageFeedbackSchema, (request) => {
      const thread = threadOf(request);
      // Replaces earlier feedback on the same message.
      thread.feedback[request.params.message ?? ""] = request.body;
      records.save(thread);
      return { success: true };
    }),
    route("DELETE", `${THREADS}/{thread}/messages/{message}/feedback`, (request) => {
      const thread = threadOf(request);
      // Removing feedback that isn't there succeeds as well, so the request can be repeated.
      delete thread.feedback[request.params.message ?? ""];
      records.save(thread);
      return { success: true };
    }),

    ...agentFileRoutes(backend, records),
  ];
}

const eventStream = (turn: AgentTurn) =>
  new Response(turn.stream(), { headers: { "content-type": "text/event-stream", "cache-control": "no-cache" } });

/** An answer that was given before, word for word. */
function replay(chunks: AgentTurn["chunks"], now: () => Date): AgentTurn {
  // Writes the stored chunks into a fresh turn whose message belongs to no chat, so nothing is
  // executed or saved. It is ended at once, so the stream closes after the last chunk.
  const turn = new AgentTurn({ id: "", role: "assistant", parts: [] }, { canBeCut: false, now });
  for (const chunk of chunks) turn.write(chunk);
  turn.end();
  return turn;
}
