import type { z } from "zod";

/** The JSON of a body; the label begins the error. */
export function parseJsonBody(body: ArrayBuffer, label: string): unknown {
  try {
    return JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(body));
  } catch {
    throw new Error(`${label} must be valid JSON`);
  }
}

/** Checks bodies by the form rules that the pages use too. */
export function jsonBodyValidator(schema: z.ZodType): (body: ArrayBuffer) => void {
  return (body) => {
    const issue = schema.safeParse(parseJsonBody(body, "Request body")).error?.issues[0];
    if (issue) throw new Error(`Request body is invalid: ${[...issue.path, issue.message].join(": ")}`);
  };
}
