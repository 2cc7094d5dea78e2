import type { ReactNode } from "react";
import { Button, Spinner } from "#ui/foundation";

type StepButtonProps = { isBusy: boolean; disabled?: boolean; onClick: () => void; children: ReactNode };

/** The one button that answers a step. It keeps the focus while it works. */
export function StepButton({ isBusy, disabled = false, onClick, children }: StepButtonProps) {
  return (
    <Button disabled={isBusy || disabled} aria-busy={isBusy} onClick={onClick} className="px-6">
      {isBusy && <Spinner />}
      {children}
    </Button>
  );
}
