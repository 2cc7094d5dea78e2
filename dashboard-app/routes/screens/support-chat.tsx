import { createLazyClientComponent, useDashboardPlatform, usePathname } from "#app/runtime";

const SupportChatWidget = createLazyClientComponent(
  async () => (await import("#app/support-chat/widget")).SupportChatWidget,
);

/** The chat with support, where the surface has one. Whoever registers finds its button at once. */
export function SupportChat() {
  const { capabilities } = useDashboardPlatform();
  const isRegistering = usePathname().startsWith("/onboarding");
  return capabilities.supportChat && <SupportChatWidget launcher={isRegistering ? "fab" : "intent"} />;
}
