import { Toast } from "@base-ui/react/toast";
import type { ToastData } from "./toast";
import { ToastItem } from "./toast-item";

export default function ToastList() {
  const { toasts } = Toast.useToastManager<ToastData>();
  return toasts.map((toast) => <ToastItem key={toast.id} toast={toast} />);
}
