import { pageFrame, scriptValue } from "./page-frame";
import { PHONE_CHALLENGE_TOKEN } from "./phone-challenge";

/** How long the check takes to believe it. A frame that went with the very press could keep the browser from ending that press. */
const CHECK_MS = 250;

/** The security check in a frame: it tells the window around it that a person is there. */
export function phoneChallengePage(query: URLSearchParams): string {
  const message = { type: "trovela-phone-challenge", id: query.get("id"), token: PHONE_CHALLENGE_TOKEN };
  return pageFrame({
    title: "Security check",
    body: `<button type="button">I am a person</button><script>
document.querySelector("button").addEventListener("click", () =>
  setTimeout(() => parent.postMessage(${scriptValue(message)}, ${scriptValue(query.get("parent") ?? "")}), ${CHECK_MS}));
</script>`,
  });
}
