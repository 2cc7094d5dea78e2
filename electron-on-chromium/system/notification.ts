/*
 * Records notifications instead of displaying them, and raises their events on the spot.
 */
import { EventEmitter } from "node:events";

/** Every notification shown so far, for tests to read and click. */
export const shownNotifications: Notification[] = [];

export class Notification
  extends EventEmitter
  implements Pick<Electron.Notification, "body" | "close" | "show" | "title">
{
  title: string;
  body: string;

  static isSupported(): boolean {
    return true;
  }

  constructor({ title = "", body = "" }: Electron.NotificationConstructorOptions = {}) {
    super();
    this.title = title;
    this.body = body;
  }

  show(): void {
    // The list only grows: closing removes nothing, so positions in it stay valid, and showing one
    // twice lists it twice.
    shownNotifications.push(this);
    this.emit("show");
  }

  close(): void {
    this.emit("close");
  }
}
