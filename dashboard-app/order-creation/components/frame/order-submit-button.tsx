/*
 * Draws the full-width button that leads on from the order form; while continuing it is disabled,
 * reports itself busy and puts a spinner before the unchanged label.
 */
import { Button, Spinner } from "#ui/foundation";

type OrderSubmitButtonProps = {
  label: string;
  onClick: () => void;
  disabled?: boolean;
  isContinuing?: boolean;
};

/** The way on from the order form. */
export function OrderSubmitButton({ label, onClick, disabled = false, isContinuing = false }: OrderSubmitButtonProps) {
  return (
    <Button className="h-12 w-full" disabled={disabled || isContinuing} aria-busy={isContinuing} onClick={onClick}>
      {isContinuing && <Spinner className="size-4" />}
      {label}
    </Button>
  );
}
