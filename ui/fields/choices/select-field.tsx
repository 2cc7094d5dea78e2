import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { Select, SelectContent, SelectItem, SelectTrigger, type SelectTriggerProps, SelectValue } from "./select";

export type SelectFieldShellProps = {
  id: string;
  label: ReactNode;
  helperText?: ReactNode;
  errorText?: ReactNode;
  className?: string | undefined;
  children: (control: {
    id: string;
    "aria-invalid": true | undefined;
    "aria-describedby": string | undefined;
  }) => ReactNode;
};

/** Puts a label above any control and help or an error below it. */
export function SelectFieldShell({ id, label, helperText, errorText, className, children }: SelectFieldShellProps) {
  const message = errorText || helperText;
  const messageId = `${id}-helper`;
  return (
    <div className={cn("flex w-full min-w-0 flex-col gap-1.5", className)}>
      <label htmlFor={id} className="font-medium text-label text-trovela-navy">
        {label}
      </label>
      {children({
        id,
        "aria-invalid": errorText ? true : undefined,
        "aria-describedby": message ? messageId : undefined,
      })}
      {message && (
        <p
          id={messageId}
          role={errorText ? "alert" : undefined}
          className={cn("m-0 text-[0.85rem]", errorText ? "text-destructive" : "text-trovela-grey")}
        >
          {message}
        </p>
      )}
    </div>
  );
}

export type SelectFieldOption<Value extends string = string> = { value: Value; label: string; disabled?: boolean };

export type SelectFieldProps<Value extends string> = Omit<SelectFieldShellProps, "children"> & {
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
  const chosen = options.find((option) => option.value === value);
  return (
    <SelectFieldShell {...shell}>
      {(control) => (
        <Select
          value={chosen?.value ?? null}
          disabled={disabled}
          onValueChange={(next: string | null) => {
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
