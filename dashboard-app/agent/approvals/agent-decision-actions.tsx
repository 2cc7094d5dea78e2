/*
 * Shows the buttons for a decision, and a status line above them. An open request offers approve
 * and deny; an expired one swaps both for asking again. All state and handlers come from the
 * caller.
 */
import { Button } from "#ui/foundation";

export type AgentDecision = {
  approveLabel: string;
  denyLabel: string;
  /**
   * Locks both buttons and puts `busyLabel` on the approve button, so a decision cannot be clicked
   * twice while it is under way.
   */
  busy: boolean;
  busyLabel: string;
  destructive: boolean;
  expired: boolean;
  expiredLabel: string;
  /**
   * Shown only until the request expires; `expiredLabel` then takes its place.
   */
  expiryNotice?: string | undefined;
  askAgainLabel: string;
  canAskAgain: boolean;
  onApprove: () => void;
  onDeny: () => void;
  onAskAgain: () => void;
};

/** Where the user decides. What has expired can only be asked for again. */
export function AgentDecisionActions(decision: AgentDecision) {
  const { busy, destructive, expired, expiryNotice } = decision;
  // The status paragraph stays mounted even when empty, and is merely hidden, so that screen
  // readers can announce a text that appears later.
  return (
    <div className="flex flex-col gap-2">
      <p role="status" className={expired ? "text-destructive text-sm" : "text-sm text-trovela-grey empty:hidden"}>
        {expired ? decision.expiredLabel : expiryNotice}
      </p>
      {expired ? (
        <Button
          size="sm"
          variant="outline"
          className="w-full"
          disabled={!decision.canAskAgain}
          onClick={decision.onAskAgain}
        >
          {decision.askAgainLabel}
        </Button>
      ) : (
        <div className="flex gap-2">
          <Button
            size="sm"
            variant={destructive ? "destructive" : "default"}
            className="min-w-0 flex-1 whitespace-normal"
            disabled={busy}
            onClick={decision.onApprove}
          >
            {busy ? decision.busyLabel : decision.approveLabel}
          </Button>
          <Button size="sm" variant="outline" disabled={busy} onClick={decision.onDeny}>
            {decision.denyLabel}
          </Button>
        </div>
      )}
    </div>
  );
}
