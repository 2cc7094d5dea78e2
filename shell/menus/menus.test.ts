/*
 * Checks the order and labels of the menus on Linux and macOS, where the section items lead, and
 * how the update item follows its phase. The menu tests go through menuOf, which builds a real
 * template from the English texts, and outline, which reduces a menu to a list of strings. No
 * Electron runs: templates are plain data, and the tests call the click functions themselves.
 */
import type { MenuItemConstructorOptions } from "electron";
import { describe, expect, it, vi } from "vitest";
import type { UpdatePhase } from "#sdk/bridge";
import { HOST_TEXTS } from "#shell/texts";
import { buildApplicationMenuTemplate, type PreferenceView } from "./application-menu";
import { buildDockMenuItems, buildJumpListTasks } from "./launcher-items";
import { buildUpdateMenuItem } from "./update-item";

/**
 * The tests share these spies and this file does not reset them, so a click added to an earlier
 * test would show up in the navigation test's list of calls.
 */
const actions = {
  navigate: vi.fn(),
  goBack: vi.fn(),
  goForward: vi.fn(),
  openHelpCenter: vi.fn(),
  openReleaseNotes: vi.fn(),
  setOpenAtLogin: vi.fn(),
  setKeepRunningInBackground: vi.fn(),
};

/**
 * The update item is a bare label here, which shows where it lands; its real states have their own
 * test below.
 */
function menuOf(platform: NodeJS.Platform, preferences: PreferenceView, development = false) {
  const template = buildApplicationMenuTemplate({
    actions,
    appName: "Trovela Dashboard",
    texts: HOST_TEXTS.en,
    development,
    platform,
    preferences,
    updateItem: { label: "(update)" },
  });
  return template.map(({ label, submenu }) => ({ label, items: submenu as MenuItemConstructorOptions[] }));
}

/**
 * An item without a label appears by its role, which is how toggleDevTools can be found.
 */
const outline = (items: MenuItemConstructorOptions[] = []) =>
  items.map(({ label, role, type }) => (type === "separator" ? "-" : (label ?? role)));

describe("menu bar", () => {
  it("has the settings and the quit item in the File menu on Linux", () => {
    // With openAtLogin null there is no login item, so the background item stands alone between
    // its separators.
    const menus = menuOf("linux", { openAtLogin: null, keepRunningInBackground: true });
    expect(menus.map((menu) => menu.label)).toEqual(["&File", "Edit", "&View", "Go", "Window", "Help"]);
    const keep = "Keep Running in Background";
    expect(outline(menus[0]?.items)).toEqual(["New Order", "-", "Settings…", "-", keep, "-", "Exit"]);
    expect(outline(menus[5]?.items)).toEqual([
      "Help Center",
      "Release Notes",
      "-",
      "(update)",
      "About Trovela Dashboard",
    ]);
  });

  it("begins with the application's own menu on macOS", () => {
    // The last argument turns development on, which the check for toggleDevTools needs. The
    // application's own menu shifts the others by one, so View is at index 3 here and at 2 on
    // Linux.
    const menus = menuOf("darwin", { openAtLogin: false, keepRunningInBackground: false }, true);
    expect(menus.map((menu) => menu.label)).toEqual([
      "Trovela Dashboard",
      "File",
      "Edit",
      "View",
      "Go",
      "Window",
      "Help",
    ]);
    expect(outline(menus[0]?.items)).toEqual([
      "About Trovela Dashboard",
      "(update)",
      "-",
      "Settings…",
      "-",
      "Open at Login",
      "Keep Running in Background",
      "-",
      "Services",
      "-",
      "Hide Trovela Dashboard",
      "Hide Others",
      "Show All",
      "-",
      "Quit Trovela Dashboard",
    ]);
    expect(outline(menus[3]?.items)).toContain("toggleDevTools");
  });

  it("leads to the sections, as the dock does", () => {
    // Index 3 is the Go menu on Linux.
    const go = menuOf("linux", { openAtLogin: null, keepRunningInBackground: false })[3]?.items ?? [];
    for (const item of [...go, ...buildDockMenuItems(HOST_TEXTS.de, actions.navigate)]) {
      // Separators have no click, hence the optional call. Back and forward are clicked as well
      // but reach their own spies.
      (item.click as (() => void) | undefined)?.();
    }
    // Each call has one argument, so flattening lists the sections in the order of the clicks: two
    // from the Go menu, then three from the dock.
    expect(actions.navigate.mock.calls.flat()).toEqual(["orders", "inbox", "new-order", "orders", "inbox"]);
  });
});

it("starts the application with a section's link from the taskbar", () => {
  // The callback's text comes back as the task's arguments, which shows that the builder passes it
  // on unchanged.
  const tasks = buildJumpListTasks(HOST_TEXTS.de, "C:\\app.exe", (section) => `open ${section}`);
  expect(tasks.map((task) => [task.title, task.arguments])).toEqual([
    ["Neuer Auftrag", "open new-order"],
    ["Aufträge", "open orders"],
    ["Posteingang", "open inbox"],
  ]);
});

// Idle and failed share one label and are enabled only where updates are supported. Checking and
// downloading stay disabled even with support, so a second check cannot be started from the menu.
it.each<{ phase: UpdatePhase; supported: boolean; label: string; enabled: boolean }>([
  { phase: "idle", supported: true, label: "Check for Updates…", enabled: true },
  { phase: "failed", supported: false, label: "Check for Updates…", enabled: false },
  { phase: "checking", supported: true, label: "Checking for Updates…", enabled: false },
  { phase: "downloading", supported: true, label: "Downloading Update…", enabled: false },
  { phase: "ready", supported: true, label: "Restart to Update", enabled: true },
])("says $label while updates are $phase", ({ phase, supported, label, enabled }) => {
  const status = { currentVersion: "1.0.0", phase, required: false };
  const item = buildUpdateMenuItem({ texts: HOST_TEXTS.en, status, supported, check: vi.fn(), install: vi.fn() });
  expect(item).toMatchObject({ label, enabled });
});
