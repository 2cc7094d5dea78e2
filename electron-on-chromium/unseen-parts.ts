/** Playwright's own choice, named again: Chromium heeds only the last flag of this name. */
const SWITCHED_OFF_BY_PLAYWRIGHT = `AvoidUnnecessaryBeforeUnloadCheckSync DestroyProfileOnBrowserClose HttpsUpgrades
  HttpsFirstBalancedModeAutoEnable LensOverlay MediaRouter PaintHolding SuppressFullscreenFromUnfocusedView
  ThirdPartyStoragePartitioning AvoidCorsURLLoaderRestartOnRedirect OptimizationHints NetworkTimeServiceQuerying AimEnabled
  PreconnectToSearch`;

/** What drops down from the address field is a page of its own, and loading it takes half of the browser's start. */
const ADDRESS_FIELD = "WebUIOmniboxPopup WebUIOmniboxAimPopup WebUIOmniboxFullPopup";

/** A process that waits for the next page, which mostly never comes. */
const SPARE_PROCESS = "SpareRendererForSitePerProcess";

const UNSEEN_PARTS = `${SWITCHED_OFF_BY_PLAYWRIGHT} ${ADDRESS_FIELD} ${SPARE_PROCESS}`;

/** Leaves out the parts of Chromium that nobody sees here. */
export const WITHOUT_UNSEEN_PARTS = `--disable-features=${UNSEEN_PARTS.split(/\s+/).join()}`;
