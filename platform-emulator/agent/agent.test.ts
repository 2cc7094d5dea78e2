/*
 * Tests the dispatch agent over HTTP against a running platform: approvals, stopped answers and
 * orders made from files. A single platform is started for all tests, so changed orders and the
 * advanced clock carry over from one test to the next. Each test signs somebody in, posts messages
 * to a thread of its own and reads the answer as chunks. To approve something it sends back the
 * binding that came with the proposal.
 */
import { create } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { DEFAULT_AGENT_SURFACE_CONTEXT as uiContext } from "#sdk/agent";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierEngagementSchema,
  CarrierEngagementState,
  OrderOrigin,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import { type Platform, startPlatform } from "../index";
import { serviceToken, signInOnDesktop, transportFor } from "../testing/sign-in";

/**
 * The segment after this path is the id of the thread, chosen by the test, such as "plan" or
 * "late".
 */
const THREADS = "/api/fleet/dispatch-agent/threads";
/**
 * Names just the fields that the tests read; the chunks carry more.
 */
type Chunk = {
  type: string;
  toolName?: string;
  data?: { approvalId: string; argumentsHash: string };
  input?: { steps: { input: { orderId: string; driverId: string } }[] };
  output?: object;
};

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

/**
 * Signs in once and returns a function that sends requests with that token. Without a body,
 * JSON.stringify gives undefined and the request goes out empty.
 */
async function callerFor(email: string) {
  const { access_token: token } = await serviceToken(platform, await signInOnDesktop(platform, email));
  return (method: string, path: string, body?: unknown, signal?: AbortSignal) =>
    fetch(platform.origin + path, {
      method,
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json", "accept-language": "en" },
      body: JSON.stringify(body),
      signal,
    });
}

/**
 * Waits for the end of the answer. The closing "[DONE]" event is not JSON and is dropped, because
 * it lacks the brace that the filter asks for.
 */
const chunksOf = async (response: Response): Promise<Chunk[]> =>
  (await response.text())
    .split("\n\n")
    .filter((line) => line.startsWith("data: {"))
    .map((line) => JSON.parse(line.slice("data: ".length)));

it("carries out an approved plan once, however often the answer is sent", async () => {
  // Takes the two earliest orders that are still free. They come first in time, so they would be
  // the first candidates for a plan, and each is then given a state that the plan has to judge.
  const [onTour, declined] = platform.store.orders
    .list("org-rheinland")
    .filter(({ status, scheduledTime, ...order }) => {
      const isFree = !order.assignment && !order.tourId && !order.carrierEngagement;
      return status === OrderStatus.PENDING && order.origin !== OrderOrigin.MARKETPLACE && scheduledTime && isFree;
    })
    .sort((one, other) => one.scheduledTime.localeCompare(other.scheduledTime));
  // An order on a tour counts as taken and must stay out of the plan.
  if (onTour) onTour.tourId = "planned";
  const state = CarrierEngagementState.DECLINED;
  // A partner who declined leaves the order open, so it must still be planned.
  if (declined) declined.carrierEngagement = create(CarrierEngagementSchema, { state });

  const tobias = await callerFor("tobias.arndt@trovela.example");
  const turns = `${THREADS}/plan/turns`;
  const message = { kind: "message", clientTurnId: "m1", text: "Assign drivers to the open orders", uiContext };
  const answer = await chunksOf(await tobias("POST", turns, message));
  const binding = answer.find(({ type }) => type === "data-approval-binding")?.data;
  expect(answer.map(({ toolName }) => toolName)).toContain("dispatch_run_plan");
  expect(await (await tobias("GET", THREADS)).json()).toMatchObject({
    threads: [{ id: "plan", pendingApprovalCount: 1, attentionCount: 1 }],
  });

  const assigned = () => platform.store.orders.list("org-rheinland").filter(({ assignment }) => assignment).length;
  const before = assigned();
  // The binding brings the approval id and the hash. Setting expiresAt to undefined removes it
  // from the JSON.
  const approval = { kind: "approval", ...binding, expiresAt: undefined, approved: true, uiContext };
  // A wrong hash is refused without using up the approval, as the right one succeeds right after
  // it.
  expect((await tobias("POST", turns, { ...approval, argumentsHash: "0".repeat(64) })).status).toBe(409);
  // Two equal approvals at the same time must share one run, so both hear the same chunks.
  const [first, second] = await Promise.all([1, 2].map(async () => chunksOf(await tobias("POST", turns, approval))));
  expect(first?.at(-1)?.type).toBe("finish");
  expect(second).toEqual(first);
  // Sent again after the end, the approval replays the stored answer and does not run the plan a
  // second time.
  expect(await chunksOf(await tobias("POST", turns, approval))).toEqual(first);
  // Three steps in the plan make three more assigned orders, although the approval was accepted
  // three times.
  expect(assigned()).toBe(before + 3);
  const plan = answer.find(({ toolName }) => toolName === "dispatch_run_plan")?.input;
  const planned = plan?.steps.map(({ input }) => input.orderId);
  expect(planned).toContain(declined?.id);
  expect(planned).not.toContain(onTour?.id);
  // The chosen driver's vehicle must be of the type that the order asks for.
  for (const { input } of plan?.steps ?? []) {
    const { vehicleTypeId, assignment } = platform.store.orders.get(input.orderId) ?? {};
    const vehicle = platform.store.fleetVehicles.get(assignment?.fleetVehicleId ?? "");
    expect(vehicle?.vehicleTypeId).toBe(vehicleTypeId);
  }
  // The opposite decision on a used approval is a conflict, not a repetition.
  const refused = await tobias("POST", turns, { ...approval, approved: false });
  expect(await refused.json()).toMatchObject({ code: "dispatch_agent_approval_replayed" });

  const sabine = await callerFor("sabine.kessler@trovela.example");
  // Somebody else's thread looks as if it did not exist, while a driver is refused the agent
  // altogether.
  expect((await sabine("GET", `${THREADS}/plan`)).status).toBe(404);
  const driver = await callerFor("anton.weber@trovela.example");
  expect((await driver("GET", THREADS)).status).toBe(403);
});

