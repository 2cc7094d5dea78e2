import { classifyClientError, isTurnedAway, isUnanswered } from "../queries/classify-client-error";
import { persistently } from "../queries/persistently";
import { sendChange } from "../queries/send-change";
import { registerSessionCache } from "../session-state/session-clean-up";
import { keyOf } from "./key-of";
import { attemptsInMemory, type OpenAttempts, storedAttempts } from "./open-attempts";
import { createPress } from "./press";

type Listed = { id: string; version?: bigint | number | undefined };

/**
 * How it comes out whether a change has arrived whose answer got lost:
 *
 * - `again`: the next press may send it once more. The platform does it once, by its request id; or it only sets a value; or
 *   nothing stays of it, as of a download.
 * - a function: the record decides. It gives the answer that was lost, or nothing if the change is not there.
 * - `newIn`: for what is created, or saved under a version. What the list did not hold before is the answer, if it `isIt`.
 */
export type IfUnanswered<Variables, Found> =
  | "again"
  | ((sent: Variables) => Promise<Found | undefined>)
  | {
      newIn: (sent: Variables) => Promise<readonly (Found & Listed)[]>;
      isIt: (record: Found, sent: Variables) => boolean;
      /**
       * The same list as the page holds it, so that a creation need not read it first. Nothing if it isn't there as a whole. What is
       * saved under a version needs the list as it is at that moment.
       */
      held?: (sent: Variables) => readonly Listed[] | undefined;
    };

export type Change<Variables, Answer, Found> = {
  /** `attempt` stays the same for the same variables until the platform has answered. It goes along as request id. */
  send: (variables: Variables, attempt: string) => Promise<Answer>;
  ifUnanswered: IfUnanswered<Variables, Found>;
  /** Which refusals leave the attempt open as well, as when a card is declined: the next press goes on with the same payment. */
  goesOnAfter?: ((failure: unknown) => boolean) | undefined;
};

/** A record that is gone can't tell. Then the platform does, which still knows the attempt. */
function unlessGone(failure: unknown): undefined {
  if (classifyClientError(failure) !== "expected") throw failure;
}

const nameOf = ({ id, version }: Listed) => `${id} ${version ?? ""}`;

/** Sends changes, none of them twice. What nobody knows after all is found out before the same is sent again. */
export function createDelivery(
  newId: () => string = () => crypto.randomUUID(),
  attempts: OpenAttempts = attemptsInMemory(),
) {
  const press = createPress();

  async function deliver<Variables, Answer, Found>(
    variables: Variables,
    { send, ifUnanswered, goesOnAfter }: Change<Variables, Answer, Found>,
  ): Promise<Answer | Found> {
    const note = await attempts(keyOf(variables));
    const earlier = await note.read();
    const listed =
      typeof ifUnanswered === "object" && !earlier
        ? (ifUnanswered.held?.(variables) ?? (await ifUnanswered.newIn(variables)))
        : [];
    const attempt = earlier ?? { id: newId(), before: listed.map(nameOf) };
    if (!earlier) await note.write(attempt);

    const sendIt = () => send(variables, attempt.id);
    const findIt = async () => {
      if (typeof ifUnanswered === "function") return ifUnanswered(variables);
      if (typeof ifUnanswered === "string") return undefined;
      const records = await ifUnanswered.newIn(variables);
      return records.find((record) => !attempt.before.includes(nameOf(record)) && ifUnanswered.isIt(record, variables));
    };
    // As long as nobody can look, the attempt stays open.
    const found = earlier && (await persistently(findIt).catch(unlessGone));
    try {
      const answer = found ?? (await sendChange(sendIt, findIt));
      await note.remove();
      return answer;
    } catch (failure) {
      const isOpen = isUnanswered(failure) || (earlier && isTurnedAway(failure));
      if (!isOpen && !goesOnAfter?.(failure)) await note.remove();
      throw failure;
    }
  }
  // Who comes back to a screen may find his change still on its way.
  return <Variables, Answer, Found>(variables: Variables, change: Change<Variables, Answer, Found>) =>
    press(variables, () => deliver(variables, change));
}

const kept = new Map<string, ReturnType<typeof createDelivery>>();
registerSessionCache(() => kept.clear());

/** A delivery whose open attempts outlive their screen, until the session ends; those that are stored, a reload too. */
export function keptDelivery(name: string, isStored = false): ReturnType<typeof createDelivery> {
  const delivery = kept.get(name) ?? createDelivery(undefined, isStored ? storedAttempts(name) : undefined);
  kept.set(name, delivery);
  return delivery;
}
