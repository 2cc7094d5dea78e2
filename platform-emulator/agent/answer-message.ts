/*
 * Answers a message to the agent by matching its words against a list of subjects and running the
 * function that belongs to the first match. Such a function looks things up through the turn, says
 * what it found, and hands a change to propose. That either ends the answer with a request for
 * approval or, in automatic mode, carries the change out at once. An approved request comes back
 * later through answerDecision and takes the same last step, finishCall. Files have their own
 * path, which reads them and turns their content into order drafts.
 */
import type { AgentExecutionMode, AgentSurfaceContext } from "#sdk/agent";
import { toCsv } from "#sdk/csv";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { CONNECTOR_PROVIDERS, connectorAccounts } from "../connectors/connector-accounts";
import { isWithPartner } from "../orders/order-access";
import { hasPermission } from "../rpc/caller-context";
import { readRows } from "./agent-files";
import { type AgentKnowledge, agentKnowledge, referenceOf } from "./agent-knowledge";
import type { AgentFile } from "./agent-records";
import { AGENT_TEXTS, type AgentTexts } from "./agent-texts";
import type { AgentTurn } from "./agent-turn";
import { carryOut, failureCode, type Proposal } from "./carry-out";
import { draftsFromDocument, draftsFromEmails, draftsFromRows } from "./order-drafts";

/**
 * What the user sent, together with what else is needed to understand it. The text may be empty
 * when files come alone.
 */
export type Question = {
  text: string;
  language: "de" | "en";
  mode: AgentExecutionMode;
  context: AgentSurfaceContext;
  files: readonly AgentFile[];
  /** Those of the last message that had any: what is asked next may be about them. */
  earlierFiles: readonly AgentFile[];
};

/**
 * Everything that a subject needs, built once for each message and passed on whole.
 */
type Answer = {
  backend: Backend;
  caller: Caller;
  turn: AgentTurn;
  question: Question;
  known: AgentKnowledge;
  texts: AgentTexts;
};

/**
 * Limits both the orders in one plan and the invoice drafts in one proposal.
 */
const PLANNED = 3;

/** What the agent understands, by the words that matter. The first that fits answers. */
const SUBJECTS: [RegExp, (answer: Answer) => Promise<void>][] = [
  [/postfach|mailbox/i, searchMailbox],
  [/e-?mail|posteingang/i, prepareEmailOrders],
  [/mahn|erinner|überfällig|remind|overdue/i, proposeReminders],
  [/rechnung|abrechn|invoice|bill/i, proposeInvoices],
  [/stornier|absag|cancel/i, proposeCancellation],
  [/\b(csv|excel|export\w*|datei|file)\b/i, exportOrders],
  [/zeig\w* .*karte|on the map|show .*order/i, showOrder],
  [/fahrer|zuweis|verteil|plan|driver|assign|unassigned/i, proposeDrivers],
  [/auftr|heute|tag|order|today|urgent|dringend/i, listToday],
];

/** Whether somebody wants orders made of what he has sent: "Create the orders", "Leg daraus Aufträge an". */
const asksForOrders = (text: string): boolean =>
  /\b(leg|anleg|erfass|erstell|mach|bereit|vorbereit|import|create|make|prepare|enter)/i.test(text) &&
  /auftr|transport|\border|daraus|from (it|this|that|the)\b/i.test(text) &&
  !/rechnung|invoice|fahrer|driver/i.test(text);

/** The agent's answer to a message: it looks things up, says what it found, and asks before it changes anything. */
export async function answerMessage(backend: Backend, caller: Caller, turn: AgentTurn, question: Question) {
  // What the agent knows is built for this caller, so the lookups below go through the caller's
  // own view of the data.
  const known = agentKnowledge(backend, caller);
  const texts = AGENT_TEXTS[question.language];
  const answer = { backend, caller, turn, question, known, texts };
  turn.write({ type: "start-step" });
  const { text, files, earlierFiles } = question;
  // Files without a word are taken as a wish for orders, just like files with a request for them.
  if (files.length > 0 && (!text || asksForOrders(text))) return prepareFileOrders(answer, files);
  // The order of the subjects decides when several fit. "Remind them of the invoice" reaches the
  // reminders, since these stand before the invoices, and "cancel the invoice" ends up with the
  // invoices.
  const [, respond] = SUBJECTS.find(([words]) => words.test(text)) ?? [];
  // A request for orders falls back on files sent earlier, unless the words point to e-mails,
  // which are a source of their own.
  if (earlierFiles.length > 0 && asksForOrders(text) && respond !== prepareEmailOrders) {
    return prepareFileOrders(answer, earlierFiles);
  }
  // Beside a file, such general words are about the file.
  if (files.length > 0 && (!respond || respond === exportOrders || respond === listToday)) return describeFiles(answer);
  // Without a matching subject the answer is the help text.
  return respond ? respond(answer) : turn.say(texts.help);
}

