import { pageFrame, scriptValue } from "./page-frame";
import { PHONE_CHALLENGE_TOKEN } from "./phone-challenge";

/** The security check in a frame: it tells the window around it that a person is there. */
export function phoneChallengePage(query: URLSearchParams): string {
  const message = { type: "trovela-phone-challenge", id: query.get("id"), token: PHONE_CHALLENGE_TOKEN };
  return pageFrame({
    title: "Security check",
    body: `<button type="button">I am a person</button><script>
document.querySelector("button").addEventListener("click", () =>
  parent.postMessage(${scriptValue(message)}, ${scriptValue(query.get("parent") ?? "")}));
</script>`,
  });
}
