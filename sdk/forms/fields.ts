import { z } from "zod";

/** A text without surrounding blanks, from one character to `max`. */
export const textField = (max: number, missing?: string) => z.string().trim().min(1, missing).max(max);

export const idField = textField(200);
export const labelField = textField(200);
export const versionField = z.int().min(0);
export const dateTimeField = z.iso.datetime({ offset: true });
export const clockTimeField = z
  .string()
  .trim()
  // A wrong time ends the check: it must not also count as earlier or later than another.
  .regex(/^(?:[01]\d|2[0-3]):[0-5]\d$/, { error: "Use HH:mm", abort: true });
export const monthField = z
  .string()
  .trim()
  .regex(/^\d{4}-(?:0[1-9]|1[0-2])$/, "Use YYYY-MM");
export const dateField = z.string().trim().pipe(z.iso.date());

export const hasDuplicates = (values: readonly unknown[]) => new Set(values).size < values.length;
