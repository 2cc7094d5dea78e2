import { Toast } from "@base-ui/react/toast";
import type { ComponentPropsWithoutRef, ReactNode } from "react";

export type ToastVariant = "default" | "success" | "error" | "warning" | "info" | "loading";
export type ToastData = { variant?: ToastVariant };

/** One for the whole page, so that any callback can raise a toast. */
export const toastManager = Toast.createToastManager<ToastData>();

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
  (message: ReactNode, { id, description, duration, actionProps }: ToastOptions = {}): string =>
    // Every field is named, so that a toast that takes another's place keeps nothing of it.
    toastManager.add({ id, title: message, description, timeout: duration, actionProps, data: { variant } });

/** Reports a result that the screen does not show by itself. */
export const toast = Object.assign(raise("default"), {
  message: raise("default"),
  success: raise("success"),
  error: raise("error"),
  warning: raise("warning"),
  info: raise("info"),
  loading: raise("loading"),
  dismiss: (id: string) => toastManager.close(id),
  update: toastManager.update,
  promise: toastManager.promise,
});
