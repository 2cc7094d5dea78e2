import { hasDisplay } from "../chromium";
import { BrowserWindow } from "../windows/browser-window";
import { PageContents } from "../windows/page-contents";

let text = "";

export const clipboard = {
  /** With a display the text also reaches the system's clipboard, by way of the focused page. */
  async writeText(written: string): Promise<void> {
    text = written;
    const contents = BrowserWindow.getFocusedWindow()?.webContents;
    if (!hasDisplay || !(contents instanceof PageContents)) return;
    await contents.executeJavaScript(`navigator.clipboard.writeText(${JSON.stringify(written)})`).catch(() => {});
  },

  readText: async (): Promise<string> => text,

  async clear(): Promise<void> {
    text = "";
  },
};
