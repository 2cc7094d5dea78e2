/*
 * Checks what a page hands over for navigation, notifications, the app badge and the clipboard.
 * Each exported validator takes an unknown value and either returns it typed or throws. Targets
 * and notifications are rebuilt field by field, and a key that is not listed makes the whole
 * record fail.
 */
import { assertBoundedText, hasOnlyKeys, isRecord } from "./checks";
import { DESKTOP_SECTIONS, type DesktopNavigationTarget, type DesktopNotification } from "./desktop-bridge";

export const MAX_BADGE_COUNT = 99_999;

/**
 * The limits count UTF-8 bytes, not characters: a title of 256 "ü" already fills the 512.
 */
const MAX_TITLE_BYTES = 512;
const MAX_BODY_BYTES = 4096;
const MAX_NOTIFICATION_ID_BYTES = 256;

const identifierForm = /^[A-Za-z0-9_-]{1,128}$/;

/** The form of every id that a link, a notification or a menu can lead to. */
export function isTargetIdentifier(value: unknown): value is string {
  return typeof value === "string" && identifierForm.test(value);
}

/** A place in the dashboard, checked and freshly made. */
export function validateNavigationTarget(value: unknown): DesktopNavigationTarget {
  // Whatever is wrong with a target, readTarget answers undefined, so there is one message for all
  // cases.
  const target = isRecord(value) ? readTarget(value) : undefined;
  if (!target) throw new Error("Desktop navigation target is invalid");
  return target;
}

function readTarget(value: Record<string, unknown>): DesktopNavigationTarget | undefined {
  const { type, campaignId, participationId, orderId, conversationId } = value;
  // The key list rules out extra keys, not missing ones. A missing id is undefined and fails the
  // identifier test.
  if (type === "mission" && hasOnlyKeys(value, ["type", "campaignId", "participationId"])) {
    if (!isTargetIdentifier(campaignId)) return undefined;
    // Leaves the key out instead of setting it to undefined.
    if (participationId === undefined) return { type, campaignId };
    return isTargetIdentifier(participationId) ? { type, campaignId, participationId } : undefined;
  }
  if (type === "order" && hasOnlyKeys(value, ["type", "orderId"])) {
    return isTargetIdentifier(orderId) ? { type, orderId } : undefined;
  }
  if (type === "conversation" && hasOnlyKeys(value, ["type", "conversationId"])) {
    return isTargetIdentifier(conversationId) ? { type, conversationId } : undefined;
  }
  if (type === "section" && hasOnlyKeys(value, ["type", "section"])) {
    // Returns the list's own entry, which carries the literal type. An unknown name gives
    // undefined, and so does the next line.
    const section = DESKTOP_SECTIONS.find((name) => name === value.section);
    return section && { type, section };
  }
  return undefined;
}

/** A native notification as the page asks for it. */
export function validateDesktopNotification(value: unknown): DesktopNotification {
  if (!isRecord(value) || !hasOnlyKeys(value, ["body", "id", "target", "title"])) {
    throw new Error("Desktop notification is invalid");
  }
  // Body, id and title must be present and not empty; an undefined target is left out.
  return {
    body: assertBoundedText(value.body, MAX_BODY_BYTES, "Desktop notification body"),
    id: assertBoundedText(value.id, MAX_NOTIFICATION_ID_BYTES, "Desktop notification id"),
    title: assertBoundedText(value.title, MAX_TITLE_BYTES, "Desktop notification title"),
    ...(value.target === undefined ? {} : { target: validateNavigationTarget(value.target) }),
  };
}

/** The number on the app icon; 0 clears it. */
export function assertBadgeCount(value: unknown): number {
  // A numeric string such as "5" is refused, not converted.
  const fits = Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= MAX_BADGE_COUNT;
  if (!fits) throw new Error("Desktop badge count is invalid");
  return Number(value);
}

/** A text for the clipboard; an empty one clears it. */
export function assertClipboardText(value: unknown): string {
  // Has to come before the bounded check, which refuses empty text.
  if (value === "") return value;
  return assertBoundedText(value, 1_048_576, "Desktop clipboard text");
}
