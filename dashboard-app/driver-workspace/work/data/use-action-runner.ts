import { useState } from "react";
import { dateFormats } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { tourErrorFromRpc } from "#app/tours";
import { ProofFileError } from "#app/transport-documents/proof";
import { joinFacts } from "#sdk/locale";
import { useLocale, useSomeTranslations, useTranslations } from "#ui/environment";
import { NoShowTooEarlyError } from "./report-no-show";

const tourTexts = {
  stop_out_of_sequence: "tour.errors.outOfSequence",
  acknowledgement_required: "tour.errors.takeOverFirst",
  decision_pending: "tour.errors.decisionPending",
} as const;

const isTourText = (kind: string | undefined): kind is keyof typeof tourTexts =>
  kind !== undefined && Object.hasOwn(tourTexts, kind);

export type DriverStep<Name, Now> = {
  name: Name;
  /** What is wanted, and at which stop, as values: the same tried again is the same change. */
  what: unknown;
  send: (requestId: string) => Promise<unknown>;
  /** Whether the order shows it: it decides when the answer gets lost. */
  isDone: (now: Now) => boolean;
};

type ActionRunner<Now> = {
  /** Reads where the order stands, for a step whose answer got lost. */
  read: () => Promise<Now>;
  /** Shows where the order stands after each step, and answers that place. */
  refresh: () => Promise<string>;
  /** Where the order stands now. */
  place: string;
};

/** Runs one step of an order at a time. A failure belongs to the place at which the order stood after it. */
export function useActionRunner<Name, Now>({ read, refresh, place }: ActionRunner<Now>) {
  const t = useTranslations("fleetDriver.execution");
  const tExecution = useTranslations("orderExecution");
  const tProof = useSomeTranslations("orderPodUpload", "fileProcessingFailed");
  const locale = useLocale();
  const [placeAfter, setPlaceAfter] = useState("");
  const { mutateAsync, isPending, error, variables } = useChange({
    send: ({ send }: DriverStep<Name, Now>, requestId) => send(requestId),
    ifUnanswered: async ({ isDone }) => isDone(await read()) || undefined,
    onSettled: async () => setPlaceAfter(await refresh()),
  });
  const textOf = (failure: Error) => {
    if (failure instanceof NoShowTooEarlyError) {
      return t("noShowFrom", { time: dateFormats(locale).time(failure.possibleFrom) });
    }
    if (failure instanceof ProofFileError) return joinFacts([failure.fileName, tProof("fileProcessingFailed")]);
    const kind = tourErrorFromRpc(failure)?.kind;
    return isTourText(kind) ? t(tourTexts[kind]) : tExecution("actionError");
  };

  return {
    /** Answers whether it was done. */
    run: async (step: DriverStep<Name, Now>): Promise<boolean> =>
      !isPending &&
      mutateAsync(step).then(
        () => true,
        () => false,
      ),
    isBusy: isPending,
    failure: error &&
      variables &&
      placeAfter === place && {
        name: variables.name,
        text: textOf(error),
      },
  };
}
