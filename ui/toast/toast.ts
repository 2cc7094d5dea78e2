import { Toast } from "@base-ui/react/toast";
import type { ComponentPropsWithoutRef, ReactNode } from "react";

export type ToastVariant = "default" | "success" | "error" | "warning" | "info" | "loading";
export type ToastData = { variant?: ToastVariant };

/** One for the whole page, so that any callback can raise a toast. */
export const toastManager = Toast.createToastManager<ToastData>();

/** Whether the toasts can be shown yet; what is raised before that waits. */
let isShowing = false;
const waiting: (() => void)[] = [];
const listeners = new Set<() => void>();

function whenShowing(raiseToast: () => void): void {
  if (isShowing) {
    raiseToast();
    return;
  }
  waiting.push(raiseToast);
  for (const listener of listeners) listener();
}

export function subscribeToWaitingToasts(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const hasWaitingToasts = (): boolean => waiting.length > 0;

export function beginToShowToasts(): void {
  isShowing = true;
  for (const raiseToast of waiting.splice(0)) raiseToast();
}

export type ToastOptions = {
  /** A toast with the id of a visible one takes its place. */
  id?: string;
  description?: ReactNode;
  /** Display time in milliseconds. */
  duration?: number;
  /** The label (`children`) and `onClick` of an action button, "Undo" for example. */
  actionProps?: ComponentPropsWithoutRef<"button">;
};

const raise =
  (variant: ToastVariant) =>
  (message: ReactNode, { id = crypto.randomUUID(), description, duration, actionProps }: ToastOptions = {}): string => {
    // Every field is named, so that a toast that takes another's place keeps nothing of it.
    const options = { id, title: message, description, timeout: duration, actionProps, data: { variant } };
    whenShowing(() => toastManager.add(options));
    return id;
  };

/** Reports a result that the screen does not show by itself. */
export const toast = Object.assign(raise("default"), {
  message: raise("default"),
  success: raise("success"),
  error: raise("error"),
  warning: raise("warning"),
  info: raise("info"),
  loading: raise("loading"),
  dismiss: (id: string) => whenShowing(() => toastManager.close(id)),
  update: (...update: Parameters<typeof toastManager.update>) => whenShowing(() => toastManager.update(...update)),
  /** Shows how a piece of work goes; its result stays with the caller. */
  promise: (...work: Parameters<typeof toastManager.promise>) => {
    whenShowing(() => toastManager.promise(...work).catch(() => {}));
  },
});
