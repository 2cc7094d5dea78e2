import { startTransition, useEffect, useState } from "react";

/** How many rows a table draws: first those that fit the window, and the others once these are on the screen. */
export function useFirstRows(firstRows = Number.POSITIVE_INFINITY): number {
  const [shownRows, setShownRows] = useState(firstRows);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => startTransition(() => setShownRows(Number.POSITIVE_INFINITY)));
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, []);
  return shownRows;
}
