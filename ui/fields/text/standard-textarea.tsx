/*
 * Draws a multi-line field whose line below the text shows an error or, without one, the helper
 * text. An error comes from the caller or from `useFieldProblem`, whose handlers sit on the outer
 * element and hear the events of the textarea inside. Other properties, `className` among them, go
 * to the textarea; the container has its own.
 */
import { type ComponentPropsWithRef, type ReactNode, useId, useState } from "react";
import type { FieldStyle } from "#ui/foundation";
import { cn, useFieldProblem } from "#ui/foundation";

/**
 * Pixels counted per row for the minimum height: the default 4 rows give 136px, and a `minRows` of
 * 1 is raised to 3, so 102px.
 */
const ROW_HEIGHT = 34;

export type StandardTextareaProps = ComponentPropsWithRef<"textarea"> & {
  label: ReactNode;
  labelHint?: ReactNode;
  helperText?: ReactNode;
  errorText?: ReactNode;
  containerClassName?: string | undefined;
  containerStyle?: FieldStyle | undefined;
  minRows?: number;
};

/** Several lines of text with the label above. */
export function StandardTextarea({
  id,
  label,
  labelHint,
  helperText,
  errorText,
  containerClassName,
  containerStyle,
  minRows = 4,
  onFocus,
  onBlur,
  ...props
}: StandardTextareaProps) {
  const generatedId = useId();
  const textareaId = id ?? `std-textarea-${generatedId}`;
  const messageId = `${textareaId}-helper`;
  const [focused, setFocused] = useState(false);
  const found = useFieldProblem();
  // `||` lets an empty `errorText` fall through to the problem found on submission.
  const error = errorText || found.problem;
  // A caller may mark the field through `aria-invalid` alone; it then looks invalid without an
  // error text.
  const invalid = Boolean(error) || props["aria-invalid"] === true || props["aria-invalid"] === "true";
  const message = error || helperText;

  return (
    <div
      {...found.handlers}
      className={cn("standard-textarea", containerClassName)}
      style={{ "--st-min-height": `${Math.max(minRows, 3) * ROW_HEIGHT}px`, ...containerStyle } as FieldStyle}
      data-focused={focused || undefined}
      data-invalid={invalid || undefined}
    >
      <label htmlFor={textareaId}>
        {label} {labelHint && <span className="standard-input-hint">{labelHint}</span>}
      </label>
      <textarea
        {...props}
        id={textareaId}
        aria-describedby={[props["aria-describedby"], message && messageId].filter(Boolean).join(" ") || undefined}
        aria-invalid={invalid || undefined}
        onFocus={(event) => {
          // These handlers replace those of the spread properties, so the caller's own must be
          // called by hand here and on blur.
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
      />
      {message && (
        <p id={messageId} className="standard-input-helper" role={error ? "alert" : undefined}>
          {message}
        </p>
      )}
    </div>
  );
}
