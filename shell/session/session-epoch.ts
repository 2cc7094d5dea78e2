/** A caller's epoch no longer holds: the session has changed, or is just changing. */
export class SessionScopeChangedError extends Error {
  override readonly name = "SessionScopeChangedError";
  constructor() {
    super("The desktop session scope changed");
  }
}

declare const transition: unique symbol;

/** Stands for one change of the session, from its beginning to its release. Only its identity counts. */
export type TransitionToken = { readonly [transition]: true };

/**
 * Numbers the sessions of this run. Whatever a page starts holds the number that was current then, and is refused once
 * another one is, so that nothing of one user or organization reaches the next.
 */
export type SessionEpoch = {
  /** Fails while the session is changing, or when it is another one than expected. */
  assert(expectedEpoch?: number): void;
  /** From now until the release, `assert` and `capture` fail for everybody. */
  beginTransition(): TransitionToken;
  /** The current epoch, for work that begins now. */
  capture(): number;
  /** Moves the epoch on, once for each transition. */
  commitTransition(token: TransitionToken): number;
  current(): number;
  releaseTransition(token: TransitionToken): void;
};

type Options = {
  /** Cuts everything that still runs for the session that is about to end. */
  onTransitionBegin: () => void;
};

export function createSessionEpoch({ onTransitionBegin }: Options): SessionEpoch {
  let epoch = 0;
  const open = new Map<TransitionToken, { committedEpoch?: number }>();

  const assert = (expectedEpoch?: number) => {
    const isOther = expectedEpoch !== undefined && expectedEpoch !== epoch;
    if (open.size > 0 || isOther) throw new SessionScopeChangedError();
  };

  return {
    assert,
    beginTransition() {
      const token = Object.freeze({}) as TransitionToken;
      open.set(token, {});
      try {
        onTransitionBegin();
      } catch (error) {
        open.delete(token);
        throw error;
      }
      return token;
    },
    capture() {
      assert();
      return epoch;
    },
    commitTransition(token) {
      const record = open.get(token);
      if (!record) throw new SessionScopeChangedError();
      if (record.committedEpoch === undefined) {
        if (epoch === Number.MAX_SAFE_INTEGER) throw new Error("Desktop session epoch is exhausted");
        epoch += 1;
        record.committedEpoch = epoch;
      }
      return record.committedEpoch;
    },
    current: () => epoch,
    releaseTransition(token) {
      open.delete(token);
    },
  };
}