it("leaves an order to the driver whom a colleague has chosen since the proposal", async () => {
  const tobias = await callerFor("tobias.arndt@trovela.example");
  const turns = `${THREADS}/late/turns`;
  const message = { kind: "message", clientTurnId: "m1", text: "Assign drivers to the open orders", uiContext };
  const answer = await chunksOf(await tobias("POST", turns, message));
  const plan = answer.find(({ toolName }) => toolName === "dispatch_run_plan")?.input;
  const { orderId: id = "", driverId } = plan?.steps[0]?.input ?? {};
  // Moves the clock on, so that the colleague's assignment is later than the proposal.
  platform.clock.advance(60_000);
  const orders = createClient(OrderService, await transportFor(platform, "renate.fuchs@trovela.example"));
  // Any driver but the proposed one will do, since the test is about who decided last.
  const other = platform.store.driverStates.list("org-rheinland").find((state) => state.driverId !== driverId);
  await orders.assignInternalOrder({ id, assignment: { driverUserId: other?.driverId } });
  const binding = answer.find(({ type }) => type === "data-approval-binding")?.data;
  const approval = { kind: "approval", ...binding, expiresAt: undefined, approved: true, uiContext };
  const outputs = (await chunksOf(await tobias("POST", turns, approval))).flatMap(({ output }) => output ?? []);
  // The last output is the final one, after the preliminary reports. The first step fails because
  // its order has changed, and the plan stops there; the empty objects merely require that the
  // other two steps are listed.
  expect(outputs.at(-1)).toMatchObject({
    status: "stopped",
    steps: [{ status: "failed", error: "order_changed" }, {}, {}],
  });
  expect(platform.store.orders.get(id)?.assignment?.driverUserId).toBe(other?.driverId);
});

it("keeps what was said until the user stopped it, and refuses what came too late", async () => {
  const sabine = await callerFor("sabine.kessler@trovela.example");
  const turns = `${THREADS}/stopped/turns`;
  const message = { kind: "message", clientTurnId: "m1", text: "Which orders are due today?", uiContext };
  const stop = new AbortController();
  const begun = await sabine("POST", turns, message, stop.signal);
  // Reading one piece makes sure that the answer has begun before the next request is sent.
  await begun.body?.getReader().read();
  // While an answer is running, the thread takes no second message.
  expect((await sabine("POST", turns, { ...message, clientTurnId: "m2" })).status).toBe(409);
  // Closing the connection removes the only listener, which cuts the answer at its next pause.
  stop.abort();

  const invoices = { ...message, clientTurnId: "m3", text: "Prepare my invoices" };
  let answer = await sabine("POST", turns, invoices);
  // The platform learns of the closed connection a little later, so the message is repeated until
  // the thread is free again.
  while (answer.status === 409) answer = await sabine("POST", turns, invoices);
  const stored = await (await sabine("GET", `${THREADS}/stopped`)).json();
  // The half answer stays in the thread, between the message it belongs to and the next one.
  expect(stored).toMatchObject({ messages: [{ id: "m1" }, { role: "assistant" }, { id: "m3" }, {}] });
  const binding = (await chunksOf(answer)).find(({ type }) => type === "data-approval-binding")?.data;
  // Eleven minutes are one more than an approval lasts.
  platform.clock.advance(11 * 60_000);
  const late = await (await callerFor("sabine.kessler@trovela.example"))("POST", turns, {
    kind: "approval",
    ...binding,
    expiresAt: undefined,
    approved: true,
    uiContext,
  });
  expect(await late.json()).toMatchObject({ code: "dispatch_agent_approval_expired" });
});

it("makes orders of a file, also when it is asked to only afterwards", async () => {
  const tobias = await callerFor("tobias.arndt@trovela.example");
  const thread = `${THREADS}/file`;
  const bytes = Buffer.from("Von;Nach;Telefon\nEmdener Straße 9, Köln;Bahnhofstraße 3, Bonn;0221 5550118\n");
  // The size is that of the encoded bytes, not of the characters: "ß" counts as two in UTF-8.
  const announced = { filename: "liste.csv", mediaType: "text/csv", sizeBytes: bytes.length };
  const { file, upload } = (await (await tobias("POST", `${thread}/files`, announced)).json()) as {
    file: { fileId: string };
    upload: { url: string; headers: Record<string, string> };
  };
  // A file is announced, uploaded and completed, in this order, before a message can refer to it.
  await fetch(upload.url, { method: "PUT", body: bytes, headers: upload.headers });
  await tobias("POST", `${thread}/files/${file.fileId}/complete`);

  // Returns the names of the tools used, in the order of their calls.
  const ask = async (clientTurnId: string, text: string, fileIds?: string[]) => {
    const message = { kind: "message", clientTurnId, text, fileIds, uiContext };
    return (await chunksOf(await tobias("POST", `${thread}/turns`, message))).flatMap(({ toolName }) => toolName ?? []);
  };
  const reading = "intake_read_spreadsheet_rows";
  expect(await ask("m1", "What is in this file?", [file.fileId])).toEqual([reading]);
  expect(await ask("m2", "Which orders are due today?")).toContain("orders_list_urgent");
  // No file id is sent here. The file of the first message still counts, although another question
  // came in between.
  expect(await ask("m3", "Create the orders from it")).toEqual([reading, "intake_prepare_drafts"]);
});
