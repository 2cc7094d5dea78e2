/*
 * Checks the rules around the dashboard's window against small fakes, without starting Electron.
 * The first tests put origins, sender frames and addresses to the rules and compare what is let
 * through. The navigation and crash tests build their fakes on EventEmitter, emit the events that
 * Electron would send and then read the spies or lists which the code under test has filled. The
 * crash tests also run on fake timers, so waiting a minute costs no real time.
 */
import { EventEmitter } from "node:events";
import type { BrowserWindow } from "electron";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { createSenderCheck, type SenderOf } from "#shell/channels";
import { HOST_TEXTS } from "#shell/texts";
import { buildContextMenuTemplate, type ContextMenuTarget } from "./context-menu";
import { attachCrashRecovery } from "./crash-recovery";
import { guardNavigation } from "./navigation";
import { isPermissionGranted } from "./permissions";

/**
 * Origins are written without a trailing slash, while the cases below pass full addresses too. The
 * rules therefore have to reduce an address to its origin before they look it up here.
 */
const rendererOrigins = new Set(["trovela-dashboard://app"]);
const page = "trovela-dashboard://app/de/orders";

// A permission needs every known origin to be one of the renderer's: a single foreign one refuses
// it, wherever it stands in the list. An undefined entry is passed over beside known origins, but
// a list with nothing else is refused.
describe("permission", () => {
  it.each([
    { permission: "clipboard-sanitized-write", origins: ["trovela-dashboard://app/", page, undefined], granted: true },
    { permission: "clipboard-sanitized-write", origins: [page, "https://maps.trovela.example"], granted: false },
    { permission: "fullscreen", origins: ["https://js.stripe.com", page], granted: false },
    { permission: "fullscreen", origins: [undefined], granted: false },
    { permission: "media", origins: [page], granted: false },
    { permission: "loopback-network", origins: [page], granted: false },
    { permission: "loopback-network", origins: [page], development: true, granted: true },
  ])("$permission from $origins: $granted", ({ permission, origins, development = false, granted }) => {
    expect(isPermissionGranted(permission, origins, { rendererOrigins, development })).toBe(granted);
  });
});

it("hears only the window's own page", () => {
  const contents = {};
  const window = { isDestroyed: () => false, webContents: contents };
  const assertSender = createSenderCheck({ window: window as BrowserWindow, rendererOrigins });
  // Returns a function instead of calling at once, because expect can only catch an exception from
  // a function it runs itself.
  const message = (sender: object, senderFrame: object | null) => () =>
    assertSender({ sender, senderFrame } as SenderOf);
  const frame = { parent: null, url: page };
  expect(message(contents, frame)).not.toThrow();
  // The sender is compared by identity: this empty object looks just like contents, yet it is
  // refused.
  expect(message({}, frame)).toThrow("not trusted");
  // Any parent marks the frame as embedded, so even the right address in the right window does not
  // help it.
  expect(message(contents, { ...frame, parent: {} })).toThrow("not trusted");
  expect(message(contents, { ...frame, url: "https://dashboard.trovela.example/" })).toThrow("not trusted");
  // The scheme is the same and only the host differs, so comparing schemes alone would not pass
  // this test.
  expect(message(contents, { ...frame, url: "trovela-dashboard://gateway-worker/" })).toThrow("not trusted");
  // Electron gives null for the sender's frame once that frame has navigated or is gone. The check
  // must refuse this in its own words, not fail while reading a property of null.
  expect(message(contents, null)).toThrow("not trusted");
});

it("stays on the dashboard's pages and tells where it is", () => {
  // Returns undefined until guardNavigation puts its own handler here, so a missing registration
  // fails the comparison with the deny answer below.
  let openWindow: (details: { url: string }) => unknown = () => undefined;
  const contents = Object.assign(new EventEmitter(), {
    setWindowOpenHandler: (handler: typeof openWindow) => {
      openWindow = handler;
    },
  });
  const outside: string[] = [];
  const routes: string[] = [];
  guardNavigation(contents as never, {
    rendererOrigins,
    openOutside: (url) => outside.push(url),
    onRouteChange: (route) => routes.push(route),
  });
  // Tells whether a navigation was let through. Emitting runs the listeners synchronously, so the
  // calls of preventDefault can be counted right after it.
  const visit = (url: string) => {
    const details = { url, preventDefault: vi.fn() };
    contents.emit("will-navigate", details);
    return details.preventDefault.mock.calls.length === 0;
  };
  expect(visit(page)).toBe(true);
  expect(visit("https://evil.example/")).toBe(false);
  expect(visit("trovela-dashboard://gateway-worker/")).toBe(false);
  expect(openWindow({ url: "https://www.trovela.example/" })).toEqual({ action: "deny" });
  // Each refused address is handed on once and in order, and the permitted page is absent. The
  // guard also passes on the refused address with the app's own scheme, so openOutside must be
  // ready for more than web addresses.
  expect(outside).toEqual([
    "https://evil.example/",
    "trovela-dashboard://gateway-worker/",
    "https://www.trovela.example/",
  ]);

  contents.emit("did-navigate", {}, `${page}?orderId=1`);
  // The last argument tells whether the main frame moved. The next event carries false, and its
  // address must not show up among the routes.
  contents.emit("did-navigate-in-page", {}, "trovela-dashboard://app/de/inbox", true);
  contents.emit("did-navigate-in-page", {}, "trovela-dashboard://app/de/frame", false);
  // A route is the path with its query and without the origin, so "?orderId=1" survives.
  expect(routes).toEqual(["/de/orders?orderId=1", "/de/inbox"]);
});

