/*
 * Provides what the board shows when it can't show itself. The boundary catches errors thrown
 * while its children render, reports them to telemetry and puts a notice with a retry button in
 * their place. Failed tour data has a separate display, which leaves the retry to its caller, and
 * a plain coloured area serves as the skeleton.
 */
import { TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { ErrorBoundary, getDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";

/** Keeps a failure on the board to the board. */
export function DispatchErrorBoundary({ children, className }: { children: ReactNode; className?: string }) {
  const t = useTranslations("fleetDispatch.errorBoundary");
  // Serves as the boundary's key. A retry raises it, say from 0 to 1, and React then drops the old
  // boundary with its caught error and mounts the children anew. Their local state is lost with
  // it; without the new key the fallback would stay.
  const [attempt, setAttempt] = useState(0);
  return (
    <ErrorBoundary
      key={attempt}
      onError={(error, { componentStack }) =>
        getDashboardPlatform().telemetry.captureError(error, {
          operation: "dispatch-board",
          componentStack: componentStack ?? undefined,
        })
      }
      fallback={
        <BoardNotice
          className={className}
          title={t("title")}
          text={t("description")}
          actionLabel={t("retry")}
          onAction={() => setAttempt((count) => count + 1)}
        />
      }
    >
      {children}
    </ErrorBoundary>
  );
}

/** The tours could not be read, without which there is no schedule. */
export function DispatchTourDataError({ onRetry }: { onRetry: () => void }) {
  // Uses other texts than the boundary, as here a request failed and not the rendering.
  const t = useTranslations("fleetDispatch.tourData");
  return (
    <div className="flex h-full min-h-80 flex-col justify-center">
      <LoadFailure
        message={t("errorTitle")}
        hint={t("errorDescription")}
        onRetry={onRetry}
        className="bg-transparent"
      />
    </div>
  );
}

type BoardNoticeProps = {
  title: string;
  text: string;
  actionLabel: string;
  onAction: () => void;
  className?: string | undefined;
};

/**
 * Stands in for the whole board, so it fills the height. The alert role has screen readers
 * announce it as it appears, without moving the focus.
 */
function BoardNotice({ title, text, actionLabel, onAction, className }: BoardNoticeProps) {
  return (
    <div
      role="alert"
      className={cn("flex h-full min-h-80 flex-col items-center justify-center gap-3 p-8 text-center", className)}
    >
      <TriangleAlert aria-hidden="true" className="size-6 text-amber-text" />
      <h2 className="font-semibold text-lg">{title}</h2>
      <p className="max-w-md text-sm text-trovela-grey">{text}</p>
      <Button variant="outline" size="sm" onClick={onAction}>
        {actionLabel}
      </Button>
    </div>
  );
}

/**
 * Fills the window's height on small screens; from lg on, the minimum falls away and the parent's
 * height decides.
 */
export const DispatchWorkspaceSkeleton = () => <div className="h-full min-h-dvh bg-trovela-creme lg:min-h-0" />;
