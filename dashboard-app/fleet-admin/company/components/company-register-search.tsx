/*
 * Lets the user search the company register, pick a candidate and hand the resulting profile to
 * the caller. A single `phase` drives the panel: a search leads from idle through searching to
 * found, and a pick from there through selecting to the callback. Both requests go through `ask`,
 * which cancels the one before, and their answers through `take`, which chooses the next phase or
 * leaves by `onPicked` or `onManual`. A failed pick ends in idle, so the candidates are gone and
 * the user searches again, with the query still in the field.
 */
import { type FormEvent, useEffect, useRef, useState } from "react";
import type {
  BusinessProfile,
  CompanyRegisterCandidate,
  CompanyRegisterLookup,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { IdentityVerificationLookupStatus as Status } from "#sdk/gen/payments/v1/identity_verification_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput, useArrival } from "#ui/foundation";
import {
  type RegisterScope,
  readCompanyRegisterEntry,
  registerFailure,
  searchCompanyRegister,
  shownRegisterStatus,
} from "../data/company-register";

/**
 * The lookup id exists only together with its candidates, because reading an entry needs both. A
 * note appears only in idle, so starting a new request clears it.
 */
type Phase =
  | { is: "idle"; note?: "expired" | "retry" }
  | { is: "searching" | "selecting" }
  | { is: "found"; lookupId: string; candidates: readonly CompanyRegisterCandidate[] };

type CompanyRegisterSearchProps = {
  /**
   * Passed unchanged to both register calls.
   */
  scope: RegisterScope;
  /**
   * Read on mount only; afterwards the field belongs to the user.
   */
  initialQuery: string;
  onPicked: (profile: BusinessProfile) => void;
  /** The user types the details; `notFound` when the register had nothing to offer. */
  onManual: (reason?: "notFound") => void;
};

/** Finds a company in the commercial register, so that nobody has to type its details. */
export function CompanyRegisterSearch({ scope, initialQuery, onPicked, onManual }: CompanyRegisterSearchProps) {
  const t = useTranslations("companyRegistry");
  const [query, setQuery] = useState(initialQuery);
  const [phase, setPhase] = useState<Phase>({ is: "idle" });
  // The field that has the focus is switched off while the register answers.
  const panel = useArrival<HTMLElement>(phase.is);
  // A ref and not state, since swapping the controller must not cause a render and the cleanup has
  // to see the newest one.
  const running = useRef<AbortController>(undefined);
  // Cancels on unmount, so a late answer can't call the parent's callbacks.
  useEffect(() => () => running.current?.abort(), []);
  const isBusy = phase.is === "searching" || phase.is === "selecting";

  /** One question at a time; what the last one still brings no longer counts. */
  async function ask(is: "searching" | "selecting", work: (signal: AbortSignal) => Promise<CompanyRegisterLookup>) {
    // The order matters: the old request is aborted before the new controller takes its place in
    // the ref, or nothing could reach it any more.
    running.current?.abort();
    const operation = new AbortController();
    running.current = operation;
    setPhase({ is });
    try {
      const lookup = await work(operation.signal);
      // Checks its own controller and not the ref, which may hold a newer one by now. An answer
      // that arrives despite the abort is dropped here.
      if (!operation.signal.aborted) take(lookup, is);
    } catch (error) {
      // An abort usually surfaces as a rejection too; it isn't a failure to report.
      if (operation.signal.aborted) return;
      // `manual` sends the user on to typing the details; the other results become the note shown
      // in idle.
      const failure = registerFailure(error);
      if (failure === "manual") onManual("notFound");
      else setPhase({ is: "idle", note: failure });
    }
  }

  function take(
    { lookupId, status, candidates, profile }: CompanyRegisterLookup,
    asked: "searching" | "selecting",
  ): void {
    // Both requests return the same type, so the question asked decides how a status is read.
    // FOUND with three candidates lists them after a search, but after a pick it ends in the retry
    // note.
    const isFound = asked === "searching" && status === Status.FOUND;
    // An empty hit list counts the same as an unavailable register, though only after a search.
    // UNAVAILABLE after a pick gives the retry note instead.
    const hasNothing = (isFound && candidates.length === 0) || (asked === "searching" && status === Status.UNAVAILABLE);
    // The order of the branches matters: the empty result has to be caught before `isFound`, or an
    // empty list would be shown. SELECTED without a profile falls through to retry.
    if (hasNothing) onManual("notFound");
    else if (isFound) setPhase({ is: "found", lookupId, candidates });
    else if (status === Status.SELECTED && profile) onPicked(profile);
    else setPhase({ is: "idle", note: status === Status.EXPIRED ? "expired" : "retry" });
  }

  function search(event: FormEvent): void {
    event.preventDefault();
    // React submit events bubble through the component tree, so a form around this one would
    // otherwise handle the search as its own submit.
    event.stopPropagation();
    if (query.trim() && !isBusy) ask("searching", (signal) => searchCompanyRegister(scope, query, signal));
  }

  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-label={t("title")}
      className="flex scroll-mt-24 flex-col gap-4 outline-none"
    >
      <h3 className="font-semibold text-base">{t("title")}</h3>
      <form onSubmit={search} className="flex items-end gap-2">
        <StandardInput
          size="sm"
          label={t("query")}
          value={query}
          disabled={isBusy}
          autoComplete="organization"
          containerClassName="flex-1"
          onChange={({ target }) => setQuery(target.value)}
        />
        <Button type="submit" size="chat" className="h-10 px-4" disabled={isBusy || !query.trim()}>
          {t("search")}
        </Button>
      </form>
      {isBusy && <Waiting key={phase.is} text={t(phase.is)} />}
      {phase.is === "idle" && phase.note && (
        <p role="alert" className="text-sm">
          {t(phase.note)}
        </p>
      )}
      {phase.is === "found" && (
        <ul className="divide-y divide-trovela-creme rounded-xl border border-trovela-creme bg-white">
          {phase.candidates.map((candidate) => (
            <Candidate
              key={candidate.candidateId}
              candidate={candidate}
              onPick={() =>
                ask("selecting", (signal) => readCompanyRegisterEntry(scope, phase.lookupId, candidate, signal))
              }
            />
          ))}
        </ul>
      )}
      <Button
        variant="link"
        size="sm"
        className="self-start px-0"
        onClick={() => {
          // Aborts first, so that an answer still on its way can't fill in a profile after the
          // user has chosen to type.
          running.current?.abort();
          onManual();
        }}
      >
        {t("manual")}
      </Button>
    </section>
  );
}

