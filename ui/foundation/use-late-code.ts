import { use, useEffect, useState } from "react";
import { LateTextsContext } from "#ui/environment";

const SIGNS_OF_USE = ["pointermove", "pointerdown", "keydown"];

let firstUse: Promise<void> | undefined;

/** Resolves when somebody begins to use the page. */
function whenUsed(): Promise<void> {
  firstUse ??= new Promise((resolve) => {
    const heard = new AbortController();
    const begin = () => {
      heard.abort();
      resolve();
    };
    for (const sign of SIGNS_OF_USE) {
      window.addEventListener(sign, begin, { capture: true, passive: true, signal: heard.signal });
    }
  });
  return firstUse;
}

const loaded = new WeakMap<() => Promise<unknown>, unknown>();

/**
 * Code that the first screen does without, such as a menu's: undefined until it is there. It loads when somebody begins to
 * use the page, or with `isWanted` as soon as that is true. `load` has to be the same function each time. The texts that come
 * after the first screen are then there, too.
 *
 * Wanted code that can't be had, as after an update, leads to the error page, where one can load anew: a button without
 * effect would say nothing. With `isOptional` the page goes on without it.
 */
export function useLateCode<Code>(
  load: () => Promise<Code>,
  isWanted?: boolean,
  { isOptional = false } = {},
): Code | undefined {
  const [code, setCode] = useState<{ value: Code | undefined; failure?: unknown }>(() => ({
    value: loaded.get(load) as Code | undefined,
  }));
  const lateTexts = use(LateTextsContext);
  if (code.failure) throw code.failure;
  const isLoaded = code.value !== undefined;

  useEffect(() => {
    if (isLoaded || isWanted === false) return;
    let isCurrent = true;
    const bring = async () => {
      if (!isWanted) await whenUsed();
      if (!isCurrent) return;
      const [value] = await Promise.all([load(), lateTexts?.load()]);
      loaded.set(load, value);
      if (isCurrent) setCode({ value });
    };
    bring().catch((failure) => {
      if (isCurrent && isWanted && !isOptional) setCode({ value: undefined, failure });
    });
    return () => {
      isCurrent = false;
    };
  }, [isLoaded, isWanted, isOptional, load, lateTexts]);
  return code.value;
}
