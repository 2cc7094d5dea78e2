const EMAIL = /^[^\s@<>()[\],;:"]+@[^\s@<>()[\],;:"]+\.[^\s@<>()[\],;:".]+$/;

export type AddressProblem = "invalidEmail" | "duplicate" | "full";

/** Takes typed or pasted addresses into a list. What is wrong with the last refused one is told. */
export function addAddresses(
  addresses: readonly string[],
  typed: string,
  limit: number,
): { addresses: string[]; problem?: AddressProblem } {
  const list = [...addresses];
  let problem: AddressProblem | undefined;
  for (const piece of typed.split(/[\s,;]+/).filter(Boolean)) {
    if (!EMAIL.test(piece)) problem = "invalidEmail";
    else if (list.includes(piece)) problem = "duplicate";
    else if (list.length >= limit) problem = "full";
    else list.push(piece);
  }
  return { addresses: list, ...(problem && { problem }) };
}