/**
 * Lists today's orders in a table and, if some are open, offers to find drivers for them.
 */
async function listToday({ turn, known, texts, question }: Answer) {
  await turn.use("dispatch_get_snapshot", {}, known.snapshot);
  await turn.use("orders_list_urgent", {}, () => ({ orders: [] }), 300);
  const orders = known.orders().filter(known.isToday);
  if (orders.length === 0) return turn.say(texts.nothingToday);
  const open = orders.filter(known.isOpen).length;
  // The zone is fixed, so the times do not depend on where the platform runs; h23 writes midnight
  // as 00 and not as 24.
  const time = new Intl.DateTimeFormat(question.language, {
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
    timeZone: "Europe/Berlin",
  });
  // The driver column falls back step by step: the driver's name, then the partner's, then the
  // words for no driver. An empty name counts as missing, because of || instead of ??.
  const rows = orders
    .slice(0, 8)
    .map((order) =>
      [
        `**${referenceOf(order)}**`,
        time.format(new Date(order.scheduledTime)),
        `${townOf(order.pickup?.address)} → ${townOf(order.dropoff?.address)}`,
        order.assignment?.snapshotName || partnerOf(order) || texts.noDriver,
      ].join(" | "),
    );
  const table = [texts.tableHead, "|---|---|---|---|", ...rows.map((row) => `| ${row} |`)].join("\n");
  // With 11 orders the table shows 8 and the sentence speaks of the other 3.
  const more = orders.length > 8 ? `\n\n${texts.more(orders.length - 8)}` : "";
  // Without open orders the last part is empty, and trim takes away the blank lines before it.
  await turn.say(
    `${texts.today(orders.length, open)}\n\n${table}${more}\n\n${open > 0 ? texts.offerDrivers : ""}`.trim(),
  );
}

/**
 * Proposes a driver for the order in question, or a plan for the first open ones when no order is
 * meant.
 */
async function proposeDrivers(answer: Answer) {
  const { turn, known, texts, question } = answer;
  await turn.use("dispatch_get_snapshot", {}, known.snapshot);
  const named = orderInQuestion(answer);
  const waiting = known.orders().filter(known.isOpen);
  // A named or selected order is handled alone; otherwise at most three waiting orders are taken,
  // in the order in which they are known.
  const orders = named ? [named] : waiting.slice(0, PLANNED);
  const [first] = orders;
  if (!first) return turn.say(texts.allAssigned);
  // The ranking for the first order also answers whether anybody is free at all. Without this
  // check a step could end up with an empty driver id.
  const free = known.rank(first);
  if (free.length === 0) return turn.say(texts.nobodyFree);
  const candidates = free.slice(0, 5).map(({ id, name, distanceKm, status }) => ({
    driverId: id,
    driverName: name,
    distanceKm,
    status,
    reasons: [texts.free, texts.kilometres(distanceKm)],
  }));
  // Shows the ranking for the first order, even if the plan covers more.
  await turn.use("drivers_rank_for_order", { orderId: first.id }, () => ({
    order: known.describeOrder(first),
    candidates,
  }));
  // Drivers who already have a step in this plan, so that the next order prefers somebody else.
  const planned = new Set<string>();
  const steps = orders.map((order) => {
    // Ranked anew for each order, since distance and fitting vehicle differ between them.
    const ranked = known.rank(order);
    // Rather two orders for one driver than goods that don't fit into the vehicle of another.
    const suitable = ranked.some(({ isFit }) => isFit) ? ranked.filter(({ isFit }) => isFit) : ranked;
    // Takes the best driver without a step, or else the best one again. If A and B fit three
    // orders and A ranks first each time, the plan reads A, B, A.
    const driverId = (suitable.find(({ id }) => !planned.has(id)) ?? suitable[0])?.id ?? "";
    planned.add(driverId);
    return { tool: "orders_assign_driver", input: { orderId: order.id, driverId } };
  });
  await turn.say(texts.proposeDrivers(steps.length));
  // One order needs no plan, so the assignment is proposed directly, with the reasons as its
  // rationale.
  if (named) {
    return propose(answer, "orders_assign_driver", {
      ...steps[0]?.input,
      rationale: candidates[0]?.reasons.join(", "),
    });
  }
  const summary = texts.planSummary(steps.length);
  // The language travels with the input, so it is covered by the hash of the approval as well.
  return propose(answer, "dispatch_run_plan", { summary, steps, language: question.language });
}

