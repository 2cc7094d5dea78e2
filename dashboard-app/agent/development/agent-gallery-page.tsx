/*
 * Renders the agent's side panel or full page on fixture chats. `createGallery` builds the
 * platform, a seeded query cache and a session registry once per mount; the page then lays that
 * platform over the installed one and shows a surface only when this is done. The URL chooses the
 * chat, the start screen and the surface. Finished turns are written back to the fixture, so a
 * chat that is reopened goes on from there.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { getDashboardPlatform, installDashboardPlatform, useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { AgentSessionHostContext, type AgentSessionHostValue, useDispatchPanelStore } from "#app/session";
import type { AgentSurfaceContext } from "#sdk/agent";
import { AIAgentDrawerContent } from "../drawer/ai-agent-drawer-content";
import { AgentWorkspacePage } from "../page/agent-workspace-page";
import { createAgentSessionRegistry } from "../sessions/agent-session-registry";
import { agentThreadQueryKeys } from "../threads/use-agent-thread-summary";
import { createFixturePlatform } from "./fixture-platform";
import { fixtureSetting } from "./fixture-setting";
import { agentFixture } from "./fixture-threads";
import { fixtureTransport } from "./fixture-turns";

const PATH = "/dev/ai";
/**
 * The same pair goes into the query key, the registry scope and the props of both surfaces; they
 * have to agree for the seeded summary to belong to the user shown.
 */
const OWNER = { organizationId: "dispatch-ai-dev-organization", userId: "dispatch-ai-dev-user" };
const UI_CONTEXT: AgentSurfaceContext = {
  canCreateOrder: true,
  selectedOrderId: null,
  selectedDriverId: null,
  mapCenter: { lat: 50.94, lng: 6.96 },
  visibleOrderIds: [],
  visibleDriverIds: [],
};
const nothing = () => {};

type Wanted = { locale: string; threadId: string | null; startsAtHome: boolean };

function createGallery({ locale, threadId, startsAtHome }: Wanted) {
  // Any locale other than `en` gets the German fixture.
  const setting = fixtureSetting(new Date(), locale === "en" ? "en" : "de");
  const fixture = agentFixture(setting);
  const platform = createFixturePlatform(fixture, setting);
  // The summary is put into the cache by hand below, so mounting, reconnecting or focusing the
  // window must not set off a fetch that replaces it.
  const queryClient = new QueryClient({
    defaultOptions: {
      queries: { refetchOnMount: false, refetchOnReconnect: false, refetchOnWindowFocus: false, retry: false },
    },
  });
  queryClient.setQueryData(agentThreadQueryKeys.summary(OWNER), fixture.threads);

  const registry = createAgentSessionRegistry({
    scope: `${OWNER.organizationId}:${OWNER.userId}`,
    onUnobservedFinish: nothing,
    createTransport: fixtureTransport(fixture, setting),
    upload: platform.upload,
  });
  // Each chat is opened with its messages before one is activated, so the id chosen below already
  // has a session.
  for (const [id, messages] of fixture.messages) registry.open(id, { executionMode: "ask", messages });
  const [firstId = ""] = fixture.messages.keys();
  // A thread id from the URL that the fixture does not know falls back to the first chat.
  registry.activate(threadId && fixture.messages.has(threadId) ? threadId : firstId);
  // A chat that was closed in the meantime is opened again as it was left.
  registry.onTurnFinish(({ threadId: id }) => {
    // The session may be gone by the time its turn ends; the fixture then keeps the messages it
    // had.
    const chat = registry.session(id)?.chat;
    if (chat) fixture.messages.set(id, chat.messages);
  });
  if (startsAtHome) useDispatchPanelStore.getState().requestAgentIntent("new-chat");

  // The registry sits in a ref-shaped slot, ready made, so the surfaces find these sessions
  // through the context.
  const host: AgentSessionHostValue = { returnHref: () => null, slot: { current: registry } };
  return { host, platform, queryClient };
}

/** The agent's places with made-up chats, one for each kind of answer. Nothing that is done here reaches the platform. */
export function AgentGalleryPage() {
  const { locale, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  // The initializer runs once per mount, so later changes to `thread` or `start` in the URL do not
  // rebuild the chats. `view` is read on each render, and switching surfaces keeps the same
  // sessions while the page stays mounted.
  const [{ host, platform, queryClient }] = useState(() =>
    createGallery({
      locale,
      threadId: searchParams.get("thread"),
      startsAtHome: searchParams.get("start") === "home",
    }),
  );
  // Effects run after the first render, so the surfaces are held back until the fixture platform
  // is installed; otherwise they would mount against the real one.
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    // Read before the install, since the fixture platform is laid over it and the cleanup has to
    // put exactly this one back.
    const own = getDashboardPlatform();
    installDashboardPlatform(platform.over(own));
    setReady(true);
    return () => {
      installDashboardPlatform(own);
    };
  }, [platform]);

  // Anything but `panel`, a missing value included, shows the full page.
  const isPanel = searchParams.get("view") === "panel";
  const shared = {
    ...OWNER,
    uiContext: UI_CONTEXT,
    viewerFirstName: "Renate",
    counts: { unassigned: 5, urgent: 1, available: 3 },
    countsLoading: false,
    onFocusOrder: nothing,
    onFocusDriver: nothing,
    onOpenOrderDetail: nothing,
  };
  // The header's height of 10.25 spacing units is 41px at the default root size and has to match
  // `--dashboard-header-height`.
  return (
    <div className="flex h-dvh flex-col bg-trovela-surface [--dashboard-header-height:41px]">
      <header className="flex h-10.25 shrink-0 items-center justify-between border-b bg-white px-4 text-sm">
        <h1 className="font-medium">Trovela AI fixture (dev only)</h1>
        <span>{isPanel ? "Side panel" : "Full page"}</span>
      </header>
      <QueryClientProvider client={queryClient}>
        <AgentSessionHostContext value={host}>
          <main className="min-h-0 flex-1">
            {isReady &&
              (isPanel ? (
                <div className="ms-auto h-full w-110 max-w-full border-s">
                  <AIAgentDrawerContent
                    {...shared}
                    onOpenCreateOrder={nothing}
                    onMutationSuccess={nothing}
                    onExpand={() => void router.replace(PATH)}
                  />
                </div>
              ) : (
                <AgentWorkspacePage
                  {...shared}
                  routeThreadId={undefined}
                  onShowThread={nothing}
                  onLeave={() => void router.replace(`${PATH}?view=panel`)}
                />
              ))}
          </main>
        </AgentSessionHostContext>
      </QueryClientProvider>
    </div>
  );
}
