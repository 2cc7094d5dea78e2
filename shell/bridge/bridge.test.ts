/*
 * Drives the page's bridge without Electron: a fake invoke records each message and gives one
 * fixed answer, a map holds the subscribed listeners, and a real Node message channel stands in
 * for the streams. Tests call the bridge as a page would, then look at what reached the host's
 * side, or push host events through the map and look at what the page hears.
 */
import { MessageChannel } from "node:worker_threads";
import { describe, expect, it, vi } from "vitest";
import { type BridgeAnswer, DESKTOP_IPC_CHANNELS as CHANNELS } from "#sdk/bridge";
import { createDesktopBridge } from "./create-bridge";
import type { PagePort } from "./port-handles";

function openBridge({ answer = { ok: true, value: null } as BridgeAnswer, platform = "linux" } = {}) {
  const sent: unknown[][] = [];
  const listeners = new Map<string, (payload: unknown) => void>();
  const { port1, port2 } = new MessageChannel();
  const fromPage: unknown[] = [];
  const bridge = createDesktopBridge({
    // Channel and arguments are recorded together, so an empty list proves that a check failed
    // before anything was sent.
    invoke: async (...message) => {
      sent.push(message);
      return answer;
    },
    openPort: () => port1 as unknown as PagePort,
    subscribe(channel, listener) {
      listeners.set(channel, listener);
      // Unsubscribing deletes the map entry, which lets a test count the listeners left over.
      return () => listeners.delete(channel);
    },
    processArguments: ["node", "--trovela-phone-challenge-origin=https://api.trovela.example"],
    platform,
  });
  port2.on("message", (frame) => fromPage.push(frame));
  return {
    bridge,
    sent,
    listeners,
    hostPort: port2,
    // Waits for exactly this many frames, then closes the channel. Call it last, since nothing
    // passes through the port afterwards.
    async heardFromPage(count: number) {
      await vi.waitFor(() => expect(fromPage).toHaveLength(count));
      port2.close();
      return fromPage;
    },
  };
}

const tooMuchCredit = "Stream credit must be between 1 byte and 1 MiB";

it("gives a page ten members, the platform's name and the API origin", () => {
  const { bridge } = openBridge({ platform: "freebsd" });
  expect(Object.keys(bridge)).toEqual(
    "auth clipboard files gateway network native platform shell storage updates".split(" "),
  );
  // Any platform other than darwin and win32 is reported as linux.
  expect(bridge.platform).toBe("linux");
  expect(bridge.auth.phoneOtpChallengeOrigin).toBe("https://api.trovela.example");
});

it("lets a page ask for bytes within bounds, and hears what came before it listened", async () => {
  const { bridge, hostPort, heardFromPage } = openBridge();
  const stream = await bridge.network.open({ destination: "api", method: "GET", path: "/" });
  hostPort.postMessage({ type: "end" });
  // Zero, a fraction and one byte above 1,048,576 each throw before posting, which is why only two
  // frames arrive at the end.
  for (const bytes of [0, 1.5, 1_048_577]) expect(() => stream.credit(bytes)).toThrow(tooMuchCredit);
  stream.credit(1_048_576);
  stream.cancel();
  const frames: unknown[] = [];
  // Gives the end frame a turn of the event loop to arrive while nobody listens. Had the port been
  // started when the stream was opened, the frame would be lost here.
  await new Promise((resolve) => setImmediate(resolve));
  stream.onMessage((frame) => frames.push(frame));
  await vi.waitFor(() => expect(frames).toEqual([{ type: "end" }]));
  expect(await heardFromPage(2)).toEqual([{ type: "credit", bytes: 1_048_576 }, { type: "cancel" }]);
});

it("sends gateway texts of up to 256 KiB", async () => {
  const { bridge, heardFromPage } = openBridge();
  const gateway = await bridge.gateway.open({ protocols: [] });
  expect(() => gateway.send("a".repeat(262_145))).toThrow("Gateway frame is invalid or too large");
  // The limit counts UTF-8 bytes, not characters: 131,073 letters of two bytes each make 262,146,
  // two above the limit.
  expect(() => gateway.send("ü".repeat(131_073))).toThrow("Gateway frame is invalid or too large");
  gateway.send("a".repeat(262_144));
  gateway.close(1000, "done");
  expect(await heardFromPage(2)).toHaveLength(2);
});

