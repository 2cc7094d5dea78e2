/*
 * Draws a one-line input with its label, icons and message, and settles once whether the field is
 * in error. The caller's error text or, without one, the problem from the hook decides the
 * message, its alert role, `data-invalid` on the container and `aria-invalid` on the input. The
 * size reaches the styles as custom properties on the container, where `containerStyle` is spread
 * later and so overrides them. Focus is kept in state only to be shown as `data-focused`.
 */
import { type ComponentPropsWithRef, type CSSProperties, type ReactNode, useId, useState } from "react";
import { cn } from "./cn";
import { useFieldProblem } from "./field-problem";

/**
 * Only `sm` sets the vertical padding; with `lg` and `md` those two properties stay unset here.
 */
const sizes = {
  lg: { "--si-height": "62px", "--si-font-size": "18px", "--si-border-radius": "10px", "--si-padding-x": "12px" },
  md: { "--si-height": "58px", "--si-font-size": "18px", "--si-border-radius": "10px", "--si-padding-x": "12px" },
  sm: {
    "--si-height": "40px",
    "--si-font-size": "14px",
    "--si-border-radius": "8px",
    "--si-padding-x": "12px",
    "--si-padding-y": "8px",
    "--si-padding-y-bottom": "8px",
  },
};

/** Custom properties are plain text to the browser, but unknown to React's types. */
export type FieldStyle = CSSProperties & Record<`--${string}`, string | number>;

/**
 * The input's own `size`, a number of characters, is left out so that the name can choose a look
 * instead.
 */
export type StandardInputProps = Omit<ComponentPropsWithRef<"input">, "size"> & {
  label: ReactNode;
  /** A quiet word beside the label, such as "optional". */
  labelHint?: ReactNode;
  helperText?: ReactNode;
  errorText?: ReactNode;
  size?: "lg" | "md" | "sm";
  startIcon?: ReactNode;
  endIcon?: ReactNode;
  /** A button in the field, in the place of its icon. */
  endControl?: ReactNode;
  containerClassName?: string | undefined;
  containerStyle?: FieldStyle | undefined;
};

/** A line of text with its label above and help or an error below. */
export function StandardInput({
  id,
  label,
  labelHint,
  helperText,
  errorText: ownError,
  size = "lg",
  className,
  containerClassName,
  containerStyle,
  startIcon,
  endIcon,
  endControl,
  onFocus,
  onBlur,
  ...props
}: StandardInputProps) {
  const generatedId = useId();
  const [focused, setFocused] = useState(false);
  const found = useFieldProblem();
  // With `||` an empty string from the caller counts as no error, and the found problem still
  // shows.
  const errorText = ownError || found.problem;
  // The label points to this id, and the message's id is built on it: `email` gives
  // `email-helper`.
  const inputId = id ?? `std-${generatedId}`;
  const helperId = `${inputId}-helper`;
  // An error takes the place of the help text; the two are not shown together.
  const message = errorText || helperText;
  const callerInvalid = props["aria-invalid"];
  // React takes `aria-invalid` as a boolean or as text. A value such as "grammar" still reaches
  // the input, but does not mark the container.
  const invalid = Boolean(errorText) || callerInvalid === true || callerInvalid === "true";

  return (
    <div
      {...found.handlers}
      className={cn("standard-input", containerClassName)}
      style={{ ...sizes[size], ...containerStyle } as FieldStyle}
      data-focused={focused || undefined}
      data-invalid={invalid || undefined}
    >
      <label htmlFor={inputId}>
        {label} {labelHint && <span className="standard-input-hint">{labelHint}</span>}
      </label>
      <div className="standard-input-row">
        {startIcon && (
          <span aria-hidden="true" className="standard-input-icon" data-side="start">
            {startIcon}
          </span>
        )}
        <input
          {...props}
          id={inputId}
          className={className}
          onFocus={(event) => {
            // This handler stands after the spread props and would replace the caller's, so it has
            // to call that one itself.
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          aria-describedby={[props["aria-describedby"], message && helperId].filter(Boolean).join(" ") || undefined}
          aria-invalid={errorText ? true : callerInvalid}
        />
        {endIcon && (
          <span aria-hidden="true" className="standard-input-icon" data-side="end">
            {endIcon}
          </span>
        )}
        {endControl && (
          <span className="standard-input-icon pointer-events-auto" data-side="end">
            {endControl}
          </span>
        )}
      </div>
      {message && (
        <p id={helperId} className="standard-input-helper" role={errorText ? "alert" : undefined}>
          {message}
        </p>
      )}
    </div>
  );
}
