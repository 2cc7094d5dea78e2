/*
 * Builds the gallery's chats as finished message lists and derives from them what the rest of the
 * fixture reads. The waiting chats each end in a call that asks for approval; the answered ones
 * hold only calls with an output or an error. agentFixture joins both groups, waiting ones first,
 * and splits them into messages by chat, list summaries and plan stops. The position in the joined
 * list decides a chat's age and whether it asks for attention, so moving an entry changes more
 * than the order on the screen.
 */
import { type AgentThreadList, type AgentThreadSummary, agentThreadListSchema } from "#sdk/agent";
import { type AgentMessage, messageText } from "../turns/agent-message";
import { type PlanStop, planRun } from "./approved-outputs";
import { deliveryNoteDraft, fixtureDraftId, sheetDrafts } from "./fixture-drafts";
import { FIXTURE_FILES } from "./fixture-files";
import { billableCustomers, invoicePreviews, overdueInvoices } from "./fixture-invoices";
import { FIXTURE_DRIVERS, fixtureOrders } from "./fixture-orders";
import type { FixtureSetting } from "./fixture-setting";
import { answered, asked, attached, awaited, failed, said, used } from "./message-parts";

/**
 * A chat before agentFixture takes it apart. The id ties the three results together: the summary,
 * the messages and, for a plan that breaks off, its stop.
 */
type FixtureThread = { id: string; title: string; messages: AgentMessage[]; planStop?: PlanStop };

/**
 * Taken by position, while the chats' sentences name Anton and Leyla outright. Reordering
 * FIXTURE_DRIVERS would put another driver's id behind those words.
 */
const [anton, leyla, jonas] = FIXTURE_DRIVERS;
/**
 * The last one is renamed because export is a reserved word and cannot name a variable.
 */
const { orders: ordersFile, deliveryNote, export: exportFile } = FIXTURE_FILES;

