/** Spreadsheets keep a day as the number of days since then, and a time as a part of one. */
const EPOCH_MS = Date.UTC(1899, 11, 30);
const LAST_DAY = 2_958_465;

/** The built-in formats that show a day or a time. */
const isDateFormat = (id: number) => (id >= 14 && id <= 22) || (id >= 45 && id <= 47);

/** Of each style of cells, whether it shows a number as a day or a time. */
export function dateStyles(styles: string): boolean[] {
  const own = new Map(
    [...styles.matchAll(/<numFmt [^>]*>/g)].map(([format]) => {
      const code = /formatCode="([^"]*)"/.exec(format)?.[1] ?? "";
      // Colours, languages and words stand in a format too; only [h] and the like are times.
      const letters = code.replace(/&quot;.*?&quot;|\\.|\[(?!h+\]|m+\]|s+\])[^\]]*\]/gi, "");
      return [Number(/numFmtId="(\d+)"/.exec(format)?.[1]), /[dmyhs]/i.test(letters)];
    }),
  );
  const cellStyles = /<cellXfs.*?<\/cellXfs>/s.exec(styles)?.[0] ?? "";
  return [...cellStyles.matchAll(/<xf [^>]*?numFmtId="(\d+)"/g)].map(
    ([, id]) => own.get(Number(id)) ?? isDateFormat(Number(id)),
  );
}

/** A number as in 2027-01-15, 08:30, or both. What is no day stays as it stands there. */
export function shownDate(number: string): string {
  const days = Number.parseFloat(number);
  if (!(days >= 0 && days <= LAST_DAY)) return number;
  const minutes = Math.round(days * 1_440);
  const [day = "", time = ""] = new Date(EPOCH_MS + minutes * 60_000).toISOString().split("T");
  if (days < 1) return time.slice(0, 5);
  return minutes % 1_440 === 0 ? day : `${day} ${time.slice(0, 5)}`;
}
