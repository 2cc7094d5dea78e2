/*
 * Checks that a press reaches the button it was meant for, when the page changes between two
 * presses or in the middle of one. The tests draw plain buttons over the bench page, and click
 * handlers write into the page's title, which serves as the log that is compared at the end.
 * showButtons and showForm both replace the element with the id "buttons" and clear the title, so
 * a case starts without traces of the one before.
 */
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { sharedBench } from "./bench-browser";

const openBench = sharedBench();

/** What the answer to a press does with its button. */
type Answer = "takes it away" | "renames it" | "turns it" | "leaves it" | "moves the focus on";

/** Three buttons in a column. The page's title names those that were pressed. */
async function showButtons(page: Page, answer: Answer): Promise<void> {
  // The function runs in the page and sees nothing of this scope, so the answer is handed in as an
  // argument.
  await page.evaluate((answer) => {
    document.title = "";
    document.querySelector("#buttons")?.remove();
    const list = document.createElement("div");
    list.id = "buttons";
    // Covers the whole window, so the buttons lie at known places: 40 px each, the first from 0 to
    // 40, the second from 40 to 80.
    list.style.cssText = "position:fixed;inset:0;z-index:9999;background:white";
    for (const name of ["a", "b", "c"]) {
      const button = document.createElement("button");
      button.textContent = "Accept";
      button.style.cssText = "display:block;height:40px;width:200px";
      if (answer === "turns it") button.setAttribute("aria-pressed", "false");
      const settle = () => {
        // Read before the button is removed, because a removed element has no sibling any more.
        const next = button.nextElementSibling;
        if (answer === "takes it away") button.remove();
        if (answer === "renames it" || answer === "turns it") button.textContent = "Undo";
        if (answer !== "leaves it" && next instanceof HTMLElement) next.focus();
        // The sign that the answer has come, for which the test waits before it presses again.
        list.setAttribute("data-answered", "");
      };
      button.onclick = () => {
        document.title += name;
        // The answer comes 30 ms after the press. The second press starts one as well, which may
        // run when the next case is already drawn; it then works on the detached list and can't
        // move the focus.
        setTimeout(settle, 30);
      };
      list.append(button);
    }
    document.body.append(list);
    list.querySelector("button")?.focus();
  }, answer);
}

/**
 * Called with 1 for the first press and 2 for the second. "two clicks" ignores the number, so both
 * are single clicks; "a double click" passes it on, which marks the second as part of a pair. "a
 * held Enter" goes down without coming up, so its second call is a key repeat.
 */
const presses = {
  "two clicks": (page: Page) => page.mouse.click(20, 20),
  "a double click": async (page: Page, clickCount: number) => {
    await page.mouse.move(20, 20);
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
  },
  "two Enters": (page: Page) => page.keyboard.press("Enter"),
  "a held Enter": (page: Page) => page.keyboard.down("Enter"),
};

it("lets a second press reach only what the first one meant", async () => {
  const { page } = await openBench({ parts: ["foundation"] });
  // The last column lists the buttons pressed. When "a" is taken away, "b" moves up under the
  // mouse: a separate click reaches it, "ab", while the second half of a double click must not,
  // "a". A button that stays or is a toggle takes both halves, "aa".
  const cases: [by: keyof typeof presses, answer: Answer, pressed: string][] = [
    ["two clicks", "takes it away", "ab"],
    ["a double click", "takes it away", "a"],
    ["a double click", "renames it", "a"],
    ["a double click", "turns it", "aa"],
    ["a double click", "leaves it", "aa"],
    ["two Enters", "moves the focus on", "ab"],
    ["a held Enter", "moves the focus on", "a"],
  ];
  for (const [by, answer, pressed] of cases) {
    await showButtons(page, answer);
    await presses[by](page, 1);
    await page.locator("[data-answered]").waitFor();
    await presses[by](page, 2);
    expect(await page.title(), `${by} on a button, and the answer ${answer}`).toBe(pressed);
    // The answer has led the keyboard on to the second button, and the stray click leaves it there.
    if (answer === "renames it") expect(await page.locator("button + button:focus").count()).toBe(1);
    // A held Enter is still down here, and a following case would begin with a repeat.
    await page.keyboard.up("Enter");
  }
});

/** A field, and below it a button that gives way to the error with which the field is left. */
async function showForm(page: Page, errorHeight: number): Promise<void> {
  await page.evaluate((errorHeight) => {
    document.title = "";
    document.querySelector("#buttons")?.remove();
    const form = document.createElement("div");
    form.id = "buttons";
    form.style.cssText = "position:fixed;inset:0;z-index:9999;background:white";
    const [field, button] = [document.createElement("input"), document.createElement("button")];
    // The field lies from 0 to 40 px and the button from 40 to 80, so the mouse at 60 goes down on
    // the button's middle.
    for (const part of [field, button]) part.style.cssText = "display:block;margin:0;height:40px;width:200px";
    // Pressing the button takes the focus from the field, so the button moves in the middle of the
    // press: with 60 px it ends up from 100 to 140.
    field.onblur = () => {
      field.style.marginBottom = `${errorHeight}px`;
    };
    // When the mouse goes down on one element and up on another, the browser sends the click to
    // their common ancestor, here the form. Listening on the form catches that as "beside".
    form.onclick = ({ target }) => {
      document.title += target === button ? "button" : "beside";
    };
    form.append(field, button);
    document.body.append(form);
    field.focus();
  }, errorHeight);
}

it("presses the button that the mouse went down on, though it slides away before the mouse goes up", async () => {
  const { page } = await openBench({ parts: ["foundation"] });
  // 60 and 75 both lie where the button was when the mouse went down, so letting go there still
  // counts as its press. 20 is on the field, which means the user has changed their mind.
  const cases = [
    { name: "stays", errorHeight: 0, letGoAt: 60, pressed: "button" },
    { name: "slides away", errorHeight: 60, letGoAt: 60, pressed: "button" },
    { name: "slides away from under a hand that moves", errorHeight: 60, letGoAt: 75, pressed: "button" },
    { name: "slides away, and the mouse goes elsewhere", errorHeight: 60, letGoAt: 20, pressed: "beside" },
  ];
  for (const { name, errorHeight, letGoAt, pressed } of cases) {
    await showForm(page, errorHeight);
    await page.mouse.move(20, 60);
    await page.mouse.down();
    await page.mouse.move(20, letGoAt);
    await page.mouse.up();
    expect(await page.title(), `the button ${name}`).toBe(pressed);
  }

  // What stands there by now takes its press for itself, so that no mouse goes down: the press is not the button's.
  await page.evaluate(() => {
    const frame = document.createElement("div");
    frame.style.height = "100px";
    // Preventing the pointerdown keeps the mousedown from being sent, but the click still comes.
    // The frame fills the first 100 px, so the click at 60 lands on it.
    frame.onpointerdown = (event) => event.preventDefault();
    document.querySelector("#buttons")?.prepend(frame);
    document.title = "";
  });
  await page.mouse.click(20, 60);
  expect(await page.title()).toBe("beside");
});
