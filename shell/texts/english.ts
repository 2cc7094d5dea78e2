/** What the host says itself. Where one text is worded for macOS and for the others, it is a pair. */
export const english = {
  fileMenu: { darwin: "File", other: "&File" },
  viewMenu: { darwin: "View", other: "&View" },
  minimize: { darwin: "Minimize", other: "Mi&nimize" },
  quit: { darwin: "Quit {appName}", other: "Exit" },
  editMenu: "Edit",
  goMenu: "Go",
  windowMenu: "Window",
  helpMenu: "Help",

  newOrder: "New Order",
  settings: "Settings…",
  closeWindow: "Close Window",
  orders: "Orders",
  inbox: "Inbox",
  back: "Back",
  forward: "Forward",
  helpCenter: "Help Center",
  releaseNotes: "Release Notes",
  about: "About {appName}",
  services: "Services",
  hide: "Hide {appName}",
  hideOthers: "Hide Others",
  showAll: "Show All",
  bringAllToFront: "Bring All to Front",
  zoom: "Zoom",

  undo: "Undo",
  redo: "Redo",
  cut: "Cut",
  copy: "Copy",
  paste: "Paste",
  selectAll: "Select All",
  reload: "Reload",
  zoomReset: "Actual Size",
  zoomIn: "Zoom In",
  zoomOut: "Zoom Out",
  toggleFullScreen: "Toggle Full Screen",

  openAtLogin: "Open at Login",
  keepRunningInBackground: "Keep Running in Background",
  backgroundHintTitle: "{appName} is still running",
  backgroundHintBody: "Messages and orders keep coming in. You can change this in the menu.",

  checkForUpdates: "Check for Updates…",
  checkingForUpdates: "Checking for Updates…",
  downloadingUpdate: "Downloading Update…",
  restartToUpdate: "Restart to Update",
  updateDownloadingMessage: "An update is being downloaded.",
  updateDownloadingDetail: "{appName} tells you when it is ready to install.",
  updateCheckFailedMessage: "The check for updates failed.",
  updateCheckFailedDetail: "Check your internet connection and try again.",
  upToDateMessage: "You're up to date.",
  upToDateDetail: "{appName} {version} is the newest version.",

  discardMessage: "Discard changes?",
  discardDetail: "Your changes have not been saved.",
  keepEditing: "Keep editing",
  discard: "Discard",

  noSpellingSuggestions: "No Spelling Suggestions",
  addToDictionary: "Add to Dictionary",
  openLinkInBrowser: "Open Link in Browser",
  copyLink: "Copy Link",
  copyImage: "Copy Image",

  crashMessage: "This window stopped working.",
  crashDetail: "Reload it to go on. Anything that was not saved may be lost.",
  unresponsiveMessage: "{appName} is not responding.",
  unresponsiveDetail: "You can wait or reload the window. Anything that was not saved may be lost.",
  unresponsiveWait: "Wait",

  moveToApplicationsMessage: "Move to the Applications folder?",
  moveToApplicationsDetail: "{appName} can only update itself from the Applications folder.",
  moveToApplicationsMove: "Move to Applications",
  moveToApplicationsLater: "Not Now",
  doNotAskAgain: "Don't ask again",
};

/**
 * One text in two wordings: `wordFor` takes `darwin` on macOS and `other` on every other platform.
 * An ampersand in a menu label marks the letter that opens the entry from the keyboard, so
 * "Mi&nimize" answers to N; the `darwin` wordings carry none.
 */
export type PlatformText = { darwin: string; other: string };

/**
 * The shape that every language's table must have, derived from the English one. A key added to
 * `english` therefore fails to compile in `HOST_TEXTS` until the German table has it too.
 * Placeholders are not part of the type: a translation that misspells `{appName}` still compiles,
 * and `fillTemplate` then leaves the misspelt one in the text.
 */
export type HostTexts = {
  /**
   * A key with a plain text asks for any string, a key with a pair asks for a pair: `editMenu` is
   * one string in each language, while `quit` needs both `darwin` and `other`.
   */
  readonly [Key in keyof typeof english]: (typeof english)[Key] extends string ? string : PlatformText;
};
