import { useLocale } from "#ui/environment";
import { SupportChatLauncher, type SupportChatLauncherProps } from "../launcher";
import { SupportChatProvider } from "../session";
import { DASHBOARD_SUPPORT_CHAT_CONFIG } from "./support-chat-config";

type SupportChatWidgetProps = Pick<SupportChatLauncherProps, "launcher">;

/** The chat with support over every page of the dashboard. */
export function SupportChatWidget({ launcher = "intent" }: SupportChatWidgetProps) {
  const locale = useLocale();
  return (
    <SupportChatProvider config={DASHBOARD_SUPPORT_CHAT_CONFIG}>
      <SupportChatLauncher locale={locale} launcher={launcher} bootstrapUnread />
    </SupportChatProvider>
  );
}
