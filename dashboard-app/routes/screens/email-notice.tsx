import type { ComponentProps } from "react";
import { createLazyClientComponent } from "#app/runtime";
import type { EmailNotice } from "#app/support-chat/thread";

/** What came by e-mail, in the chats of inbox and widget. */
export const OrderEmailNotice = createLazyClientComponent<ComponentProps<EmailNotice>>(
  async () => (await import("#app/dispatch/order-emails")).EmailIntakeNotice,
);
