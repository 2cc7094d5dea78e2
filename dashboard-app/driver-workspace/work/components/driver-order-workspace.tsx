/*
 * Resolves the signed-in user and the active organization, then hands the order to
 * DriverOrderExecution, which calls renderDetails back with its slots and a close function so that
 * the order detail is drawn around them. The key joins organization, user and order, so a change
 * in one of them mounts a fresh execution without the state of the last.
 */
import type { ComponentProps, RefObject } from "react";
import { LazyOrderDetailContent } from "#app/order-detail/components";
import { useOnboardingStatus, useSession } from "#app/runtime";
import { DriverOrderExecution } from "./driver-order-execution";

export type DriverOrderWorkspaceProps = Pick<
  ComponentProps<typeof LazyOrderDetailContent>,
  "orderId" | "onClose" | "context" | "initialSupportAction" | "onSupportActionBegun"
> & { onOpenOrder: (orderId: string) => void; leaveRef?: RefObject<(() => boolean) | null> };

/** An order in the drawer of its driver, who works it from there. */
export function DriverOrderWorkspace({ onOpenOrder, leaveRef, ...details }: DriverOrderWorkspaceProps) {
  const userId = useSession().data?.user.id;
  const organizationId = useOnboardingStatus().data?.activeOrganizationId;
  const { orderId, onClose } = details;
  // Both ids go into the key and the execution, so nothing is drawn while one is unknown.
  if (!userId || !organizationId) return null;
  return (
    <DriverOrderExecution
      key={`${organizationId} ${userId} ${orderId}`}
      organizationId={organizationId}
      userId={userId}
      orderId={orderId}
      onBack={onClose}
      onOpenOrder={onOpenOrder}
      leaveRef={leaveRef}
      renderDetails={(slots, close) => <LazyOrderDetailContent {...details} onClose={close} driverExecution={slots} />}
    />
  );
}
