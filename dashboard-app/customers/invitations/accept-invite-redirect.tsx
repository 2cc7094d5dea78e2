import { useEffect } from "react";
import { DashboardLink, resolveAuthOrigin } from "#app/runtime";
import { buttonVariants, Card, cn } from "#ui/foundation";

/** Where the platform's own pages take an invitation further. They find out the language by themselves. */
export function acceptInviteTarget(authOrigin: string, invitationId: string | undefined): string {
  const path = invitationId ? `/en/invite/${encodeURIComponent(invitationId)}` : "/en/login";
  return authOrigin.replace(/\/$/, "") + path;
}

/** Hands an invitation to join an organization over to the platform's web page. */
export function AcceptInviteRedirect({ invitationId }: { invitationId: string | undefined }) {
  const target = acceptInviteTarget(resolveAuthOrigin(), invitationId);
  useEffect(() => window.location.replace(target), [target]);
  return (
    <main className="flex min-h-dvh items-center justify-center bg-trovela-creme p-4">
      <Card className="flex max-w-md flex-col items-start gap-4 p-6">
        <h1 className="font-semibold text-xl">Redirecting to invitation</h1>
        <p className="text-trovela-grey">We're opening the secure web invitation page.</p>
        <DashboardLink href={target} className={cn(buttonVariants({ size: "sm" }))}>
          Continue now
        </DashboardLink>
      </Card>
    </main>
  );
}
