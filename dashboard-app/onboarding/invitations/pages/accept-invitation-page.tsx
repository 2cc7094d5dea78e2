/*
 * Shows one invitation as a page with a single card whose content follows the step of the
 * acceptance. An effect creates the acceptance object, starts it and copies each reported state
 * into React state; the switch at the end renders that state. Two events move it on from a waiting
 * step: a session change starts the same object again, and the verification form calls its
 * accept(). A retry does not reuse the object but mounts the whole card anew.
 */
import { useQueryClient } from "@tanstack/react-query";
import { CircleCheck, CircleX, LogIn, MailCheck } from "lucide-react";
import { type ReactNode, useEffect, useMemo, useState } from "react";
import {
  ONBOARDING_STATUS_QUERY_KEY,
  useDashboardLocation,
  useDashboardPlatform,
  useDashboardRouter,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { assertDesktopAuthLocale } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Logo } from "#ui/media";
import { EmailVerificationForm } from "../components/email-verification-form";
import { useProblemText } from "../components/use-problem-text";
import {
  acceptancePlatform,
  acceptInvitation,
  createInvitationAcceptance,
  FIRST_STATE,
  type InvitationAcceptance,
  listJoined,
} from "../data/invitation-acceptance";
import { invitationProblem } from "../rules/invitation-problem";

/** Lets an invited person into a workspace; he may have to sign in or verify his address first. */
export function AcceptInvitationPage({ invitationId }: { invitationId: string }) {
  // Part of the key below: a retry turns "i1-0" into "i1-1", so React discards the old card with
  // its state and its acceptance, and the effect begins from nothing.
  const [turn, setTurn] = useState(0);
  return (
    <div className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-trovela-creme px-4 py-10">
      <Logo />
      <main className="flex w-full max-w-lg flex-col items-center gap-5 rounded-2xl bg-white p-8 text-center shadow-xs">
        <Acceptance
          key={`${invitationId}-${turn}`}
          invitationId={invitationId}
          onRetry={() => setTurn((before) => before + 1)}
        />
      </main>
    </div>
  );
}

function Acceptance({ invitationId, onRetry }: { invitationId: string; onRetry: () => void }) {
  const t = useTranslations("acceptInvitationPage");
  const problemText = useProblemText();
  const { auth } = useDashboardPlatform();
  const { locale, href } = useDashboardLocation();
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const [state, setState] = useState(FIRST_STATE);
  // Kept in state so that the verification form appears as soon as the object exists. The form has
  // to call accept() on this very object, because it knows whether the work is running or done.
  const [acceptance, setAcceptance] = useState<InvitationAcceptance | null>(null);
  // Both the service's answer and an entry of listJoined have the shape of Accepted, because
  // openWorkspace() reads the workspace's id from it next.
  const { mutateAsync: accept } = useChange({
    send: acceptInvitation,
    ifUnanswered: { newIn: listJoined, isIt: () => true },
    // "Try again" begins this page anew.
    keptAs: `invitation/${invitationId}`,
  });
  // The effect below depends on this object. Built anew at each render, it would close and restart
  // the acceptance every time a state is shown.
  const platform = useMemo(() => acceptancePlatform(locale, accept), [locale, accept]);

  useEffect(() => {
    const created = createInvitationAcceptance(invitationId, platform, (next) => {
      setState(next);
      // The cached onboarding status was read before the joining and lacks the new workspace.
      if (next.step === "success") queryClient.invalidateQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY });
    });
    setAcceptance(created);
    created.start();
    // A sign-in is picked up here and not in signIn(): the started object reads the user again and
    // goes on from "requires-auth". Other session changes are ignored.
    const stopListening = auth.onSessionChanged(({ reason }) => {
      if (reason === "authenticated") created.start();
    });
    // Runs on unmount and before a new acceptance replaces this one. A late answer to the old
    // object must not overwrite the state of its successor.
    return () => {
      stopListening();
      created.close();
    };
  }, [invitationId, platform, auth, queryClient]);

  async function signIn(): Promise<void> {
    try {
      await auth.requestSignIn(assertDesktopAuthLocale(locale), href);
    } catch (error) {
      // The step stays the same, so the button remains for another try with the reason shown below
      // it.
      setState({ step: "requires-auth", problem: invitationProblem(error) });
    }
  }

  const { step, problem, joined } = state;
  // Replaces the history entry, so that going back does not lead to the invitation again.
  const goHome = (
    <Button variant="outline" size="sm" onClick={() => router.replace(`/${locale}`)}>
      {t("errors.backHome")}
    </Button>
  );
  const disclaimer = <p className="text-trovela-grey text-xs">{t("legal.disclaimer")}</p>;

  switch (step) {
    case "success":
      return (
        <>
          <Heading icon={<CircleCheck className="size-10 text-green-text" />} title={t("success.title")}>
            {t("success.subtitle", { organization: joined?.name ?? t("fallbacks.defaultOrgName") })}
          </Heading>
          <div className="flex flex-wrap justify-center gap-2">
            {joined && (
              <Button size="sm" className="px-4" onClick={() => router.replace(joined.path)}>
                {t("success.goToWorkspace")}
              </Button>
            )}
            {goHome}
          </div>
          {disclaimer}
        </>
      );
    case "requires-auth":
      return (
        <>
          <Heading icon={<LogIn className="size-10 text-trovela-navy" />} title={t("requiresAuth.title")}>
            {t("requiresAuth.subtitle")}
          </Heading>
          <Button size="sm" className="px-4" onClick={signIn}>
            {t("requiresAuth.cta")}
          </Button>
          {problem && (
            <p role="alert" className="text-destructive text-sm">
              {problemText(problem)}
            </p>
          )}
          {disclaimer}
        </>
      );
    // The form is given the same platform as the acceptance, so both read the user in the same
    // way.
    case "requires-verification":
      return (
        <>
          <Heading icon={<MailCheck className="size-10 text-trovela-navy" />} title={t("requiresVerification.title")}>
            {t("requiresVerification.subtitle")}
          </Heading>
          {acceptance && (
            <EmailVerificationForm
              platform={platform}
              acceptance={acceptance}
              onFailed={(failure) => setState({ step: "error", problem: failure })}
            />
          )}
          {disclaimer}
        </>
      );
    // Reached from a failed start() and from the form's onFailed. For the second the acceptance
    // object knows nothing of the error; the retry replaces it anyway.
    case "error":
      return (
        <>
          <Heading icon={<CircleX className="size-10 text-red-text" />} title={t("errors.title")}>
            <span role="alert">{problemText(problem)}</span>
          </Heading>
          <div className="flex flex-wrap justify-center gap-2">
            <Button size="sm" className="px-4" onClick={onRetry}>
              {t("errors.retry")}
            </Button>
            {goHome}
          </div>
          {disclaimer}
        </>
      );
    // Covers "checking" and "accepting", which look alike to the user.
    default:
      return (
        <>
          <Heading icon={<Spinner className="size-10 text-trovela-navy" />} title={t("loading.title")}>
            {t("loading.subtitle")}
          </Heading>
          {disclaimer}
        </>
      );
  }
}

/**
 * The status role lets a screen reader announce the new text when the step changes.
 */
function Heading({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) {
  return (
    <div role="status" className="flex flex-col items-center gap-3">
      <span aria-hidden="true">{icon}</span>
      <h1 className="font-semibold text-2xl">{title}</h1>
      <p className="text-trovela-grey">{children}</p>
    </div>
  );
}
