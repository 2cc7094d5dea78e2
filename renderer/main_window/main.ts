/*
 * Starts the window's pages over the host's bridge; if that fails, it shows the failure screen and
 * rethrows, so the error still surfaces.
 */
import type { DesktopBridge } from "#sdk/bridge";
import "../page.css";
import "./window-chrome.css";
import { showStartFailure } from "../start-failure";
import { bootDesktopRenderer } from "./boot-desktop-renderer";

declare global {
  interface Window {
    /** Put there by the host's bridge script. */
    trovela: DesktopBridge;
  }
}

bootDesktopRenderer(window.trovela).catch((error) => {
  showStartFailure();
  throw error;
});
