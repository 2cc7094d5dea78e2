/** The same for the same values, however often a form has put them together. */
export const keyOf = (values: unknown): string =>
  JSON.stringify(values, (_, value: unknown) => {
    if (typeof value === "bigint") return `${value}n`;
    return value instanceof File ? [value.name, value.size, value.lastModified] : value;
  }) ?? "";