/**
 * Shows how long the current request has been running. The count starts at zero on every mount,
 * and the cleanup stops the timer.
 */
function Waiting({ text }: { text: string }) {
  const t = useTranslations("companyRegistry");
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setSeconds((waited) => waited + 1), 1000);
    return () => clearInterval(timer);
  }, []);
  // The counter is hidden from screen readers, so that the status text isn't accompanied by a
  // number changing each second.
  return (
    <div className="flex items-center gap-3 text-sm text-trovela-grey">
      <Spinner className="size-4 shrink-0" />
      <p role="status">{text}</p>
      <span aria-hidden="true" className="ms-auto tabular-nums">
        {t("waited", { seconds })}
      </span>
    </div>
  );
}

function Candidate({ candidate, onPick }: { candidate: CompanyRegisterCandidate; onPick: () => void }) {
  const t = useTranslations("companyRegistry");
  const status = shownRegisterStatus(candidate.status);
  // A status without a shown form puts a falsy value in the list instead of a translation.
  const details = [candidate.registrationNumber, candidate.legalFormLabel, status && t(`status.${status}`)];
  // The label joins the action and the company's name, because several buttons with the same text
  // would sound alike.
  return (
    <li className="flex flex-wrap items-center gap-3 p-4 text-sm">
      <div className="min-w-0 flex-1">
        <p className="font-medium">{candidate.name}</p>
        <p className="text-trovela-grey">{joinFacts(details)}</p>
      </div>
      <Button variant="outline" size="chat" aria-label={`${t("pick")}: ${candidate.name}`} onClick={onPick}>
        {t("pick")}
      </Button>
    </li>
  );
}
