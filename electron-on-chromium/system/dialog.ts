import { isUnderTest } from "../chromium";

type Answer = { response: number; checkboxChecked?: boolean };
type OpenBox = { options: Electron.MessageBoxOptions; answer(answer: Answer): void };

/** The message boxes that wait for an answer, oldest first. */
export const openBoxes: OpenBox[] = [];

/** Tests answer message boxes. For anyone else a box is a line of output, and its harmless button is taken. */
export const dialog = {
  showMessageBox(
    ...given: [Electron.MessageBoxOptions] | [window: unknown, options: Electron.MessageBoxOptions]
  ): Promise<Electron.MessageBoxReturnValue> {
    const options = given[given.length - 1] as Electron.MessageBoxOptions;
    if (!isUnderTest) {
      console.info([options.message, options.detail].filter(Boolean).join("\n"));
      return Promise.resolve({ response: options.cancelId ?? options.defaultId ?? 0, checkboxChecked: false });
    }
    return new Promise((resolve) => {
      const box: OpenBox = {
        options,
        answer({ response, checkboxChecked = options.checkboxChecked ?? false }) {
          openBoxes.splice(openBoxes.indexOf(box), 1);
          resolve({ response, checkboxChecked });
        },
      };
      openBoxes.push(box);
    });
  },

  showErrorBox(title: string, content: string): void {
    console.error(`${title}\n${content}`);
  },
};
