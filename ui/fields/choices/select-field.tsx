/*
 * Joins a select to a label and a message below it. The shell derives the ids and ARIA attributes
 * and hands them to a render function, so it can frame other controls too. The field on top of it
 * fills in a select from a list of options and translates between its plain strings and the
 * caller's value type.
 */
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { Field } from "../field";
import { Select, SelectContent, SelectItem, SelectTrigger, type SelectTriggerProps, SelectValue } from "./select";

export type SelectFieldShellProps = {
  /**
   * Has to be unique on the page, as the id of the message is derived from it: "city" gives
   * "city-helper".
   */
  id: string;
  label: ReactNode;
  helperText?: ReactNode;
  errorText?: ReactNode;
  className?: string | undefined;
  /**
   * The control has to spread these attributes on its focusable element, or label and message are
   * not tied to it.
   */
  children: (control: {
    id: string;
    "aria-invalid": true | undefined;
    "aria-describedby": string | undefined;
  }) => ReactNode;
};

/** Puts a label above any control and help or an error below it. */
export function SelectFieldShell({ id, label, helperText, errorText, className, children }: SelectFieldShellProps) {
  // Help and error share this id. The control refers to it only if one of them is given, so that
  // it does not point at nothing.
  const messageId = `${id}-helper`;
  return (
    <Field
      htmlFor={id}
      messageId={messageId}
      label={label}
      hint={helperText}
      error={errorText}
      className={cn("w-full [&>p]:text-[0.85rem]", className)}
    >
      {children({
        id,
        "aria-invalid": errorText ? true : undefined,
        "aria-describedby": errorText || helperText ? messageId : undefined,
      })}
    </Field>
  );
}

export type SelectFieldOption<Value extends string = string> = { value: Value; label: string; disabled?: boolean };

export type SelectFieldProps<Value extends string> = Omit<SelectFieldShellProps, "children"> & {
  /**
   * Empty, null or a value that no option has all mean that nothing is chosen.
   */
  value: Value | "" | null | undefined;
  options: readonly SelectFieldOption<Value>[];
  onValueChange: (value: Value) => void;
  placeholder?: string;
  size?: SelectTriggerProps["size"];
  disabled?: boolean;
};

/** One choice from a short list, with its label above. */
export function SelectField<Value extends string>({
  value,
  options,
  onValueChange,
  placeholder,
  size,
  disabled,
  ...shell
}: SelectFieldProps<Value>) {
  // With options "a" and "b", the value "c" finds none: the select gets null and the placeholder
  // stands in.
  const chosen = options.find((option) => option.value === value);
  return (
    <SelectFieldShell {...shell}>
      {(control) => (
        <Select
          value={chosen?.value ?? null}
          disabled={disabled}
          onValueChange={(next: string | null) => {
            // Looking the string up gives it back its narrower type without a cast. Null matches
            // no option, so the caller does not hear of it.
            const option = options.find((candidate) => candidate.value === next);
            if (option) onValueChange(option.value);
          }}
        >
          <SelectTrigger {...control} size={size} className="aria-invalid:border-destructive">
            <SelectValue placeholder={placeholder}>{chosen?.label}</SelectValue>
          </SelectTrigger>
          <SelectContent position="popper">
            {options.map((option) => (
              <SelectItem key={option.value} value={option.value} disabled={option.disabled}>
                {option.label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
    </SelectFieldShell>
  );
}
