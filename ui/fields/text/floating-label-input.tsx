/*
 * Draws a text input and works out its measurements in script, handing them to the stylesheet as
 * custom properties, while focus, content and errors go there as data attributes. The value may be
 * the caller's or the field's own. The end adornment is measured as it resizes, and its width
 * flows back into the input's padding so that text does not run beneath it.
 */
import { type ComponentPropsWithRef, type ReactNode, useCallback, useId, useState } from "react";
import type { FieldStyle } from "#ui/foundation";
import { cn } from "#ui/foundation";

const FONT_SIZE = 18;
/**
 * The fixed room at the start, and the least room at the end, when there is an adornment.
 */
const ADORNMENT_PADDING = 44;
const PADDING = 12;

export type FloatingLabelInputProps = Omit<ComponentPropsWithRef<"input">, "size"> & {
  label: ReactNode;
  helperText?: ReactNode;
  errorText?: ReactNode;
  size?: "lg" | "md";
  startAdornment?: ReactNode;
  endAdornment?: ReactNode;
  borderColor?: string;
  containerClassName?: string | undefined;
  /**
   * Spread after the computed geometry, so it can override any of those properties.
   */
  containerStyle?: FieldStyle | undefined;
};

/** A line of text whose label stands in the field and makes room when somebody types. */
export function FloatingLabelInput({
  id,
  label,
  helperText,
  errorText,
  size = "lg",
  startAdornment,
  endAdornment,
  value,
  defaultValue,
  onChange,
  onFocus,
  onBlur,
  borderColor,
  containerClassName,
  containerStyle,
  placeholder,
  ...props
}: FloatingLabelInputProps) {
  const generatedId = useId();
  // The label and the description both need an id to refer to, so one is generated when the caller
  // gives none.
  const inputId = id ?? `fli-${generatedId}`;
  const descriptionId = `${inputId}-desc`;
  const [focused, setFocused] = useState(false);
  // Follows every change, but is shown only while `value` is undefined or null.
  const [ownValue, setOwnValue] = useState(defaultValue ?? "");
  const [adornmentWidth, measureAdornment] = useMeasuredWidth();

  // An empty string from the caller counts as a value and is shown as such; `||` would bring back
  // the field's own text.
  const shownValue = value ?? ownValue;
  const description = errorText || helperText;
  // The attribute may arrive as a boolean or as a string, and both forms count.
  const invalid = Boolean(errorText) || props["aria-invalid"] === true || props["aria-invalid"] === "true";
  const height = size === "lg" ? 62 : 58;

  // For "lg" the label rests at 62 / 2 - 18 * 0.65 = 19.3px, for "md" at 17.3px. An end adornment
  // 40px wide gets 60px of padding, one 20px wide gets the minimum of 44px.
  const geometry: FieldStyle = {
    "--fli-height": `${height}px`,
    "--fli-padding-left": `${startAdornment ? ADORNMENT_PADDING : PADDING}px`,
    "--fli-padding-right": `${endAdornment ? Math.max(ADORNMENT_PADDING, adornmentWidth + 20) : PADDING}px`,
    "--fli-label-rest-top": `${height / 2 - FONT_SIZE * 0.65}px`,
    "--fli-label-rest-size": `${FONT_SIZE}px`,
    "--fli-label-float-size": "12px",
    "--fli-font-size": `${FONT_SIZE}px`,
    "--fli-border-color": borderColor ?? "#E8EAEC",
    "--fli-border-radius": "10px",
  };

  // A value of 0 counts as content, because its text has one character. The placeholder waits for
  // focus, as the resting label would otherwise share its place.
  return (
    <div
      className={cn("floating-input", containerClassName)}
      style={{ ...geometry, ...containerStyle }}
      data-focused={focused || undefined}
      data-has-value={String(shownValue).length > 0 || undefined}
      data-invalid={invalid || undefined}
    >
      {startAdornment && (
        <span className="floating-input-adornment" data-side="start">
          {startAdornment}
        </span>
      )}
      <input
        aria-describedby={description ? descriptionId : undefined}
        aria-invalid={invalid || undefined}
        {...props}
        id={inputId}
        value={shownValue}
        placeholder={focused ? placeholder : undefined}
        onChange={(event) => {
          setOwnValue(event.target.value);
          onChange?.(event);
        }}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
      />
      <label htmlFor={inputId}>{label}</label>
      {endAdornment && (
        <span ref={measureAdornment} className="floating-input-adornment" data-side="end">
          {endAdornment}
        </span>
      )}
      {description && (
        <p id={descriptionId} className="floating-input-description" role={errorText ? "alert" : undefined}>
          {description}
        </p>
      )}
    </div>
  );
}

/** The width of an element, followed through every change of its size. */
function useMeasuredWidth() {
  const [width, setWidth] = useState(0);
  // The empty dependency list keeps this ref the same between renders. A new function each time
  // would make React detach it and observe the element anew. Where `ResizeObserver` does not
  // exist, the width stays 0 and the minimum padding applies.
  const measure = useCallback((element: HTMLElement | null) => {
    if (!element || typeof ResizeObserver === "undefined") return;
    const observer = new ResizeObserver(() => setWidth(element.getBoundingClientRect().width));
    observer.observe(element);
    // React runs this as the ref's cleanup when the adornment goes, so the observer does not
    // outlive its element.
    return () => observer.disconnect();
  }, []);
  return [width, measure] as const;
}
