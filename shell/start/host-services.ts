import { join } from "node:path";
import { PUBLIC_ORIGINS } from "#sdk/addresses";
import { registerAppSchemeHandler, serveLocalFrames } from "#shell/app-scheme";
import { createDesktopAuthService, type DesktopAuthService } from "#shell/auth";
import { type CredentialNetwork, openCredentialNetwork } from "#shell/credentials";
import { createExternalUrlCheck, type NormalizeExternalUrl } from "#shell/external";
import { validatePresignedUrl } from "#shell/files";
import { openPreferencesStore, type PreferencesStore, routeLanguage } from "#shell/preferences";
import {
  createSecretStorage,
  createSensitiveStateStore,
  SENSITIVE_STATE_FILE,
  type SensitiveStateStore,
} from "#shell/storage";
import { HOST_TEXTS, type HostLanguage, type HostTexts, pickHostLanguage } from "#shell/texts";
import {
  createUpdateController,
  describeUserCheckOutcome,
  fetchUpdatePolicy,
  type UpdateController,
} from "#shell/updates";
import { type DesktopEndpointConfig, isLoopback, readDesktopEndpointConfig, UPDATE_FEED_URL } from "./endpoint-config";
import type { HostElectron } from "./host-electron";
import { offerMoveToApplications } from "./move-offer";
import { pickSpellCheckerLanguages } from "./spell-checker";

const APP_USER_MODEL_ID = "com.trovela.dashboard";
const PREFERENCES_FILE = "desktop-preferences.json";

/** The presigned storage of the platform. */
const STORAGE_ORIGINS: ReadonlySet<string> = new Set([PUBLIC_ORIGINS.storage]);

/** Where the built host finds its scripts and pages. */
export type HostFolders = { scripts: string; pages: string };

/** Everything that a window and its page are served by. */
export type HostServices = {
  readonly auth: DesktopAuthService;
  readonly config: DesktopEndpointConfig;
  readonly language: HostLanguage;
  readonly network: CredentialNetwork;
  readonly normalizeExternalUrl: NormalizeExternalUrl;
  readonly preferences: PreferencesStore;
  readonly storageOrigins: ReadonlySet<string>;
  readonly store: SensitiveStateStore;
  readonly texts: HostTexts;
  readonly updates: UpdateController;
};

type Options = {
  electron: HostElectron;
  folders: HostFolders;
  /** Closes the window for good and then installs an update; not when its user keeps what he has not saved. */
  closeAndInstall: (install: () => void) => void;
};

/** Builds the host's services once the system is ready; null when the application moves and starts again instead. */
export async function openHostServices({ electron, folders, closeAndInstall }: Options): Promise<HostServices | null> {
  const { app, autoUpdater, dialog, net, protocol, safeStorage, session, shell } = electron;
  const { platform } = process;
  const userFile = (name: string) => join(app.getPath("userData"), name);
  const preferredLanguages = app.getPreferredSystemLanguages();
  const development = !app.isPackaged;

  if (platform === "win32") app.setAppUserModelId(APP_USER_MODEL_ID);
  const preferences = openPreferencesStore(userFile(PREFERENCES_FILE));
  const language = pickHostLanguage([routeLanguage(preferences.get().lastRoute), ...preferredLanguages]);
  const texts = HOST_TEXTS[language];
  if (await offerMoveToApplications({ app, dialog, platform, preferences, texts })) return null;

  app.setAboutPanelOptions({
    applicationName: app.name,
    applicationVersion: app.getVersion(),
    copyright: `© ${new Date().getFullYear()} Trovela · ${new URL(PUBLIC_ORIGINS.web).host}`,
  });
  if (platform !== "darwin") {
    const { availableSpellCheckerLanguages: available } = session.defaultSession;
    session.defaultSession.setSpellCheckerLanguages(pickSpellCheckerLanguages(preferredLanguages, available));
  }

  const config = readDesktopEndpointConfig(process.env, { development, updateFeedUrl: UPDATE_FEED_URL });
  registerAppSchemeHandler({ protocol, net, pageRoot: folders.pages, apiOrigin: config.apiBaseUrl.origin });
  if (development && isLoopback(config.apiBaseUrl)) {
    serveLocalFrames({ protocol, net, platformOrigin: config.apiBaseUrl.origin });
  }
  const network = openCredentialNetwork({ apiBaseUrl: config.apiBaseUrl, net, session });
  const secrets = createSecretStorage(safeStorage, platform);
  if (!secrets.isAvailable()) {
    const browserOrigin = isLoopback(config.apiBaseUrl) ? config.apiBaseUrl.origin : PUBLIC_ORIGINS.dashboard;
    console.warn(`Without the system's keyring no order can be placed here. Browsers can at ${browserOrigin}/`);
  }
  const auth = createDesktopAuthService({
    apiBaseUrl: config.apiBaseUrl,
    authSignInUrl: config.authSignInUrl,
    fetch: network.controlFetch,
    secrets,
    userDataPath: app.getPath("userData"),
    openInBrowser: (url) => shell.openExternal(url, { activate: true }),
  });
  const store = createSensitiveStateStore({ path: userFile(SENSITIVE_STATE_FILE), secrets });

  const policySession = session.fromPartition("trovela-update-policy", { cache: false });
  const { updateFeedUrl } = config;
  const updates = createUpdateController({
    app,
    autoUpdater,
    feedUrl: updateFeedUrl,
    fetchPolicy: async () =>
      updateFeedUrl && fetchUpdatePolicy((input, init) => policySession.fetch(String(input), init), updateFeedUrl),
    // The page and the menu follow the status themselves.
    onReady: () => undefined,
    onUserCheckFinished(outcome, status) {
      dialog.showMessageBox(describeUserCheckOutcome(outcome, status, texts, app.name)).catch(() => undefined);
    },
    closeAndInstall,
  });

  return {
    auth,
    config,
    language,
    network,
    normalizeExternalUrl: createExternalUrlCheck({
      storageOrigins: STORAGE_ORIGINS,
      checkPresignedUrl: (url) => validatePresignedUrl(url, STORAGE_ORIGINS, development),
      developmentOrigins: new Set(
        development ? [config.apiBaseUrl, config.authSignInUrl].map(({ origin }) => origin) : [],
      ),
    }),
    preferences,
    storageOrigins: STORAGE_ORIGINS,
    store,
    texts,
    updates,
  };
}
