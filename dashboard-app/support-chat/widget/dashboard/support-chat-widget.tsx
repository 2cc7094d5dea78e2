import { ErrorBoundary, useDashboardPlatform } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { SupportChatLauncher, type SupportChatLauncherProps } from "../launcher";
import { SupportChatProvider } from "../session";
import { DASHBOARD_SUPPORT_CHAT_CONFIG } from "./support-chat-config";

type SupportChatWidgetProps = Pick<SupportChatLauncherProps, "launcher">;

/** The chat with support over every page of the dashboard. Should it fail, the page goes on without it. */
export function SupportChatWidget({ launcher = "intent" }: SupportChatWidgetProps) {
  const locale = useLocale();
  const { telemetry } = useDashboardPlatform();
  return (
    <ErrorBoundary
      fallback={null}
      onError={(error) => telemetry.captureError(error, { operation: "support-chat-render" })}
    >
      <SupportChatProvider config={DASHBOARD_SUPPORT_CHAT_CONFIG}>
        <SupportChatLauncher locale={locale} launcher={launcher} bootstrapUnread />
      </SupportChatProvider>
    </ErrorBoundary>
  );
}