describe("a value that the host would refuse", () => {
  // All rows share this bridge, so a message sent by one row would also fail those after it.
  const { bridge, sent } = openBridge();
  const { native, storage, clipboard } = bridge;
  const notification = { id: "n", title: "t", body: "b" };
  it.each([
    { name: "badge", fails: "Desktop badge count is invalid", call: () => native.setBadgeCount(-1) },
    {
      name: "notification",
      fails: "Desktop notification is invalid",
      // The casts to never get a wrong shape past the compiler, as untyped page code could.
      call: () => native.showNotification({ ...notification, icon: "x" } as never),
    },
    {
      name: "notification title",
      fails: "Desktop notification title is invalid",
      call: () => native.showNotification({ ...notification, title: "" }),
    },
    {
      name: "notification target",
      fails: "Desktop navigation target is invalid",
      call: () => native.showNotification({ ...notification, target: { type: "order", orderId: "1", x: 1 } as never }),
    },
    { name: "storage key", fails: "Desktop storage key is invalid", call: () => storage.get("", 0) },
    { name: "epoch", fails: "Desktop session epoch is invalid", call: () => storage.set("k", "v", 0.5) },
    { name: "clipboard", fails: "Desktop clipboard text is invalid", call: () => clipboard.writeText(1 as never) },
  ])("never leaves the page: $name", async ({ call, fails }) => {
    // The call has to return a rejected promise; a check that threw synchronously would fail the
    // test before expect saw it.
    await expect(call()).rejects.toThrow(fails);
    expect(sent).toEqual([]);
  });
});

it("rejects with the host's own message and leaves no listener behind", async () => {
  const { bridge, listeners } = openBridge({ answer: { ok: false, message: "Desktop bridge sender is not trusted" } });
  // The anchored pattern makes sure that no prefix is put around the host's text.
  await expect(bridge.native.navigationReady(vi.fn())).rejects.toThrow(/^Desktop bridge sender is not trusted$/);
  expect(listeners.size).toBe(0);
});

describe("update status", () => {
  const status = { currentVersion: "1.0.0", phase: "idle", required: false };
  it.each([
    { name: "whole", value: status, valid: true },
    { name: "a fourth field", value: { ...status, url: "x" }, valid: false },
    { name: "an unknown phase", value: { ...status, phase: "installing" }, valid: false },
    { name: "no version", value: { ...status, currentVersion: "newest" }, valid: false },
    { name: "a list", value: [status], valid: false },
  ])("$name", async ({ value, valid }) => {
    const { bridge, listeners } = openBridge({ answer: { ok: true, value } });
    const listener = vi.fn();
    bridge.updates.onStatusChanged(listener);
    // Pushed and requested statuses go through the same check, so each row tries its value both
    // ways.
    const push = () => listeners.get(CHANNELS.updateStatusChanged)?.(value);
    if (valid) {
      push();
      expect(await bridge.updates.getStatus()).toEqual(status);
      expect(listener).toHaveBeenCalledWith(status);
    } else {
      // The check runs inside the subscribed callback, so the error surfaces to whoever delivers
      // the event and the page's listener is not called.
      expect(push).toThrow("Desktop update status is invalid");
      await expect(bridge.updates.getStatus()).rejects.toThrow("Desktop update status is invalid");
      expect(listener).not.toHaveBeenCalled();
    }
  });
});

it("accepts missions with and without a participation", async () => {
  const { bridge, listeners } = openBridge();
  const places: unknown[] = [];
  await bridge.native.navigationReady((target) => places.push(target));
  // The optional call does nothing without a subscription; the count of two at the end shows that
  // there was one.
  const open = (target: unknown) => listeners.get(CHANNELS.nativeNavigationRequested)?.(target);
  open({ type: "mission", campaignId: "c1" });
  open({ type: "mission", campaignId: "c1", participationId: "p1" });
  expect(() => open({ type: "mission", campaignId: "c1", other: "x" })).toThrow();
  expect(() => open({ type: "section", section: "help" })).toThrow();
  expect(places).toHaveLength(2);
});
