import type { ReactNode } from "react";
import { StandardInput, type StandardInputProps } from "./standard-input";

export type InputProps = Omit<StandardInputProps, "label"> & { label?: ReactNode };

/** The kit's text field. Without a label it still keeps one for assistive technology. */
export function Input({ label = "", ...props }: InputProps) {
  return <StandardInput label={label} containerClassName={label ? undefined : "[&>label]:sr-only"} {...props} />;
}
