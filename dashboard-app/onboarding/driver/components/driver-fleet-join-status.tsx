/*
 * Shows a driver where his search for a fleet stands and offers the answers that are possible at
 * that point. fleetJoinMatchingState turns the join request into one state and two lists of
 * actions, from which the look, the texts and the buttons follow. An offer, with its details and
 * messages, appears only while his confirmation is awaited. Some actions run at once and others
 * first set a question, which the dialog at the end asks before the action is carried out. After
 * an action, the hooks refetch through the callbacks passed in here.
 */
import { CircleCheck, CircleSlash, Handshake, Radar } from "lucide-react";
import { useState } from "react";
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, DashboardLink } from "#app/runtime";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { saveDriverAccountType } from "../data/save-driver-account-type";
import { useDriverFleetJoinActions } from "../data/use-driver-fleet-join-actions";
import type { DriverWizard } from "../data/use-driver-wizard";
import { type FleetJoinAction, fleetJoinMatchingState } from "../rules/fleet-join-matching";
import { ConfirmFleetJoinDialog } from "./confirm-fleet-join-dialog";
import { EngagementMessages, useEngagementMessages } from "./engagement-messages";

/**
 * key is the part of the translation path under fleetJoin.status, and differs from the state in
 * places: "matching" reads its texts from "pending".
 */
const LOOKS = {
  matching: { key: "pending", Icon: Radar, tone: "bg-blue-bg text-blue-text" },
  awaiting_driver_confirmation: { key: "offer", Icon: Handshake, tone: "bg-amber-bg text-amber-text" },
  confirmed: { key: "confirmed", Icon: CircleCheck, tone: "bg-green-bg text-green-text" },
  closed: { key: "closed", Icon: CircleSlash, tone: "bg-trovela-creme text-trovela-grey" },
} as const;

/**
 * satisfies makes the type check fail if a new FleetJoinAction has no label, while the keys keep
 * their literal types for t.
 */
const LABELS = {
  confirm: "fleetJoin.actions.confirm",
  decline: "fleetJoin.actions.declineOffer",
  restart: "fleetJoin.actions.restart",
  drive_independently: "fleetJoin.actions.driveIndependently",
  open_workspaces: "fleetJoin.actions.openWorkspaces",
} as const satisfies Record<FleetJoinAction, string>;

