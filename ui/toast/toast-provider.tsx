import { type ReactNode, useSyncExternalStore } from "react";
import { useLateCode } from "#ui/foundation";
import { hasWaitingToasts, subscribeToWaitingToasts } from "./toast";
import type { ToastListProps } from "./toast-list";

/** Fetched ahead, it can still say that the network is gone. */
export const loadToastList = () => import("./toast-list");

/** Wraps the screens once and shows the toasts. Their code comes with the first of them, or once the page is used. */
export function ToastProvider({ children, ...list }: ToastListProps & { children: ReactNode }) {
  const isWaitedFor = useSyncExternalStore(subscribeToWaitingToasts, hasWaitingToasts);
  const late = useLateCode(loadToastList, isWaitedFor || undefined, { isOptional: true });
  return (
    <>
      {children}
      {late && <late.ToastList {...list} />}
    </>
  );
}
