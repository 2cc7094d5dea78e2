/*
 * Takes an invited partner from a link to a connected workspace. PartnerInviteView reads the
 * invitation through its source and keeps the outcome as one state, which PartnerInviteContent
 * turns into a message or the next action. Reads run on mount, after a sign-in and on retry; only
 * the newest may set the state. Connecting first switches to the chosen workspace if it isn't
 * active, then accepts, and ends as connected, gone, invalid or ready with a problem.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { CircleCheck, CircleX, Handshake, TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import {
  authClient,
  buildHostedSignupUrl,
  DashboardLink,
  readAuthSession,
  useDashboardLocation,
  useDashboardPlatform,
  useDashboardRouter,
} from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { useChange } from "#app/runtime/changes";
import { switchActiveOrganization, workspaceEntryPath } from "#app/session";
import { assertDesktopAuthLocale } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, Spinner } from "#ui/foundation";
import { Logo } from "#ui/media";
import {
  ACCOUNT_PARTNER_INVITE_SOURCE,
  type PartnerInviteSource,
  TRANSPORT_ORDER_PARTNER_SOURCE,
} from "./partner-invite-sources";
import { choosePartnerWorkspace, isUnusableInvite, type PartnerWorkspace } from "./partner-workspace";

/**
 * The kind decides which data exist. fleet is the inviter's name, so the kinds that can occur
 * before it is known carry none.
 */
type PartnerInviteState =
  | { kind: "checking" | "invalid" | "error" }
  | { kind: "requires-auth" | "requires-fleet" | "gone"; fleet: string }
  | {
      kind: "ready";
      fleet: string;
      workspace: PartnerWorkspace;
      /**
       * Kept beside the workspace so that connect can tell whether a switch is needed first.
       */
      activeOrganizationId: string | null | undefined;
      problem?: "denied" | "failed";
    }
  | { kind: "connected"; fleet: string; workspace: PartnerWorkspace };

type TokenProps = { token: string };

/** An invited partner connects his company with the fleet that sends him orders. */
export const PartnerInvitePage = ({ token }: TokenProps) => (
  <PartnerInviteView key={token} token={token} source={ACCOUNT_PARTNER_INVITE_SOURCE} />
);

/** The same for a subcontractor who comes from a transport order. */
export const TransportOrderPartnerInvitePage = ({ token }: TokenProps) => (
  <PartnerInviteView key={token} token={token} source={TRANSPORT_ORDER_PARTNER_SOURCE} />
);

/**
 * Turns failures into states instead of rejecting, so the caller needs no catch. The inviter is
 * loaded before the session: a dead link shows as invalid at once, without asking anyone to sign
 * in first.
 */
async function readInvite(source: PartnerInviteSource, token: string): Promise<PartnerInviteState> {
  try {
    const fleet = await source.loadInviter(token);
    const { data: session, error } = await readAuthSession();
    if (!session) {
      // A 401 just means signed out. Another error without a session is thrown and ends as
      // "error", which offers a retry, rather than sending a signed-in partner to sign up.
      if (error && error.status !== 401) throw new Error(error.message ?? "The session could not be read");
      return { kind: "requires-auth", fleet };
    }
    const { data: organizations, error: listError } = await authClient.organization.list();
    if (listError) throw new Error(listError.message ?? "The workspaces could not be read");
    const { activeOrganizationId } = session.session;
    // A missing list counts as empty, and no workspace that fits leads to "requires-fleet".
    const workspace = choosePartnerWorkspace(organizations ?? [], activeOrganizationId);
    return workspace ? { kind: "ready", fleet, workspace, activeOrganizationId } : { kind: "requires-fleet", fleet };
  } catch (error) {
    return { kind: isUnusableInvite(error) ? "invalid" : "error" };
  }
}

/** Found in place of an invitation that somebody has just had open. */
const GONE = { id: "gone" };

/**
 * Answers false only when the error says that the link can't be used. Other failures, such as a
 * lost connection, are thrown on, so they don't pass for a used invitation.
 */
