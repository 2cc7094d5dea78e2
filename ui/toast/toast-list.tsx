import { Toast } from "@base-ui/react/toast";
import { useEffect } from "react";
import { beginToShowToasts, type ToastData, toastManager } from "./toast";
import { ToastItem } from "./toast-item";

const POSITIONS = {
  "top-left": "start-0 top-4 sm:start-4",
  "top-right": "end-0 top-4 sm:end-4",
  "bottom-left": "start-0 bottom-(--toast-inset) sm:start-4",
  "bottom-right": "end-0 bottom-(--toast-inset) sm:end-4",
  "top-center": "top-4 left-1/2 -translate-x-1/2",
  "bottom-center": "bottom-(--toast-inset) left-1/2 -translate-x-1/2",
};

export type ToastPosition = keyof typeof POSITIONS;
export type ToastListProps = { position?: ToastPosition; timeout?: number; limit?: number };

/** The toasts in a corner of the window. */
export function ToastList({ position = "bottom-right", timeout = 5000, limit = 3 }: ToastListProps) {
  useEffect(beginToShowToasts, []);
  return (
    <Toast.Provider toastManager={toastManager} timeout={timeout} limit={limit}>
      <Toast.Portal>
        <Toast.Viewport
          data-edge={position.startsWith("top") ? "top" : "bottom"}
          className={`toast-viewport pointer-events-none fixed z-(--layer-toast) flex w-full max-w-100 px-4 outline-none ${POSITIONS[position]}`}
        >
          <ToastItems />
        </Toast.Viewport>
      </Toast.Portal>
    </Toast.Provider>
  );
}

function ToastItems() {
  const { toasts } = Toast.useToastManager<ToastData>();
  return toasts.map((toast) => <ToastItem key={toast.id} toast={toast} />);
}
