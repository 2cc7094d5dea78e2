/*
 * Shows an error text as an alert beside a button that tries again.
 */
import { TriangleAlert } from "lucide-react";
import { Button } from "#ui/foundation";
import { TMS_ALERT_CLASS } from "./styles";

/**
 * The result of onRetry is ignored, so it may return a promise, but its failure is not handled
 * here. It is called without the click event.
 */
type LoadFailureProps = { text: string; retryLabel: string; onRetry: () => unknown };

/** Stands where something could not be loaded. */
export function LoadFailure({ text, retryLabel, onRetry }: LoadFailureProps) {
  return (
    <div className="flex flex-wrap items-center gap-3">
      <p role="alert" className={TMS_ALERT_CLASS}>
        <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
        {text}
      </p>
      <Button variant="outline" size="chat" onClick={() => onRetry()}>
        {retryLabel}
      </Button>
    </div>
  );
}
