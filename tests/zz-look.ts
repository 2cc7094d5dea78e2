/*
 * Opens the dashboard as one user and carries out the steps given on the command line, one after
 * the other, to look at pages by hand. Each step is written `kind=value`; a kind that isn't known
 * does nothing. Errors of the page go to the console, and a step that fails is logged and pictured
 * before the next one runs.
 */
import { openDashboard } from "./support/open-dashboard";

const [language = "de", who = "miriam.vogt", ...steps] = process.argv.slice(2);
const out = `/tmp/support/${who}-${language}`;
const d = await openDashboard({ signedInAs: `${who}@trovela.example`, language });
const { page } = d;
page.on("console", (m) => m.type() === "error" && console.log("console:", m.text().slice(0, 300)));
page.on("pageerror", (e) => console.log("pageerror:", String(e).slice(0, 300)));
await page.locator("header a").first().waitFor();
let shot = 0;
/**
 * The pause lets the page settle, and the counter numbers the pictures from 1.
 */
const snap = async () => {
  await page.waitForTimeout(700);
  await page.screenshot({ path: `${out}-${++shot}.png` });
  console.log(`${out}-${shot}.png`);
};
for (const step of steps) {
  const [kind, ...rest] = step.split("=");
  // Puts back any further "=": `css=a[href=x]` gives the value `a[href=x]`.
  const value = rest.join("=");
  try {
    if (kind === "go") {
      await page.evaluate((p) => history.pushState(null, "", p), `/${language}${value}`);
      await page.waitForTimeout(2500);
    } else if (kind === "click") await page.getByText(value, { exact: false }).first().click({ timeout: 8000 });
    else if (kind === "css") await page.locator(value).first().click({ timeout: 8000 });
    else if (kind === "type") await page.keyboard.type(value);
    else if (kind === "key") await page.keyboard.press(value);
    else if (kind === "wait") await page.waitForTimeout(Number(value));
    else if (kind === "scroll")
      await page.evaluate((y) => {
        // Scrolls whatever scrolls by itself and has over 50 pixels hidden.
        for (const e of document.querySelectorAll("*"))
          if (e.scrollHeight > e.clientHeight + 50 && getComputedStyle(e).overflowY === "auto") e.scrollTop = y;
      }, Number(value));
    else if (kind === "fail") d.platform.faults.add({ path: value, status: 503, times: 50 } as never);
    else if (kind === "snap") await snap();
  } catch (error) {
    console.log("step failed", step, String(error).slice(0, 200));
    await snap();
  }
}
await d.close();
