let isGivenUp = false;

/** Loads the page anew where nothing that has been typed in it can be saved any more, and so without a question. */
export function reloadPage(): void {
  isGivenUp = true;
  window.location.reload();
}

/**
 * Hears when somebody closes the page, loads it anew or goes elsewhere by the browser's own means. Where the page itself leads,
 * as to a payment or to the sign-in page, nobody is asked. Returns the function that ends it.
 */
export function beforePageEnds(listener: (event: BeforeUnloadEvent) => void): () => void {
  const { navigation } = window;
  // Older browsers don't tell who leads. Nor does the web site that has the page in a frame, and leads to the payment itself.
  if (!navigation || window.parent !== window) return () => {};
  let isLed = false;
  const noteLead = ({ navigationType }: NavigateEvent) => {
    isLed = navigationType === "push" || navigationType === "replace";
    // The page hears of its end in the same task, or it stays.
    setTimeout(() => {
      isLed = false;
    });
  };
  const hearEnd = (event: BeforeUnloadEvent) => {
    if (!isLed && !isGivenUp) listener(event);
  };
  navigation.addEventListener("navigate", noteLead);
  window.addEventListener("beforeunload", hearEnd);
  return () => {
    navigation.removeEventListener("navigate", noteLead);
    window.removeEventListener("beforeunload", hearEnd);
  };
}
