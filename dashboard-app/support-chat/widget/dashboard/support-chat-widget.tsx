/*
 * Mounts the support launcher inside its provider, with the dashboard's configuration, the user's
 * locale and unread counting on from the start.
 */
import { useState } from "react";
import type { EmailNotice } from "#app/support-chat/thread";
import { useLocale } from "#ui/environment";
import { SupportChatLauncher, type SupportChatLauncherProps } from "../launcher";
import { SupportChatProvider } from "../session";
import { dashboardSupportChatConfig } from "./support-chat-config";

type SupportChatWidgetProps = Pick<SupportChatLauncherProps, "launcher"> & { EmailNotice: EmailNotice };

/** The chat with support over every page of the dashboard. */
export function SupportChatWidget({ launcher = "intent", EmailNotice }: SupportChatWidgetProps) {
  const locale = useLocale();
  // The initializer runs once per mount, so the provider keeps the same config object across
  // renders. A later change of EmailNotice does not reach it.
  const [config] = useState(() => dashboardSupportChatConfig(EmailNotice));
  return (
    <SupportChatProvider config={config}>
      <SupportChatLauncher locale={locale} launcher={launcher} bootstrapUnread />
    </SupportChatProvider>
  );
}