/** Chats that wait for an approval. */
function waitingThreads(setting: FixtureSetting): FixtureThread[] {
  // The parts of the setting used here have separate jobs: now dates the approvals, say picks the
  // language, and day gives the dates of schedules and payments.
  const { now, say, day } = setting;
  const orders = fixtureOrders(setting);
  // The cast tells the type checker that a first order exists, so first.id is read plainly. The
  // others may be undefined by their type and are read with a question mark, although the table
  // has five orders.
  const [first, second, third, fourth] = orders as [(typeof orders)[number], ...typeof orders];
  // The chat about two invoices takes the first two previews, and its question names Sonnfeld and
  // Kornblum. The order in which invoicePreviews returns them therefore has to fit that sentence.
  const previews = invoicePreviews(setting);
  // The payments chat uses the first two by position: the first is paid in full and carries no
  // amount, the second gets 1000 euros. The reminder chat takes them all.
  const invoices = overdueInvoices(setting);
  // A function and not a shared value, because each call draws a new toolCallId from the counter
  // behind used. One part placed in several chats would carry the same id in all of them.
  const overview = () => used("dispatch_get_snapshot", {}, { orders, drivers: FIXTURE_DRIVERS });
  // Called once for the reminders and once for the payments, each time with a fresh call id over
  // the same invoices.
  const overdue = () => used("invoices_list", { status: "overdue" }, { invoices });
  // Pairs the first four orders with drivers by index: RT-2041 goes to Anton, RT-2042 to Leyla,
  // RT-2043 to Jonas and RT-2044 to Leyla again. RT-2045 is left out, which matches the 4 orders
  // named in the plan summaries. Two plans share this array, so it must not be changed in place.
  const assignments = orders.slice(0, 4).map(({ id }, index) => ({
    tool: "orders_assign_driver",
    input: { orderId: id, driverId: [anton, leyla, jonas, leyla][index]?.id },
  }));
  // Makes a chat of one question, a snapshot of the orders and a dispatch_run_plan call that
  // waits. The summary serves both as the chat's title and as input of the plan. planStop is
  // spread in only if given, so a plan that runs through has no such key, and the last map in
  // agentFixture passes over it.
  const planned = (id: string, question: string, summary: string, steps: object[], planStop?: PlanStop) => ({
    id,
    title: summary,
    messages: [asked(said(question)), answered(overview(), awaited("dispatch_run_plan", { summary, steps }, now))],
    ...(planStop && { planStop }),
  });

  // An entry added here must end in an awaited call, since agentFixture gives every chat of this
  // list one pending approval without looking into its messages. The approvals take their expiry
  // from now, so the whole list belongs to one moment. The stops of two plans are not visible in
  // their messages; they take effect when the approval is answered and fixtureTransport runs the
  // plan.
  return [
    {
      id: "dispatch-ai-dev-assign",
      title: say("Driver for RT-2041", "Fahrer für RT-2041"),
      messages: [
        asked(said(say("Who should drive RT-2041 tomorrow?", "Wer fährt morgen RT-2041?"))),
        answered(
          used(
            "drivers_rank_for_order",
            { orderId: first.id },
            {
              order: first,
              candidates: [
                { ...anton, reasons: [say("free", "frei"), say("4 km away", "4 km entfernt")] },
                { ...leyla, reasons: [say("free from 9:00", "frei ab 9:00"), say("11 km away", "11 km entfernt")] },
                { ...jonas, reasons: [say("day off", "frei genommen"), say("2 km away", "2 km entfernt")] },
              ].map(({ id, name, reasons }) => ({ driverId: id, driverName: name, reasons })),
            },
          ),
          said(say(`**${anton.name}** is free and closest.`, `**${anton.name}** ist frei und am nächsten dran.`)),
          awaited(
            "orders_assign_driver",
            {
              orderId: first.id,
              driverId: anton.id,
              rationale: say(
                "Free all morning, 4 km from the pickup.",
                "Den ganzen Vormittag frei, 4 km zur Abholung.",
              ),
            },
            now,
          ),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-cancel",
      title: say("Cancel RT-2044", "RT-2044 stornieren"),
      messages: [
        asked(said(say("The customer called off RT-2044.", "Der Kunde hat RT-2044 abgesagt."))),
        answered(
          used("orders_search", { query: "RT-2044" }, { results: [fourth] }),
          awaited(
            "orders_cancel",
            { orderId: fourth?.id, reason: say("Called off by the customer", "Vom Kunden abgesagt") },
            now,
          ),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-driver-message",
      title: say("Message to Anton Weber", "Nachricht an Anton Weber"),
      messages: [
        asked(said(say("Tell Anton that the ramp is at the back.", "Sag Anton, dass die Rampe hinten ist."))),
        answered(
          used("drivers_search", { query: "Anton" }, { results: [anton] }),
          awaited(
            "messages_send_to_driver",
            {
              driverId: anton.id,
              orderId: first.id,
              message: say(
                "Hello Anton, the ramp is at the back of the yard.",
                "Hallo Anton, die Rampe ist hinten im Hof.",
              ),
            },
            now,
          ),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-customer-message",
      title: say("Delay at Sonnfeld Büromöbel", "Verspätung bei Sonnfeld Büromöbel"),
      messages: [
        asked(
          said(say("Tell Sonnfeld that we are 20 minutes late.", "Sag Sonnfeld, dass wir 20 Minuten später kommen.")),
        ),
        answered(
          used("orders_search", { query: "Sonnfeld" }, { results: [second] }),
          awaited(
            "messages_send_to_customer",
            {
              customerName: "Sonnfeld Büromöbel",
              recipient: "v••••••@sonnfeld.example",
              orderId: second?.id,
              includeTrackingLink: true,
              message: say(
                "Good morning, our driver arrives about 20 minutes later than planned.",
                "Guten Morgen, unser Fahrer kommt etwa 20 Minuten später als geplant.",
              ),
            },
            now,
          ),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-invoice-drafts",
      title: say("Invoice drafts for this month", "Rechnungsentwürfe für diesen Monat"),
      messages: [
        asked(said(say("Prepare this month's invoices.", "Bereite die Rechnungen für diesen Monat vor."))),
        answered(
          used("invoices_list_billable", {}, { customers: billableCustomers(setting) }),
          awaited("invoices_create_drafts", { invoices: previews.map(({ previewId }) => ({ previewId })) }, now),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-invoices",
      title: say("Issue and send two invoices", "Zwei Rechnungen ausstellen und senden"),
      messages: [
        asked(said(say("Bill Sonnfeld and Kornblum.", "Rechne Sonnfeld und Kornblum ab."))),
        answered(
          used("invoices_preview", {}, { invoices: previews.slice(0, 2) }),
          awaited(
            "invoices_issue_and_send",
            { invoices: previews.slice(0, 2).map(({ previewId }) => ({ previewId })), send: true },
            now,
          ),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-reminders",
      title: say("Overdue invoices", "Überfällige Rechnungen"),
      messages: [
        asked(said(say("Remind everybody who is overdue.", "Mahne alle, die überfällig sind."))),
        answered(
          overdue(),
          awaited("invoices_send_reminder", { invoiceIds: invoices.map(({ invoiceId }) => invoiceId) }, now),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-payments",
      title: say("Payments of yesterday", "Zahlungen von gestern"),
      messages: [
        asked(
          said(say("Talhof has paid in full, Kornblum 1,000 euros.", "Talhof hat alles bezahlt, Kornblum 1.000 Euro.")),
        ),
        answered(
          overdue(),
          awaited(
            "invoices_record_payment",
            {
              payments: [
                { invoiceId: invoices[0]?.invoiceId, paymentDate: day(-1) },
                { invoiceId: invoices[1]?.invoiceId, paymentDate: day(-1), amountEur: 1000, reference: "RE-2026-1052" },
              ],
            },
            now,
          ),
        ),
      ],
    },
    planned(
      "dispatch-ai-dev-plan",
      say("Distribute tomorrow's orders.", "Verteile die Aufträge von morgen."),
      say("Assign 4 orders", "4 Aufträge zuweisen"),
      assignments,
    ),
    planned(
      "dispatch-ai-dev-plan-blocked",
      say("Assign the open orders to whoever is free.", "Gib die offenen Aufträge denen, die frei sind."),
      say("Assign 4 orders to free drivers", "4 Aufträge freien Fahrern zuweisen"),
      assignments,
      {
        step: 3,
        error: "driver_blocked",
        nextStep: say("Choose another driver.", "Wählen Sie einen anderen Fahrer."),
      },
    ),
    planned(
      "dispatch-ai-dev-plan-unclear",
      say(
        "Move the first orders by an hour and give Leyla RT-2043.",
        "Schieb die ersten Aufträge um eine Stunde und gib Leyla RT-2043.",
      ),
      say("Change the schedule of tomorrow", "Zeitplan von morgen ändern"),
      [
        {
          tool: "orders_update_schedule",
          input: { orderId: first.id, scheduledTime: `${day(1)}T09:00`, estimatedDurationMin: 75 },
        },
        { tool: "orders_move_schedule", input: { orderId: second?.id, scheduledTime: `${day(1)}T10:30` } },
        { tool: "orders_assign_driver", input: { orderId: third?.id, driverId: leyla.id } },
        { tool: "orders_update_schedule", input: { orderId: fourth?.id, scheduledTime: `${day(1)}T14:15` } },
      ],
      {
        step: 3,
        error: "outcome_unknown",
        nextStep: say("Check the order.", "Prüfen Sie den Auftrag."),
        status: "unknown",
      },
    ),
    {
      id: "dispatch-ai-dev-create",
      title: say("Order SB-301", "Auftrag SB-301"),
      messages: [
        asked(
          attached(ordersFile),
          said(say("Create the first order of this sheet.", "Leg den ersten Auftrag der Liste an.")),
        ),
        answered(
          used("intake_prepare_drafts", {}, sheetDrafts(setting, ordersFile.filename)),
          awaited(
            "orders_create_from_draft",
            {
              draftId: fixtureDraftId(2),
              vehicleTypeId: "van",
              pricing: { kind: "agreed_price", agreedPriceCents: 18_500 },
            },
            now,
          ),
        ),
      ],
    },
  ];
}

/** Chats in which nothing is left to do. */
function answeredThreads(setting: FixtureSetting): FixtureThread[] {
  // No approval is created here, so now is not needed.
  const { say } = setting;
  const orders = fixtureOrders(setting);
  // Gives the first three orders to the three drivers, index by index. The slice ends at three
  // because a fourth order would find no driver at that index and carry an undefined driverId. The
  // const assertion keeps the tool's type the literal name and not just string.
  const steps = orders.slice(0, 3).map(({ id }, index) => ({
    tool: "orders_assign_driver" as const,
    input: { orderId: id, driverId: FIXTURE_DRIVERS[index]?.id },
  }));
  // Used as the chat's title and again as the summary in the plan's input, so the two cannot drift
  // apart.
  const planSummary = say("Assign 3 orders", "3 Aufträge zuweisen");
  // Makes one Markdown table row for each order. Cutting the first 11 characters removes the date
  // and the T: 2026-03-05T08:00 leaves 08:00. A date key of another length would spoil the time
  // column.
  const rows = orders.map(
    ({ reference, scheduledTime, pickupAddress, dropoffAddress }) =>
      `| ${reference} | ${scheduledTime.slice(11)} | ${pickupAddress} | ${dropoffAddress} |`,
  );
  // Entries here are counted as done, whatever their messages hold, so a call that waits belongs
  // in the other list. Some sentences state numbers that are computed elsewhere: five orders
  // without a driver, three with one. They have to be changed along with the order table or the
  // slice above. The finished plan takes its output from planRun without a stop, the same function
  // that plays a plan after its approval.
  return [
    {
      id: "dispatch-ai-dev-search",
      title: say("Every morning: open orders", "Jeden Morgen: offene Aufträge"),
      messages: [
        asked(said(say("Which orders have no driver tomorrow?", "Welche Aufträge haben morgen keinen Fahrer?"))),
        answered(
          used("dispatch_get_snapshot", {}, { orders, drivers: FIXTURE_DRIVERS }),
          used("orders_search", { state: "unassigned" }, { results: orders }),
          said(
            [
              say("Five orders have no driver yet:", "Fünf Aufträge haben noch keinen Fahrer:"),
              "",
              say("| Order | Time | Pickup | Drop-off |", "| Auftrag | Uhrzeit | Abholung | Lieferung |"),
              "|---|---|---|---|",
              ...rows,
            ].join("\n"),
          ),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-drafts",
      title: say("Orders from a sheet", "Aufträge aus einer Tabelle"),
      messages: [
        asked(attached(ordersFile), said(say("Turn these into orders.", "Mach daraus Aufträge."))),
        answered(
          used("intake_read_spreadsheet_rows", { fileId: ordersFile.fileId }, { rowCount: 3 }),
          said(say("I have prepared three orders.", "Ich habe drei Aufträge vorbereitet.")),
          used("intake_prepare_drafts", {}, sheetDrafts(setting, ordersFile.filename)),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-delivery-note",
      title: say("Round trip from a delivery note", "Rundfahrt aus einem Lieferschein"),
      messages: [
        asked(attached(deliveryNote)),
        answered(
          used("intake_read_document", { fileId: deliveryNote.fileId }, { pageCount: 1 }),
          said(say("One address is hard to read.", "Eine Adresse ist schwer zu lesen.")),
          used("intake_prepare_drafts", {}, deliveryNoteDraft(setting, deliveryNote.filename)),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-files",
      title: say("Tours of tomorrow as a file", "Touren von morgen als Datei"),
      messages: [
        asked(said(say("Give me tomorrow's tours as a CSV file.", "Gib mir die Touren von morgen als CSV-Datei."))),
        answered(
          used(
            "files_run_code",
            {},
            {
              files: [
                {
                  fileId: exportFile.fileId,
                  name: exportFile.filename,
                  mediaType: exportFile.mediaType,
                  sizeBytes: exportFile.sizeBytes,
                },
              ],
            },
          ),
          said(say("The file holds five tours.", "In der Datei stehen fünf Touren.")),
        ),
      ],
    },
    {
      id: "dispatch-ai-dev-mail",
      title: say("E-mail from Kornblum", "E-Mail von Kornblum"),
      messages: [
        asked(said(say("Find the e-mail from Kornblum.", "Such die E-Mail von Kornblum."))),
        answered(failed("mail_search", { query: "Kornblum" }, "dispatch_agent.connector_not_connected")),
      ],
    },
    {
      id: "dispatch-ai-dev-plan-done",
      title: planSummary,
      messages: [
        asked(said(say("Distribute today's orders.", "Verteile die Aufträge von heute."))),
        answered(
          used("dispatch_get_snapshot", {}, { orders, drivers: FIXTURE_DRIVERS }),
          used("dispatch_run_plan", { summary: planSummary, steps }, planRun(steps).result),
          said(say("All three have a driver.", "Alle drei haben einen Fahrer.")),
        ),
      ],
    },
  ];
}

const MINUTE_MS = 60_000;
/**
 * Thirty days, 2,592,000,000 milliseconds. It is only added to a date.
 */
const LIFETIME_MS = 30 * 24 * 60 * MINUTE_MS;
/** As the platform counts them. */
const ATTENTION_COUNT = 7;
/**
 * Has to equal the id of a chat above. If it matches none, no chat is pinned and no title counts
 * as customized.
 */
const PINNED_ID = "dispatch-ai-dev-search";

/**
 * One fixture feeds two consumers: createFixturePlatform reads the messages and threads,
 * fixtureTransport reads the plan stops. All of them find a chat by the same id.
 */
export type AgentFixture = {
  /**
   * Holds the complete messages of a chat, while the thread list has only a preview of them.
   */
  messages: Map<string, AgentMessage[]>;
  threads: AgentThreadList;
  /** Plans that do not come to their end, by their chat. */
  planStops: Map<string, PlanStop>;
};

/** The chats of the gallery. Who and what is in them is made up. */
export function agentFixture(setting: FixtureSetting): AgentFixture {
  const waiting = waitingThreads(setting);
  // The waiting chats must come first, because the index below is compared with their number.
  const all = [...waiting, ...answeredThreads(setting)];
  const ago = (minutes: number) => new Date(setting.now.getTime() - minutes * MINUTE_MS).toISOString();
  // Partial, because the summaries are completed or refused only by the schema at the end.
  const summaries = all.map(({ id, title, messages }, index): Partial<AgentThreadSummary> => {
    // With 12 waiting chats the indexes 0 to 11 get 1, and from 12 on it is 0.
    const attentionCount = index < waiting.length ? 1 : 0;
    // The chats get older down the list: index 0 was created 90 minutes ago and updated 20 minutes
    // ago, index 12 was created 210 and updated 80 minutes ago. The creation thus lies before the
    // update at any index. The preview is the latest message text that is not empty, so a last
    // message without text falls back to an earlier one.
    return {
      id,
      title,
      titleCustomized: id === PINNED_ID,
      pinned: id === PINNED_ID,
      executionMode: "ask",
      lastMessagePreview: messages.map(messageText).findLast(Boolean) ?? "",
      createdAt: ago(90 + 10 * index),
      updatedAt: ago(20 + 5 * index),
      expiresAt: new Date(setting.now.getTime() + LIFETIME_MS).toISOString(),
      hasUnreadResponse: false,
      pendingApprovalCount: attentionCount,
      attentionCount,
    };
  });
  // The parse throws if a summary does not fit the schema, so a broken fixture fails while it is
  // built. Chats without a stop yield an empty array and vanish from planStops; the const
  // assertion keeps each pair a tuple, as Map expects.
  return {
    messages: new Map(all.map(({ id, messages }) => [id, messages])),
    threads: agentThreadListSchema.parse({ threads: summaries, attentionCount: ATTENTION_COUNT }),
    planStops: new Map(all.flatMap(({ id, planStop }) => (planStop ? [[id, planStop] as const] : []))),
  };
}