/**
 * Proposes to cancel the order in question, and asks for its number when none is named or
 * selected.
 */
async function proposeCancellation(answer: Answer) {
  const { turn, known, texts } = answer;
  const order = orderInQuestion(answer);
  if (!order) return turn.say(texts.whichOrder);
  await turn.use("orders_search", { query: referenceOf(order) }, () => ({ results: [known.describeOrder(order)] }));
  // The lookup is shown first, so the user sees which order the refusal is about.
  if (order.status === OrderStatus.IN_TRANSIT) return turn.say(texts.tooLateToCancel(referenceOf(order)));
  await turn.say(texts.proposeCancellation(referenceOf(order)));
  return propose(answer, "orders_cancel", { orderId: order.id, reason: texts.cancellationReason });
}

/**
 * Proposes invoice drafts for customers with completed orders, provided that the caller may bill.
 */
async function proposeInvoices(answer: Answer) {
  const { turn, known, texts, caller } = answer;
  // Checked before the lookup, so a caller without the permission sees no customers or sums.
  if (!hasPermission(caller, "fleetBilling")) return turn.say(texts.noBilling);
  const customers = known.billable();
  await turn.use("invoices_list_billable", {}, () => ({ customers }));
  const chosen = customers.slice(0, PLANNED);
  if (chosen.length === 0) return turn.say(texts.nothingToBill);
  // With 5 customers it names all 5 but prepares 3 drafts; a later question can bring up the rest.
  await turn.say(texts.proposeInvoices(chosen.length, customers.length));
  return propose(answer, "invoices_create_drafts", {
    invoices: chosen.map(({ preview }) => ({ previewId: preview.previewId })),
  });
}

/**
 * Shows all overdue invoices, then proposes reminders for those that can be reminded of now.
 */
async function proposeReminders(answer: Answer) {
  const { turn, known, texts, caller, question } = answer;
  if (!hasPermission(caller, "fleetBilling")) return turn.say(texts.noBilling);
  const invoices = known.overdue();
  await turn.use("invoices_list", { status: "overdue" }, () => ({ invoices }));
  if (invoices.length === 0) return turn.say(texts.nothingOverdue);
  const format = new Intl.NumberFormat(question.language, { style: "currency", currency: "EUR" });
  // Amounts are kept in whole cents and divided just for display: 12345 becomes 123.45 euros.
  const money = (cents: number) => format.format(cents / 100);
  // Adds up every overdue invoice, including those for which no reminder can be sent, so that it
  // agrees with the table.
  const sum = invoices.reduce((total, { openCents }) => total + openCents, 0);
  const rows = invoices.map(
    ({ number, customerName, openCents, daysOverdue }) =>
      `| **${number}** | ${customerName} | ${money(openCents)} | ${daysOverdue} |`,
  );
  const table = [texts.overdueHead, "|---|---|---|---|", ...rows].join("\n");
  const due = invoices.filter(({ canBeReminded }) => canBeReminded);
  await turn.say(
    `${texts.overdue(invoices.length, money(sum))}\n\n${table}\n\n${due.length > 0 ? texts.proposeReminders : texts.noneToRemind}`,
  );
  // An approval for an empty list would have nothing to carry out, so the answer ends with the
  // text.
  if (due.length === 0) return;
  return propose(answer, "invoices_send_reminder", { invoiceIds: due.map(({ invoiceId }) => invoiceId) });
}

/**
 * Needs one active connection of the organisation, no matter with which provider.
 */
