import { Toast } from "@base-ui/react/toast";
import { lazy, type ReactNode, Suspense } from "react";
import { toastManager } from "./toast";

const ToastList = lazy(() => import("./toast-list"));

export const TOAST_POSITIONS = {
  "top-left": "top-4 left-0 sm:left-4",
  "top-right": "top-4 right-0 sm:right-4",
  "bottom-left": "bottom-4 left-0 sm:left-4",
  "bottom-right": "right-0 bottom-4 sm:right-4",
  "top-center": "top-4 left-1/2 -translate-x-1/2",
  "bottom-center": "bottom-4 left-1/2 -translate-x-1/2",
};

export type ToastPosition = keyof typeof TOAST_POSITIONS;

type ToastProviderProps = { children: ReactNode; position?: ToastPosition; timeout?: number; limit?: number };

/** Wraps the screens once and shows the toasts in a corner of the window. */
export function ToastProvider({ children, position = "bottom-right", timeout = 5000, limit = 3 }: ToastProviderProps) {
  return (
    <Toast.Provider toastManager={toastManager} timeout={timeout} limit={limit}>
      {children}
      <Toast.Portal>
        <Toast.Viewport
          data-edge={position.startsWith("top") ? "top" : "bottom"}
          className={`toast-viewport pointer-events-none fixed z-(--layer-toast) flex w-full max-w-100 px-4 outline-none ${TOAST_POSITIONS[position]}`}
        >
          <Suspense fallback={null}>
            <ToastList />
          </Suspense>
        </Toast.Viewport>
      </Toast.Portal>
    </Toast.Provider>
  );
}
