import { Button, type ButtonProps } from "#ui/foundation";
import { useLeave } from "./use-form-frame";

type CancelButtonProps = Omit<ButtonProps, "onClick"> & { onClick: () => void };

/** Ends the form that it stands in, once typed changes may go. */
export function CancelButton({ onClick, ...props }: CancelButtonProps) {
  const leave = useLeave();
  return <Button {...props} onClick={() => leave(onClick)} />;
}
