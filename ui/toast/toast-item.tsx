/*
 * Draws one toast. Its variant picks an entry of the table of looks, whose surface colours the box
 * and whose icon, if it has one, stands before the text. Title and description are given no
 * content here: the Base UI parts read it from the toast object handed to the root. The action
 * button exists only for a toast that carries props for it, while the close button is there in
 * each toast.
 */
import { Toast } from "@base-ui/react/toast";
import { CircleAlert, CircleCheck, CircleX, Info, type LucideIcon, X } from "lucide-react";
import type { MouseEvent } from "react";
import { cn, Spinner } from "#ui/foundation";
import type { ToastData, ToastVariant } from "./toast";

/**
 * Shared by the default and loading looks, which differ only in the spinner.
 */
const plain = "border-trovela-creme bg-white text-trovela-navy";

/**
 * Keyed by the variant type, so that a new variant does not compile until it has a look here.
 * Without an icon, nothing is drawn in its place and the text moves to the start.
 */
const looks: Record<ToastVariant, { surface: string; icon?: LucideIcon | typeof Spinner; iconColor?: string }> = {
  default: { surface: plain },
  success: {
    surface: "border-green-border bg-green-surface text-green-strong",
    icon: CircleCheck,
    iconColor: "text-green-text",
  },
  error: { surface: "border-red-border bg-red-surface text-red-strong", icon: CircleX, iconColor: "text-red-text" },
  warning: {
    surface: "border-amber-border bg-amber-surface text-amber-strong",
    icon: CircleAlert,
    iconColor: "text-amber-text",
  },
  info: { surface: "border-blue-border bg-blue-surface text-blue-strong", icon: Info, iconColor: "text-blue-text" },
  loading: { surface: plain, icon: Spinner, iconColor: "text-trovela-grey" },
};

/** Pressed with the mouse, a toast's buttons leave the focus where somebody works: they are gone the next moment. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

type ToastItemProps = { toast: Toast.Root.ToastObject<ToastData>; variant?: ToastVariant };

/**
 * A variant passed as a prop wins over the one in the toast's data. A toast that carries no data
 * still gets the default look.
 */
export function ToastItem({ toast, variant = toast.data?.variant ?? "default" }: ToastItemProps) {
  // The icon takes a capital letter because JSX reads a lower-case tag as an HTML element.
  const { surface, icon: Icon, iconColor } = looks[variant];
  return (
    <Toast.Root toast={toast} className="toast">
      <Toast.Content
        className={cn(
          "toast-content flex items-start gap-3 overflow-hidden rounded-lg border p-4 shadow-float",
          surface,
        )}
      >
        {Icon && <Icon aria-hidden="true" className={cn("mt-0.5 size-5 shrink-0", iconColor)} />}
        <div className="min-w-0 flex-1 pe-6">
          <Toast.Title className="font-semibold text-sm leading-tight" />
          <Toast.Description className="mt-1 text-sm opacity-90" />
          {toast.actionProps && (
            <Toast.Action
              onMouseDown={keepFocus}
              className="mt-2 rounded-sm font-medium text-sm underline-offset-2 outline-none hover:underline focus-visible:ring-2 focus-visible:ring-current"
            />
          )}
        </div>
        <Toast.Close
          aria-label="Close"
          onMouseDown={keepFocus}
          className={cn(
            "absolute end-2 top-2 flex size-6 items-center justify-center rounded-sm opacity-60 outline-none",
            "hover:bg-black/5 hover:opacity-100 focus-visible:opacity-100 focus-visible:ring-2 focus-visible:ring-current",
          )}
        >
          <X aria-hidden="true" className="size-4" />
        </Toast.Close>
      </Toast.Content>
    </Toast.Root>
  );
}
