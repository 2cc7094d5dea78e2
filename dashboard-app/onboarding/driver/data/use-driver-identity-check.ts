import { useEffect, useState } from "react";
import { openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";
import {
  captureWithVerificationSdk,
  getIdentityVerificationClient,
  useIdentityVerification,
} from "#app/verification/identity";
import { IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";
import { driverIdentityCheckRowState } from "../rules/driver-identity-check-row";
import type { DriverWizard } from "./use-driver-wizard";

const REVIEW_INTERVAL_MS = 15_000;

export type DriverIdentityCheck = ReturnType<typeof useDriverIdentityCheck>;

/** The live check that takes the place of photos of a driver's identity card. */
export function useDriverIdentityCheck({ session, locale, organizationId, user }: DriverWizard) {
  const { capabilities } = useDashboardPlatform();
  const [attention, setAttention] = useState<"continue" | "submit" | null>(null);
  const [isNoticeOpen, setNoticeOpen] = useState(false);
  const isAsked = session?.identityMode === "check";
  const check = useIdentityVerification({
    client: isAsked ? getIdentityVerificationClient() : null,
    scope: organizationId && user ? { organizationId, userId: user.id } : undefined,
    subject: { purpose: IdentityVerificationSubject.INDEPENDENT_DRIVER },
    locale,
    capture: captureWithVerificationSdk,
  });
  const { view, error, busy, loading, required, refresh } = check;
  const isInReview = view === "review";
  // A person decides now, and nothing tells the page when.
  useEffect(() => {
    if (!isInReview) return;
    const timer = setInterval(refresh, REVIEW_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isInReview, refresh]);
  const requirement = !isAsked || required === false ? "documents" : loading ? undefined : "check";
  const row = requirement === "check" ? driverIdentityCheckRowState({ view, error, busy, attention }) : undefined;

  return {
    ...check,
    /** `documents`: photos are taken; `check`: the live check; undefined until that is known. */
    requirement: requirement as "documents" | "check" | undefined,
    row,
    /** Undefined where photos are taken instead. */
    passed: requirement === "documents" ? undefined : view === "verified",
    isNoticeOpen,
    setNoticeOpen,
    setAttention,

    /** What the row offers at the moment. */
    act(): void {
      if (row?.action === "start") setNoticeOpen(true);
      if (row?.action === "refresh") check.refresh();
      if (row?.action === "support") capabilities.supportChat ? openSupportWidget() : openSupportEmail();
    },
  };
}