async function searchMailbox({ backend, caller, turn, texts }: Answer) {
  const accounts = connectorAccounts(backend);
  const isConnected = CONNECTOR_PROVIDERS.some(
    (provider) => accounts.connectionOf(caller.organizationId, provider)?.status === "active",
  );
  if (isConnected) {
    await turn.use("mail_search", { query: "" }, () => ({ threads: [] }));
    return turn.say(texts.noMail);
  }
  // The list of chunks only grows, so its length makes an id that is not used twice in this turn.
  // The chunks are written by hand here because turn.use always ends in an output, and this call
  // has to end in an error.
  const toolCallId = `mail-${turn.chunks.length}`;
  turn.write({ type: "tool-input-available", toolCallId, toolName: "mail_search", input: { query: "" } });
  turn.write({ type: "tool-output-error", toolCallId, errorText: "dispatch_agent.connector_not_connected" });
  return turn.say(texts.mailboxMissing);
}

/**
 * Writes the known orders to a CSV file and offers it as the output of a tool.
 */
async function exportOrders({ backend, turn, known, texts }: Answer) {
  const rows = known
    .orders()
    .map((order) => [referenceOf(order), order.scheduledTime, order.pickup?.address, order.dropoff?.address]);
  // Encoded before the tool runs, since the file's size in bytes is part of the output.
  const bytes = Buffer.from(toCsv([texts.exportHead, ...rows]));
  await turn.use("files_run_code", {}, () => {
    const name = texts.exportName;
    // Stored inside the work, which runs after the pause, so an answer that is cut before then
    // leaves no file behind.
    const fileId = backend.storage.write({ fileName: name, contentType: "text/csv" }, bytes);
    return { files: [{ fileId, name, mediaType: "text/csv", sizeBytes: bytes.length }] };
  });
  await turn.say(texts.exported(rows.length));
}

async function showOrder(answer: Answer) {
  const { turn, known, texts } = answer;
  // With no order named or selected, the first known one is opened.
  const order = orderInQuestion(answer) ?? known.orders()[0];
  if (!order) return turn.say(texts.nothingToday);
  await turn.use("ui_open_order_detail", { orderId: order.id }, () => ({ opened: true, orderId: order.id }));
  await turn.say(texts.opened(referenceOf(order)));
}

/** Reads the mailbox and makes a draft of each order that it finds. */
async function prepareEmailOrders({ backend, caller, turn, texts }: Answer) {
  // The drafts are made first because the count is announced before the drafts themselves are
  // handed over.
  const result = draftsFromEmails(backend, caller);
  await turn.use("intake_list_emails", {}, () => ({ count: result.drafts.length }));
  await turn.say(texts.draftsRead(result.drafts.length));
  await turn.use("intake_prepare_drafts", {}, () => result);
}

/**
 * Whatever is neither a PDF nor an image is read as a table, so an unknown media type ends up here
 * too.
 */
const isTable = ({ mediaType }: AgentFile) => mediaType !== "application/pdf" && !mediaType.startsWith("image/");

/**
 * Shows the reading as a tool call and returns the rows, the head row included. A document has no
 * rows, so it gives an empty list and a row count of 0.
 */
async function readFile({ backend, turn }: Answer, file: AgentFile): Promise<string[][]> {
  const rows = isTable(file) ? readRows(backend, file) : [];
  const tool = isTable(file) ? "intake_read_spreadsheet_rows" : "intake_read_document";
  await turn.use(tool, { fileId: file.fileId }, () => ({ rowCount: rows.length }), 700);
  return rows;
}

/**
 * Splits the first row off as the heads. An empty table gives no heads and 0 rows instead of
 * failing.
 */
const describeFile = ({ turn, texts }: Answer, file: AgentFile, [heads = [], ...rows]: string[][]) =>
  turn.say(isTable(file) ? texts.readTable(file.filename, rows.length, heads) : texts.readFile(file.filename));

async function describeFiles(answer: Answer) {
  // One file after the other, so that the texts and tool calls of two files don't mix in the
  // message.
  for (const file of answer.question.files) await describeFile(answer, file, await readFile(answer, file));
}

