/*
 * Remembers a tray's menu, tool tip and whether it was destroyed, and makes the newest tray
 * reachable through a static field.
 */
import { EventEmitter } from "node:events";
import type { Menu } from "./menu";

/** An icon beside the clock. The newest one is kept for tests. */
export class Tray extends EventEmitter implements Pick<Electron.Tray, "destroy" | "isDestroyed" | "setToolTip"> {
  static current: Tray | null = null;
  menu: Menu | null = null;
  toolTip = "";
  #destroyed = false;

  constructor(_image: unknown) {
    super();
    Tray.current = this;
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu;
  }

  setToolTip(toolTip: string): void {
    this.toolTip = toolTip;
  }

  setImage(_image: unknown): void {}

  destroy(): void {
    this.#destroyed = true;
    // A newer tray may have taken the place already, and destroying the older one must leave it
    // there.
    if (Tray.current === this) Tray.current = null;
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }
}
