/*
 * Gives the readiness forms one look for their messages: a toned box for where things stand, an
 * alert built on the same box, a waiting line and a field error. The tone picks the colours from a
 * table, and the ARIA roles make the alert, the waiting line and the field error known to screen
 * readers.
 */
import { CircleCheck } from "lucide-react";
import type { ReactNode } from "react";
import { cn, Spinner } from "#ui/foundation";

export type ReadinessNoticeTone = "neutral" | "info" | "warning" | "success";

/**
 * The Record type demands an entry for each tone, so a new tone without classes does not compile.
 */
const TONES: Record<ReadinessNoticeTone, string> = {
  neutral: "border-trovela-creme-dark bg-trovela-surface",
  info: "border-sky-border bg-sky-surface",
  warning: "border-amber-border bg-amber-surface",
  success: "border-green-border bg-green-surface",
};

type ReadinessNoticeProps = {
  tone: ReadinessNoticeTone;
  title: ReactNode;
  body?: ReactNode;
  /** Short facts, each on a line of its own. */
  meta?: readonly string[];
  note?: ReactNode;
};

/** Says above a form where things stand. */
export function ReadinessNotice({ tone, title, body, meta = [], note }: ReadinessNoticeProps) {
  // Each meta line uses its own text as its React key, so the texts within one notice have to
  // differ.
  return (
    <section className={cn("flex flex-col gap-1 rounded-xl border p-4 text-sm", TONES[tone])}>
      <p className="flex items-center gap-2 font-semibold">
        {tone === "success" && <CircleCheck aria-hidden="true" className="size-4 shrink-0 text-green-text" />}
        {title}
      </p>
      {body && <p>{body}</p>}
      {meta.map((text) => (
        <p key={text} className="text-trovela-grey text-xs">
          {text}
        </p>
      ))}
      {note && <p className="text-amber-strong">{note}</p>}
    </section>
  );
}

type ReadinessAlertProps = { title: ReactNode; body?: ReactNode; children?: ReactNode };

/** Says what went wrong and offers what helps. */
export function ReadinessAlert({ title, body, children }: ReadinessAlertProps) {
  // The role sits on the outer element, so the buttons passed as children belong to the alert as
  // well.
  return (
    <div role="alert" className="flex flex-col gap-3">
      <ReadinessNotice tone="warning" title={title} body={body} />
      {children && <div className="flex flex-wrap gap-2">{children}</div>}
    </div>
  );
}

/**
 * The status role is announced politely, without interrupting, unlike the alert role used for
 * errors.
 */
export function ReadinessPendingStatus({ label }: { label: string }) {
  return (
    <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
      <Spinner className="size-4" />
      {label}
    </p>
  );
}

export function ReadinessFieldError({ children }: { children: ReactNode }) {
  return (
    <p role="alert" className="text-destructive text-sm">
      {children}
    </p>
  );
}