/** Makes a draft of each order in the files. */
async function prepareFileOrders(answer: Answer, files: readonly AgentFile[]) {
  const { backend, caller, turn, texts, question } = answer;
  for (const file of files) {
    const rows = await readFile(answer, file);
    const result = isTable(file)
      ? draftsFromRows(backend, caller, file, rows)
      : draftsFromDocument(backend, caller, file);
    // No result means that no order was found. If the user wrote something, he is told so; a file
    // sent without words is described instead, since nobody asked for orders.
    if (result) {
      await turn.say(texts.draftsRead(result.drafts.length));
      await turn.use("intake_prepare_drafts", {}, () => result);
    } else if (question.text) await turn.say(texts.noOrderIn(file.filename));
    else await describeFile(answer, file, rows);
  }
}

/** Asks for an approval; in automatic mode it is done at once. */
async function propose({ backend, caller, turn, question, texts }: Answer, tool: string, input: object) {
  // The answer ends here with the request, and the decision arrives in a turn of its own.
  if (question.mode !== "automatic") return turn.askFor(tool, input);
  const toolCallId = `auto-${turn.chunks.length}`;
  turn.write({ type: "tool-input-available", toolCallId, toolName: tool, input });
  // Proposed and carried out at the same moment, so there is no waiting time in which a colleague
  // could have changed the order.
  await finishCall({ backend, caller, turn, texts }, { id: toolCallId, tool, input, proposedAt: backend.clock.now() });
}

/**
 * The part of an answer that is still there when the user decides later, without the question and
 * the knowledge.
 */
type Carrying = Pick<Answer, "backend" | "caller" | "turn" | "texts">;

/**
 * A proposal together with the id of its tool call, under which all results have to be written.
 */
type Call = Proposal & { id: string };

/**
 * Carries out a proposal and writes its result to the tool call that is already in the message.
 */
async function finishCall({ backend, caller, turn, texts }: Carrying, { id: toolCallId, ...proposal }: Call) {
  // Progress is written as preliminary output; each report replaces the one before, and the final
  // output replaces the last.
  const report = (output: object) =>
    turn.write({ type: "tool-output-available", toolCallId, output, preliminary: true });
  try {
    const output = await carryOut(backend, caller, proposal, report);
    turn.write({ type: "tool-output-available", toolCallId, output });
    // A stopped plan is a regular output and not an error, because its earlier steps may have been
    // done.
    const isStopped = (output as { status?: string }).status === "stopped";
    await turn.say(isStopped ? texts.stopped : texts.done);
  } catch (error) {
    // The error is given as a code with a fixed prefix, while the sentence for the user stays
    // general.
    turn.write({ type: "tool-output-error", toolCallId, errorText: `dispatch_agent.${failureCode(error)}` });
    await turn.say(texts.failed);
  }
}

/** Goes on after the user has decided. */
export async function answerDecision(
  backend: Backend,
  caller: Caller,
  turn: AgentTurn,
  { call, approved, language }: { call: Call; approved: boolean; language: "de" | "en" },
) {
  const texts = AGENT_TEXTS[language];
  if (approved) return finishCall({ backend, caller, turn, texts }, call);
  // The denied call stays in the message, marked as such, and nothing is carried out.
  turn.write({ type: "tool-output-denied", toolCallId: call.id });
  return turn.say(texts.denied);
}

/** The order that is named in the message, or else the one that the user has chosen. */
function orderInQuestion({ known, question }: Answer): Order | undefined {
  const text = question.text.toLowerCase();
  const orders = known.orders();
  // An order is recognised by its id, its internal reference or the last six characters of its id,
  // regardless of case. Names of up to three characters are skipped, since a reference like "12"
  // would also be found in "12 Uhr". A name in the text wins over the selection on the screen.
  return (
    orders.find(({ id, internalReference }) =>
      [id, internalReference, id.slice(-6)].some((name) => name.length > 3 && text.includes(name.toLowerCase())),
    ) ?? orders.find(({ id }) => id === question.context.selectedOrderId)
  );
}

/**
 * Gives an empty name when no partner has the order, so that the table falls through to the next
 * text.
 */
const partnerOf = (order: Order) => (isWithPartner(order) ? order.carrierEngagement?.carrierName : "");

/**
 * Takes what follows a postcode of five digits up to the next comma: "Hauptstraße 1, 50667 Köln,
 * Deutschland" gives "Köln". An address without one is returned whole, and a missing address gives
 * an empty text.
 */
const townOf = (address = ""): string => /\d{5}\s+([^,]+)/.exec(address)?.[1]?.trim() ?? address;
