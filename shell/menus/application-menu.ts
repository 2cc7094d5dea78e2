/*
 * Builds the template of the menu bar from texts, preferences and callbacks, without touching
 * Electron at run time. The top-level function picks the menus for the platform, and small
 * builders fill them, sharing the items that move between menus. On macOS the settings,
 * preferences, update, about and quit items stand in the application's own menu; elsewhere they
 * are split between File and Help. Items either carry a role, which Electron carries out, or call
 * one of the given actions; the update item comes ready-made.
 */
import type { MenuItemConstructorOptions } from "electron";
import type { DesktopSection } from "#sdk/bridge";
import { fillTemplate, type HostTexts, wordFor } from "#shell/texts";

export type MenuActions = {
  navigate: (section: DesktopSection) => void;
  goBack: () => void;
  goForward: () => void;
  openHelpCenter: () => void;
  openReleaseNotes: () => void;
  setOpenAtLogin: (open: boolean) => void;
  setKeepRunningInBackground: (keep: boolean) => void;
};

/** `openAtLogin` is null where the system has no login items. */
export type PreferenceView = { openAtLogin: boolean | null; keepRunningInBackground: boolean };

/**
 * A template is a snapshot of these values: after a change of the preferences or the update item,
 * a new one has to be built for the menu to show it.
 */
type MenuInput = {
  actions: MenuActions;
  appName: string;
  texts: HostTexts;
  development: boolean;
  platform: NodeJS.Platform;
  preferences: PreferenceView;
  updateItem: MenuItemConstructorOptions;
};

type Items = MenuItemConstructorOptions[];

/**
 * This one object stands in many places of a template, so changing it in place would change them
 * all.
 */
const separator: MenuItemConstructorOptions = { type: "separator" };

/** The application's menu bar. On macOS it begins with the application's own menu. */
export function buildApplicationMenuTemplate(input: MenuInput): Items {
  const { texts, platform } = input;
  const isMac = platform === "darwin";
  // wordFor picks the platform's wording: the File menu is "&File" on Linux, where the ampersand
  // marks the access key, and "File" on macOS.
  return [
    ...(isMac ? [{ label: input.appName, submenu: macApplicationItems(input) }] : []),
    { label: wordFor(texts.fileMenu, platform), submenu: isMac ? macFileItems(input) : fileItems(input) },
    { label: texts.editMenu, submenu: editItems(texts) },
    { label: wordFor(texts.viewMenu, platform), submenu: viewItems(input) },
    { label: texts.goMenu, submenu: goItems(input) },
    { label: texts.windowMenu, role: "window", submenu: windowItems(input) },
    { label: texts.helpMenu, role: "help", submenu: helpItems(input) },
  ];
}

/**
 * The update and about items stand here on macOS and in the Help menu elsewhere, so each platform
 * shows them once.
 */
function macApplicationItems(input: MenuInput): Items {
  const { texts, updateItem } = input;
  return [
    aboutItem(input),
    updateItem,
    separator,
    settingsItem(input),
    separator,
    ...preferenceItems(input),
    separator,
    { label: texts.services, role: "services" },
    separator,
    { label: fillTemplate(texts.hide, { appName: input.appName }), role: "hide" },
    { label: texts.hideOthers, role: "hideOthers" },
    { label: texts.showAll, role: "unhide" },
    separator,
    quitItem(input),
  ];
}

/**
 * Closing the window belongs to File on macOS; on other platforms windowItems offers it.
 */
const macFileItems = (input: MenuInput): Items => [
  newOrderItem(input),
  separator,
  { label: input.texts.closeWindow, role: "close" },
];

/**
 * Without an application menu, File also takes the settings, the preferences and the quit item.
 */
const fileItems = (input: MenuInput): Items => [
  newOrderItem(input),
  separator,
  settingsItem(input),
  separator,
  ...preferenceItems(input),
  separator,
  quitItem(input),
];

const editItems = (texts: HostTexts): Items => [
  { label: texts.undo, role: "undo" },
  { label: texts.redo, role: "redo" },
  separator,
  { label: texts.cut, role: "cut" },
  { label: texts.copy, role: "copy" },
  { label: texts.paste, role: "paste" },
  { label: texts.selectAll, role: "selectAll" },
];