const isStillOpen = (source: PartnerInviteSource, token: string): Promise<boolean> =>
  source.loadInviter(token).then(
    () => true,
    (error) => {
      if (isUnusableInvite(error)) return false;
      throw error;
    },
  );

/**
 * The pages key this view by token, so another token starts with fresh state instead of the
 * previous result.
 */
function PartnerInviteView({ token, source }: TokenProps & { source: PartnerInviteSource }) {
  const { auth } = useDashboardPlatform();
  // An empty token is invalid from the first render, and the effect then reads nothing.
  const [state, setState] = useState<PartnerInviteState>({ kind: token ? "checking" : "invalid" });
  // Counts the retries; its value matters only as a dependency that runs the effect again.
  const [turn, setTurn] = useState(0);
  const [isConnecting, setIsConnecting] = useState(false);
  // Number of the newest read. If read 1 is still waiting when a sign-in starts read 2, the late
  // "requires-auth" of read 1 finds 2 here and is dropped.
  const latest = useRef(0);
  const { mutateAsync: accept } = useChange({
    send: (organizationId: string) => source.connect(organizationId, token),
    ifUnanswered: {
      // An invitation can be taken up once: who had it open, and finds it gone right after, has taken it up.
      newIn: async () => ((await isStillOpen(source, token)) ? [] : [GONE]),
      // The list holds GONE or nothing, so there is nothing to tell apart.
      isIt: () => true,
    },
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn reads anew.
  useEffect(() => {
    if (!token) return;
    const load = async () => {
      latest.current += 1;
      const own = latest.current;
      const next = await readInvite(source, token);
      if (own === latest.current) setState(next);
    };
    load();
    // Signing in moves the page on from "requires-auth" without a reload.
    const stopListening = auth.onSessionChanged(({ reason }) => {
      if (reason === "authenticated") load();
    });
    return () => {
      // Makes reads still under way outdated, so none sets the state after unmounting or after a
      // newer run of the effect.
      latest.current += 1;
      stopListening();
    };
  }, [source, token, auth, turn]);

  async function connect(): Promise<void> {
    if (state.kind !== "ready" || isConnecting) return;
    const { fleet, workspace, problem: earlierProblem } = state;
    // A local copy that follows the switch. If accepting fails afterwards, the new id goes into
    // the state and the next try doesn't switch again; if the switch itself fails, the old id
    // stays and nothing is accepted.
    let { activeOrganizationId } = state;
    setIsConnecting(true);
    try {
      if (activeOrganizationId !== workspace.id) {
        await switchActiveOrganization({ organizationId: workspace.id, expectedType: workspace.type });
        activeOrganizationId = workspace.id;
      }
      const answer = await accept(workspace.id);
      // GONE is recognised by identity. On a first try it counts as success; after an earlier
      // problem it proves nothing, so neither the event nor "connected" follows.
      if (answer === GONE && earlierProblem) {
        // Since the first try, it may as well have been withdrawn.
        setState({ kind: "gone", fleet });
        return;
      }
      trackEvent("partner_connected", { source: source.analyticsSource });
      // A read still under way could find the invitation used up and replace the success with
      // "invalid"; raising the number drops its answer.
      latest.current += 1;
      setState({ kind: "connected", fleet, workspace });
    } catch (error) {
      // "denied" keeps the connect button disabled, while "failed" leaves it open for another try.
      const problem = ConnectError.from(error).code === Code.PermissionDenied ? "denied" : "failed";
      setState(
        isUnusableInvite(error)
          ? { kind: "invalid" }
          : { kind: "ready", fleet, workspace, activeOrganizationId, problem },
      );
    } finally {
      // Runs after the early return for "gone" as well, so the button never stays busy.
      setIsConnecting(false);
    }
  }

  return (
    <div className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-trovela-creme px-4 py-10">
      <Logo />
      <main className="flex w-full max-w-lg flex-col items-center gap-5 rounded-2xl bg-white p-8 text-center shadow-xs">
        <PartnerInviteContent
          state={state}
          path={source.path(token)}
          isConnecting={isConnecting}
          onConnect={connect}
          onRetry={() => {
            // The effect doesn't show the spinner by itself, so the state is set here before the
            // new turn starts the read.
            setState({ kind: "checking" });
            setTurn(turn + 1);
          }}
        />
      </main>
    </div>
  );
}

type PartnerInviteContentProps = {
  state: PartnerInviteState;
  path: string;
  isConnecting: boolean;
  onConnect: () => void;
  onRetry: () => void;
};

function PartnerInviteContent({ state, path, isConnecting, onConnect, onRetry }: PartnerInviteContentProps) {
  const t = useTranslations("partnerInvite");
  const { auth } = useDashboardPlatform();
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  // Sign-up, sign-in and fleet onboarding all receive this path, language included, as the way
  // back to the same invitation.
  const returnTo = `/${locale}${path}`;

  switch (state.kind) {
    case "checking":
      return (
        <div role="status" aria-label={t("checking")}>
          <Spinner className="size-8" />
        </div>
      );
    case "invalid":
      return (
        <Heading icon={<TriangleAlert className="size-10 text-amber-text" />} title={t("invalid.title")}>
          {t("invalid.description")}
        </Heading>
      );
    case "gone":
      return (
        <Heading icon={<TriangleAlert className="size-10 text-amber-text" />} title={t("gone.title")}>
          {t("gone.description", { fleet: state.fleet })}
        </Heading>
      );
    case "error":
      return (
        <>
          <Heading icon={<CircleX className="size-10 text-red-text" />} title={t("error.title")} />
          <Button size="sm" className="px-4" onClick={onRetry}>
            {t("error.retry")}
          </Button>
        </>
      );
    case "connected":
      return (
        <>
          <Heading
            icon={<CircleCheck className="size-10 text-green-text" />}
            title={t("connected.title", { fleet: state.fleet })}
          >
            {t("connected.description", { fleet: state.fleet })}
          </Heading>
          <DashboardLink
            href={workspaceEntryPath(locale, state.workspace.type)}
            className={buttonVariants({ size: "sm", className: "px-4" })}
          >
            {t("connected.cta")}
          </DashboardLink>
        </>
      );
  }

  // Only "requires-auth", "requires-fleet" and "ready" get this far. They share the heading and
  // differ in the action below it; a sign-in request that fails reads the invitation anew.
  const { fleet } = state;
  return (
    <>
      <Heading icon={<Handshake className="size-10 text-trovela-navy" />} title={t("title", { fleet })}>
        {t("description", { fleet })}
      </Heading>
      {state.kind === "requires-auth" && (
        <>
          <a
            href={buildHostedSignupUrl(returnTo, locale)}
            className={buttonVariants({ size: "sm", className: "px-4" })}
          >
            {t("requiresAuth.cta")}
          </a>
          <Button
            variant="link"
            size="sm"
            onClick={() => auth.requestSignIn(assertDesktopAuthLocale(locale), returnTo).catch(onRetry)}
          >
            {t("requiresAuth.signIn")}
          </Button>
        </>
      )}
      {state.kind === "requires-fleet" && (
        <Button
          size="sm"
          className="px-4"
          onClick={() => router.push(`/onboarding/fleet?returnTo=${encodeURIComponent(returnTo)}`)}
        >
          {t("requiresFleet.cta")}
        </Button>
      )}
      {state.kind === "ready" && (
        <>
          {state.problem && (
            <p role="alert" className="text-destructive text-sm">
              {t(state.problem)}
            </p>
          )}
          <Button
            size="sm"
            className="px-4"
            aria-busy={isConnecting}
            disabled={isConnecting || state.problem === "denied"}
            onClick={onConnect}
          >
            {isConnecting && <Spinner />}
            {t("connect", { workspace: state.workspace.name || t("yourWorkspace") })}
          </Button>
        </>
      )}
    </>
  );
}

function Heading({ icon, title, children }: { icon: ReactNode; title: string; children?: ReactNode }) {
  return (
    <>
      <span aria-hidden="true">{icon}</span>
      <div className="flex flex-col gap-2">
        <h1 className="font-semibold text-2xl">{title}</h1>
        {children && <p className="text-sm text-trovela-grey">{children}</p>}
      </div>
    </>
  );
}
