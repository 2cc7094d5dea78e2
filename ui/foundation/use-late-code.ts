import { useEffect, useState } from "react";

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
 * use the page, or with `isWanted` as soon as that is true. `load` has to be the same function each time.
 */
export function useLateCode<Code>(load: () => Promise<Code>, isWanted?: boolean): Code | undefined {
  const [code, setCode] = useState(() => ({ value: loaded.get(load) as Code | undefined }));
  const isLoaded = code.value !== undefined;

  useEffect(() => {
    if (isLoaded || isWanted === false) return;
    let isCurrent = true;
    const bring = async () => {
      if (!isWanted) await whenUsed();
      if (!isCurrent) return;
      const value = await load();
      loaded.set(load, value);
      if (isCurrent) setCode({ value });
    };
    // Whoever needs it asks again with the next mount.
    bring().catch(() => {});
    return () => {
      isCurrent = false;
    };
  }, [isLoaded, isWanted, load]);
  return code.value;
}
