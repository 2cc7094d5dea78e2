import { createLazyClientComponent, ErrorBoundary, useDashboardPlatform, usePathname } from "#app/runtime";
import { OrderEmailNotice } from "./email-notice";

const SupportChatWidget = createLazyClientComponent(
  async () => (await import("#app/support-chat/widget")).SupportChatWidget,
  { isBehind: true },
);

/** The chat with support, where the surface has one. Whoever registers finds its button at once. Should it fail, the page goes on without it. */
export function SupportChat() {
  const { capabilities, telemetry } = useDashboardPlatform();
  const isRegistering = usePathname().startsWith("/onboarding");
  if (!capabilities.supportChat) return null;
  return (
    <ErrorBoundary
      fallback={null}
      onError={(error) => telemetry.captureError(error, { operation: "support-chat-render" })}
    >
      <SupportChatWidget EmailNotice={OrderEmailNotice} launcher={isRegistering ? "fab" : "intent"} />
    </ErrorBoundary>
  );
}
