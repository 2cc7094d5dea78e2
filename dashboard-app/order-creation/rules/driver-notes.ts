/** Lines that earlier versions wrote into the notes about payment and billing. */
const WRITTEN_BY_THE_FORM = [
  /^payment method:.*\.\s*(?:sender|recipient|receiver) pays on delivery\.$/i,
  /^zahlungsart:.*\.\s*(?:absender|empf[äa]nger) zahlt bei der [üu]bergabe\.$/i,
  /^billing:\s*charged on monthly statement after completion\.$/i,
];

/** What the customer himself wrote for the driver. */
export function cleanDriverNotes(text: string): string {
  return text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter((line) => line && !WRITTEN_BY_THE_FORM.some((form) => form.test(line)))
    .join("\n");
}