describe("context menu", () => {
  // The flags allow copying although nothing is selected, so the flag alone must not bring up
  // "Copy". Pasting is not allowed, yet the field cases still expect "Paste": the flag does not
  // take the item off the list.
  const plain = {
    dictionarySuggestions: [],
    editFlags: { canCut: true, canCopy: true, canPaste: false, canSelectAll: true },
    hasImageContents: false,
    isEditable: false,
    linkURL: "",
    mediaType: "none",
    misspelledWord: "",
    selectionText: "",
  } as unknown as ContextMenuTarget;
  const actions = {
    replaceMisspelling: vi.fn(),
    addToDictionary: vi.fn(),
    // Null stands for a link that may not be opened. Such a link gets neither the item to open it
    // nor the one to copy it, as the last case shows.
    normalizeLink: (url: string) => (url.includes("trovela") ? url : null),
    openLink: vi.fn(),
    copyLink: vi.fn(),
    copyImage: vi.fn(),
  };
  // A selection of one blank counts as none. Of the six suggestions only the first five appear,
  // and separators stand between groups, never at an end.
  it.each<{ name: string; target: Partial<ContextMenuTarget>; items: string }>([
    { name: "nothing", target: { selectionText: " " }, items: "" },
    { name: "selection", target: { selectionText: "order" }, items: "Copy" },
    {
      name: "misspelled word in a field",
      target: { isEditable: true, misspelledWord: "ordr", dictionarySuggestions: ["a", "b", "c", "d", "e", "f"] },
      items: "a,b,c,d,e,Add to Dictionary,-,Cut,Copy,Paste,-,Select All",
    },
    {
      name: "unknown word without suggestions",
      target: { isEditable: true, misspelledWord: "qqq" },
      items: "No Spelling Suggestions,Add to Dictionary,-,Cut,Copy,Paste,-,Select All",
    },
    {
      name: "picture in a link",
      target: { linkURL: "https://www.trovela.example/", mediaType: "image", hasImageContents: true },
      items: "Open Link in Browser,Copy Link,-,Copy Image",
    },
    { name: "link that may not be opened", target: { linkURL: "https://evil.example/" }, items: "" },
  ])("$name", ({ target, items }) => {
    const template = buildContextMenuTemplate({ ...plain, ...target }, HOST_TEXTS.en, actions);
    // Separators become "-" and labels are joined by commas, so one string checks both content and
    // order. An empty template gives the empty string.
    expect(template.map(({ label, type }) => (type === "separator" ? "-" : label)).join()).toBe(items);
  });
});

describe("crashed page", () => {
  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, "error").mockImplementation(() => undefined);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  function openWindow() {
    const webContents = Object.assign(new EventEmitter(), {
      reload: vi.fn(),
      isCrashed: () => false,
      forcefullyCrashRenderer: vi.fn(),
    });
    const window = Object.assign(new EventEmitter(), { isDestroyed: () => false, webContents });
    const app = { name: "Trovela Dashboard", quit: vi.fn() };
    const dialog = { showMessageBox: vi.fn(async () => ({ response: 0, checkboxChecked: false })) };
    attachCrashRecovery({ window: window as unknown as BrowserWindow, texts: HOST_TEXTS.en, app, dialog });
    // Advancing by 0 ms runs what is already due and lets pending promises settle, so the answer
    // of the box has been acted on when this returns.
    const crash = async (reason = "crashed") => {
      webContents.emit("render-process-gone", {}, { reason, exitCode: 5 });
      await vi.advanceTimersByTimeAsync(0);
    };
    return { window, webContents, app, dialog, crash };
  }

  it("comes back twice by itself, then asks", async () => {
    const { webContents, app, dialog, crash } = openWindow();
    // A clean exit is no crash: it causes no reload and uses up neither of the two automatic ones.
    await crash("clean-exit");
    expect(webContents.reload).not.toHaveBeenCalled();
    await crash();
    await crash();
    expect(webContents.reload).toHaveBeenCalledTimes(2);
    expect(dialog.showMessageBox).not.toHaveBeenCalled();
    // Holds for the next box only, and the answer 1 quits. Later boxes get the 0 from openWindow
    // again.
    dialog.showMessageBox.mockResolvedValueOnce({ response: 1, checkboxChecked: false });
    await crash();
    expect(app.quit).toHaveBeenCalledOnce();
    expect(webContents.reload).toHaveBeenCalledTimes(2);
    await vi.advanceTimersByTimeAsync(60_000);
    await crash();
    expect(webContents.reload).toHaveBeenCalledTimes(3);
  });

  it("shows one box at a time and ends a page that hangs", async () => {
    const { window, webContents, dialog } = openWindow();
    // Both events arrive before the promise of the first box can settle, so the second one meets a
    // box that is still open.
    window.emit("unresponsive");
    window.emit("unresponsive");
    await vi.advanceTimersByTimeAsync(0);
    expect(dialog.showMessageBox).toHaveBeenCalledOnce();
    expect(webContents.forcefullyCrashRenderer).toHaveBeenCalledOnce();
  });
});
