/*
 * Turns the state of an identity check into one row for the list of papers: a status, a tone and,
 * where they apply, a detail and an action. The function keeps no state and is a chain of early
 * returns in which the first match wins, so the order of the lines is the priority. Work in
 * progress and views that leave nothing to start come first, then errors, and last the offer to
 * start or go on.
 */
import type { IdentityVerificationView, VerificationIssue } from "#app/verification/identity";

export type IdentityCheckAction = "start" | "refresh" | "support" | "update" | "settings";
export type IdentityCheckDetail = VerificationIssue | "delayed" | "required" | "review" | "unsupported";

export type IdentityCheckRow = {
  status:
    | "notStarted"
    | "notFinished"
    | "preparing"
    | "checking"
    | "inReview"
    | "verified"
    | "tryAgain"
    | "contactSupport"
    | "update"
    | "openSettings";
  tone: "todo" | "started" | "progress" | "info" | "success" | "attention";
  detail?: IdentityCheckDetail | undefined;
  action?: IdentityCheckAction;
};

type IdentityCheckState = {
  view: IdentityVerificationView | null;
  error: VerificationIssue | "unsupported" | null;
  busy: boolean;
  /** Somebody wanted to go on without it; `submit`: to hand the application in. */
  attention: "continue" | "submit" | null;
  isNativeApp?: boolean;
  isCaptureSupported?: boolean;
};

/** What a driver's list of papers says about the identity check. */
export function driverIdentityCheckRowState({
  view,
  error,
  busy,
  attention,
  isNativeApp = false,
  isCaptureSupported = true,
}: IdentityCheckState): IdentityCheckRow {
  const tryAgain = { status: "tryAgain", tone: "attention" } as const;
  const support = { status: "contactSupport", tone: "attention", detail: "exhausted", action: "support" } as const;
  // Only an attempt to submit adds this detail; an attempt to continue merely changes the tone at
  // the end.
  const required = attention === "submit" ? "required" : undefined;

  // `busy` goes before everything else, so an older error or view does not show through while
  // something is running.
  if (busy || view === "checking") return { status: "checking", tone: "progress" };
  if (view === "verified") return { status: "verified", tone: "success" };
  if (view === "review") return { status: "inReview", tone: "info", detail: "review" };
  if (view === "preparing") return { status: "preparing", tone: "progress" };
  if (view === "unavailable") return { ...tryAgain, detail: "delayed", action: "refresh" };
  if (view === "support") return support;
  // Without a view there is nothing to start from, so the action is to load again, whatever the
  // error says.
  if (!view) return { ...tryAgain, detail: error ?? "failed", action: "refresh" };
  if (error === "exhausted") return support;
  // Updating helps only in the native app. In a browser `unsupported` falls through to the general
  // error below, and `isCaptureSupported` is not looked at.
  if (isNativeApp && (error === "unsupported" || !isCaptureSupported)) {
    return { status: "update", tone: "attention", detail: "unsupported", action: "update" };
  }
  if (isNativeApp && error === "camera") {
    return { status: "openSettings", tone: "attention", detail: "camera", action: "settings" };
  }
  if (error) return { ...tryAgain, detail: error, action: "start" };
  if (view === "retry") return { ...tryAgain, detail: required, action: "start" };
  const [status, tone] =
    view === "continue" ? (["notFinished", "started"] as const) : (["notStarted", "todo"] as const);
  // An unfinished check after an attempt to submit gives `notFinished` with the tone `attention`
  // and the detail `required`; without an attempt the tone is `started` and there is no detail.
  return { status, tone: attention ? "attention" : tone, detail: required, action: "start" };
}
