import {
  type MutateOptions,
  type UseMutationOptions,
  type UseMutationResult,
  useMutation,
  useQueryClient,
} from "@tanstack/react-query";
import { useCallback, useState } from "react";
import { useSomeTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { isTimeUp } from "../queries/classify-client-error";
import { type Change, createDelivery, keptDelivery } from "./deliver";
import { createPress } from "./press";

type ChangeOptions<Variables, Answer, Found> = Change<Variables, Answer, Found> &
  Pick<
    UseMutationOptions<Answer | Found, Error, Variables>,
    "onMutate" | "onSuccess" | "onError" | "onSettled" | "scope" | "retry" | "retryDelay"
  > & {
    /** Under this name, an attempt outlives its screen: who looks elsewhere after a failed payment doesn't pay twice. */
    keptAs?: string | undefined;
    /** With `keptAs`, the attempt outlives a reload and a crash too, for a day. */
    isStored?: boolean | undefined;
    /**
     * Names the record that leaves its list. The next slides under the pointer: for a second it can't be taken, and whoever
     * presses it reads why.
     */
    movesList?: ((variables: Variables) => string) | undefined;
  };

const meta = { silent: true };

/**
 * The one way to change something on the platform. Each change says how it comes out whether it has arrived when its answer
 * gets lost; one press is one change. The screen shows a failure itself.
 */
export function useChange<Variables = void, Answer = unknown, Found = Answer>({
  send,
  ifUnanswered,
  goesOnAfter,
  keptAs,
  isStored,
  movesList,
  ...callbacks
}: ChangeOptions<Variables, Answer, Found>): UseMutationResult<Answer | Found, Error, Variables> {
  const [{ deliver, press }] = useState(() => ({
    deliver: keptAs ? keptDelivery(keptAs, isStored) : createDelivery(),
    press: createPress(movesList),
  }));
  const client = useQueryClient();
  const t = useSomeTranslations("common", "listMoved");
  const onHeldBack = useCallback(() => void toast.info(t("listMoved"), { id: "list-moved" }), [t]);
  const change = useMutation<Answer | Found, Error, Variables>({
    ...callbacks,
    onError: (...failed) => unlessSilent(failed[0], callbacks.onError?.(...failed)),
    onSettled: (...ended) => unlessSilent(ended[1], callbacks.onSettled?.(...ended)),
    mutationFn: (variables) => deliver(variables, { send, ifUnanswered, goesOnAfter }),
    meta,
  });
  const { mutateAsync: start } = change;
  const mutateAsync = useCallback<typeof start>(
    (...call) => press(call[0] as Variables, () => start(...call), onHeldBack),
    [press, start, onHeldBack],
  );
  const mutate = useCallback(
    (variables: Variables, { onError, ...options }: MutateOptions<Answer | Found, Error, Variables> = {}) => {
      const begin = () => {
        const answer = start(variables, options);
        // The library would tell it only while the screen is there, and only of the last press.
        if (onError) answer.catch((failure) => onError(failure, variables, undefined, { client, meta }));
        return answer;
      };
      press(variables, begin, onHeldBack).catch(() => {});
    },
    [press, start, client, onHeldBack],
  ) as typeof change.mutate;
  return { ...change, mutate, mutateAsync };
}

/** Where the platform stays silent, nobody waits at his button for what the screen reads after the failure. */
export function unlessSilent(failure: unknown, reading: unknown): unknown {
  if (!isTimeUp(failure)) return reading;
  Promise.resolve(reading).catch(() => {});
  return undefined;
}