/** What somebody sees who looks for a fleet: whether one has made an offer, and what to answer. */
export function DriverFleetJoinStatus({ wizard }: { wizard: DriverWizard }) {
  const { t, locale, session } = wizard;
  const request = session?.joinRequest;
  const joinRequestId = request?.id ?? undefined;
  const { state, primary, secondary } = fleetJoinMatchingState(request);
  // An offer that the request still carries in another state is ignored, so details and messages
  // disappear once it is no longer his turn to answer.
  const offer = state === "awaiting_driver_confirmation" ? request?.offer : null;
  // Without an offer the hook gets no id. It must still be called on every render, as hooks may
  // not be called conditionally.
  const thread = useEngagementMessages(offer ? joinRequestId : undefined);
  // Holds which question the dialog asks; null keeps it closed.
  const [question, setQuestion] = useState<"declineConfirm" | "driveIndependentlyConfirm" | null>(null);
  const actions = useDriverFleetJoinActions({
    joinRequestId,
    savedDraft: session?.draft,
    // He has just said so: the next step is his own workspace.
    onReopened: () => saveDriverAccountType(wizard, "independent"),
    invalidateOnboardingStatus: wizard.invalidateOnboardingStatus,
    refetchDraft: wizard.refetchDraft,
    refetchMessages: thread.refetch,
    refetchOnboardingStatus: wizard.refetchOnboardingStatus,
  });
  // "open_workspaces" has no entry because it is rendered as a link and has nothing to wait for.
  const pendingActions: Partial<Record<FleetJoinAction, boolean>> = {
    confirm: actions.confirmJoinPending,
    decline: actions.declineOfferPending,
    restart: actions.restartApplicationPending,
    drive_independently: actions.driveIndependentlyPending,
  };
  // One running action disables all action buttons, so that a driver cannot decline while his
  // confirmation is still being sent. A message on its way blocks them too.
  const isBusy = Object.values(pendingActions).some(Boolean) || actions.sendMessagePending;

  const { key, Icon, tone } = LOOKS[state];
  // Uses || rather than ??, so an empty name also falls through to the next one and finally to the
  // generic text.
  const fleet = offer?.organizationName || request?.activeOrganizationName || t("fleetJoin.status.genericFleet");
  const title = key === "offer" ? t("fleetJoin.status.offer.label", { fleet }) : t(`fleetJoin.status.${key}.label`);

  // Starts an action or asks about it first. Confirming and restarting run directly, declining
  // always asks, and driving independently asks depending on the state.
  function act(action: FleetJoinAction): void {
    if (action === "confirm") {
      // The status is refreshed only if the confirmation went through; otherwise the page stays as
      // it is.
      actions.handleConfirmJoinRequest().then((isConfirmed) => {
        if (isConfirmed) wizard.refreshStatus();
      });
    }
    if (action === "decline") setQuestion("declineConfirm");
    if (action === "restart") actions.handleRestartApplication();
    if (action !== "drive_independently") return;
    // With a closed request there is nothing left to give up, so no question is asked. While
    // matching is under way or an offer is open, the dialog comes first.
    if (state === "closed") actions.handleDriveIndependently();
    else setQuestion("driveIndependentlyConfirm");
  }

  // Pairs of label and value, or a falsy value without an offer, which also hides the list. The
  // message row is added only if the fleet wrote one.
  const details = offer && [
    [t("fleetJoin.offer.employmentType"), t(`fleetJoin.employmentTypes.${offer.employmentType}`)],
    [t("fleetJoin.offer.compensation"), offer.compensation],
    [t("fleetJoin.offer.vehicleProvided"), t(`fleetJoin.offer.${offer.vehicleProvided ? "yes" : "no"}`)],
    ...(offer.message ? [[t("fleetJoin.offer.message"), offer.message]] : []),
  ];

  return (
    <section ref={nextFocusRef} className="flex flex-col gap-6 rounded-2xl bg-white p-6 shadow-xs">
      <div role="status" className="flex items-start gap-4">
        <span className={cn("flex size-11 shrink-0 items-center justify-center rounded-full", tone)}>
          <Icon aria-hidden="true" className="size-5" />
        </span>
        <div className="flex flex-col gap-1">
          <h2 className="font-semibold text-xl">{title}</h2>
          {!offer && <p className="text-trovela-grey">{t(`fleetJoin.status.${key}.description`)}</p>}
        </div>
      </div>
      {details && (
        <dl className="flex flex-col gap-3">
          {details.map(([label, value]) => (
            <div key={label} className="grid gap-1 sm:grid-cols-[200px_1fr]">
              <dt className="text-trovela-grey">{label}</dt>
              <dd className="whitespace-pre-line break-words">{value}</dd>
            </div>
          ))}
        </dl>
      )}
      <div className="flex flex-wrap gap-2">
        {[...primary, ...secondary].map((action) => {
          // Only the first primary action gets the filled look; further primary and all secondary
          // ones are outlined.
          const look = { size: "sm", variant: action === primary[0] ? "default" : "outline" } as const;
          return action === "open_workspaces" ? (
            <DashboardLink
              key={action}
              href={buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE })}
              className={buttonVariants(look)}
            >
              {t(LABELS[action])}
            </DashboardLink>
          ) : (
            <Button key={action} {...look} disabled={isBusy} onClick={() => act(action)}>
              {pendingActions[action] && <Spinner />}
              {t(LABELS[action])}
            </Button>
          );
        })}
      </div>
      <Button
        size="sm"
        variant="ghost"
        disabled={wizard.isRefreshingStatus}
        onClick={wizard.refreshStatus}
        className="-ms-3 self-start"
      >
        {wizard.isRefreshingStatus && <Spinner />}
        {t("fleetJoin.actions.refreshStatus")}
      </Button>
      {offer && (
        <EngagementMessages
          joinRequestId={joinRequestId}
          thread={thread}
          disabled={isBusy}
          onSend={actions.handleSendEngagementMessage}
        />
      )}
      <ConfirmFleetJoinDialog
        question={question}
        onCancel={() => setQuestion(null)}
        onConfirm={() => {
          // Closes the dialog at once. The question read in the next line is still the one of this
          // render, so the right action runs although the state has been reset.
          setQuestion(null);
          if (question === "declineConfirm") actions.handleDeclineOffer();
          else actions.handleDriveIndependently();
        }}
      />
    </section>
  );
}
