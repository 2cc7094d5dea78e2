/** As in 1234,50: how German papers write amounts. */
export const decimalText = (cents: bigint) => (Number(cents) / 100).toFixed(2).replace(".", ",");

export const amountText = (cents = 0n, currency = "EUR") => `${decimalText(cents)} ${currency}`;