/**
 * The two development items have no label, so Electron names them after their role and they need
 * no translation.
 */
const viewItems = ({ texts, development }: MenuInput): Items => [
  { label: texts.reload, role: "reload" },
  ...(development ? ([{ role: "forceReload" }, { role: "toggleDevTools" }] satisfies Items) : []),
  separator,
  { label: texts.zoomReset, role: "resetZoom" },
  { label: texts.zoomIn, role: "zoomIn" },
  { label: texts.zoomOut, role: "zoomOut" },
  separator,
  { label: texts.toggleFullScreen, role: "togglefullscreen" },
];

function goItems({ actions, platform, texts }: MenuInput): Items {
  const isMac = platform === "darwin";
  // Going back and forward has a shortcut of its own on each platform, while CmdOrCtrl already
  // means Command on macOS and Control elsewhere. goBack and goForward are handed over as bare
  // functions, so they cannot rely on "this" being the actions object.
  return [
    { label: texts.back, accelerator: isMac ? "Cmd+[" : "Alt+Left", click: actions.goBack },
    { label: texts.forward, accelerator: isMac ? "Cmd+]" : "Alt+Right", click: actions.goForward },
    separator,
    { label: texts.orders, accelerator: "CmdOrCtrl+1", click: () => actions.navigate("orders") },
    { label: texts.inbox, accelerator: "CmdOrCtrl+2", click: () => actions.navigate("inbox") },
  ];
}

function windowItems({ platform, texts }: MenuInput): Items {
  const minimize: MenuItemConstructorOptions = { label: wordFor(texts.minimize, platform), role: "minimize" };
  // Zoom and "bring all to front" are offered on macOS alone.
  if (platform !== "darwin") return [minimize, { label: texts.closeWindow, role: "close" }];
  return [minimize, { label: texts.zoom, role: "zoom" }, separator, { label: texts.bringAllToFront, role: "front" }];
}

function helpItems(input: MenuInput): Items {
  const { actions, platform, texts, updateItem } = input;
  return [
    { label: texts.helpCenter, click: actions.openHelpCenter },
    { label: texts.releaseNotes, click: actions.openReleaseNotes },
    ...(platform === "darwin" ? [] : [separator, updateItem, aboutItem(input)]),
  ];
}

const newOrderItem = ({ actions, texts }: MenuInput): MenuItemConstructorOptions => ({
  label: texts.newOrder,
  accelerator: "CmdOrCtrl+N",
  click: () => actions.navigate("new-order"),
});

const settingsItem = ({ actions, texts }: MenuInput): MenuItemConstructorOptions => ({
  label: texts.settings,
  accelerator: "CmdOrCtrl+,",
  click: () => actions.navigate("settings"),
});

const aboutItem = ({ appName, texts }: MenuInput): MenuItemConstructorOptions => ({
  label: fillTemplate(texts.about, { appName }),
  role: "about",
});

/**
 * The name is passed for each wording, also for one that has no place for it, such as "Exit" on
 * Linux.
 */
const quitItem = ({ appName, platform, texts }: MenuInput): MenuItemConstructorOptions => ({
  label: fillTemplate(wordFor(texts.quit, platform), { appName }),
  role: "quit",
});

function preferenceItems({ actions, preferences, texts }: MenuInput): Items {
  const { keepRunningInBackground, openAtLogin } = preferences;
  const keepItem: MenuItemConstructorOptions = {
    label: texts.keepRunningInBackground,
    type: "checkbox",
    checked: keepRunningInBackground,
    // Electron flips a checkbox before it calls click, so item.checked is already the new state:
    // unticking the item passes false.
    click: (item) => actions.setKeepRunningInBackground(item.checked),
  };
  // Null leaves the login item out, while false shows it unticked; a plain test for falsiness
  // would hide it from everyone who has it turned off.
  if (openAtLogin === null) return [keepItem];
  const loginItem: MenuItemConstructorOptions = {
    label: texts.openAtLogin,
    type: "checkbox",
    checked: openAtLogin,
    click: (item) => actions.setOpenAtLogin(item.checked),
  };
  return [loginItem, keepItem];
}
