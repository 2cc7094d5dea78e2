/*
 * Lets a fleet choose content, layout and language for its booking form and gives it the matching
 * code, once as a script and once as an iframe. The gate checks the plan first, then the tab loads
 * the page and hands slug, title and state to EmbedCode. The choices are local state and are not
 * saved: they only shape the code and the address built from them during render.
 */
import { ExternalLink } from "lucide-react";
import { useState } from "react";
import { DashboardLink, resolveWebOrigin, useActiveOrganization, useDashboardPlatform } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { assertLocale, type Locale, SUPPORTED_LOCALES } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button, buttonVariants, Skeleton } from "#ui/foundation";
import { InfoHint } from "#ui/overlays";
import { ADMINISTRATION_SURFACE_CLASS, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { FleetCustomerPortalGate } from "../components/fleet-customer-portal-gate";
import { OptionCards } from "../components/option-cards";
import { SettingsSection, SettingsSurface } from "../components/settings-section";
import { SnippetBlock } from "../components/snippet-block";
import { useFleetBookingPage } from "../data/use-fleet-booking-page";
import { BOOKING_CONTENTS, BOOKING_LAYOUTS, EMBED_PRESENTATION_DEFAULT } from "../presentation";
import { bookingEmbedIframeSnippet, bookingEmbedScriptSnippet, embedSlugFor } from "../rules/booking-embeds";
import { bookingEmbedUrl, validateBookingPageSlug } from "../rules/booking-page-config";

/** Where a fleet gets the code that puts its booking form into its own web site. */
export const FleetBookingEmbeds = () => (
  <FleetCustomerPortalGate>
    <BookingEmbedsTab />
  </FleetCustomerPortalGate>
);

function BookingEmbedsTab() {
  const t = useTranslations("fleetManagement.bookingPages.embeds");
  const { data: organization } = useActiveOrganization();
  // The empty strings satisfy the types; the gate renders this tab only when an organization is
  // there.
  const fleet = { id: organization?.id ?? "", name: organization?.name ?? "" };
  // Settings are missing only before a first answer. A fleet without a page gets the draft's
  // settings instead, so it sees code already, together with a notice that it has no page. Since
  // settings are checked before the error, loaded data stays visible even if a later request
  // fails.
  const { page, settings, isError, refetch } = useFleetBookingPage(fleet);
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} description={t("description")} />
      {settings ? (
        <>
          {!page?.enabled && <PageNotice>{page ? t("pageOff") : t("noPage")}</PageNotice>}
          <EmbedCode
            slug={embedSlugFor(fleet.name, page?.slug)}
            title={settings.title}
            isOpen={page?.enabled === true}
          />
        </>
      ) : isError ? (
        <LoadFailure message={t("loadFailed")} onRetry={refetch} />
      ) : (
        <Skeleton className="h-144 w-full rounded-xl" />
      )}
    </div>
  );
}

/**
 * Tells why the form is not open to customers yet, and leads to the tab where the page is set up.
 */
function PageNotice({ children }: { children: string }) {
  const t = useTranslations("fleetManagement.bookingPages.embeds");
  return (
    <div role="status" className="flex flex-wrap items-center gap-4 rounded-2xl bg-white px-6 py-4 text-sm">
      <p className="min-w-0 flex-1">{children}</p>
      <DashboardLink
        href="/fleet/fleet?tab=booking-pages"
        className={buttonVariants({ variant: "outline", size: "chat" })}
      >
        {t("toPage")}
      </DashboardLink>
    </div>
  );
}

/**
 * Names a language in that language itself, so "de" becomes "Deutsch" whatever the dashboard is
 * set to. The code stands in if there is no name.
 */
const languageName = (locale: Locale) => new Intl.DisplayNames([locale], { type: "language" }).of(locale) ?? locale;
/**
 * Worked out once when the module loads, as the names do not depend on the user's language.
 */
const LANGUAGES = SUPPORTED_LOCALES.map((locale) => ({ value: locale, label: languageName(locale) }));

/**
 * The title ends up in the iframe code only. isOpen decides whether the button to open the page is
 * shown; the code can be copied either way.
 */
type EmbedCodeProps = { slug: string; title: string; isOpen: boolean };

function EmbedCode({ slug, title, isOpen }: EmbedCodeProps) {
  const t = useTranslations("fleetManagement.bookingPages.embeds");
  const { clipboard, openExternal } = useDashboardPlatform();
  // Content and layout share one state, so each choice below has to pass the other on, or it would
  // be lost.
  const [{ content, layout }, setPresentation] = useState(EMBED_PRESENTATION_DEFAULT);
  // Begins with the dashboard's language and is then independent of it. All hooks come before the
  // return for an invalid slug, since React needs them in the same order on every render.
  const [language, setLanguage] = useState(assertLocale(useLocale()));
  // A fleet whose name makes no address has to choose one first.
  if (!validateBookingPageSlug(slug).ok) return null;

  const presentation = { content, layout };
  // Points to the fleet's own host and carries the choices as its query, for example
  // ?locale=en&content=vehicle&layout=inline. The iframe code and the button to open the page both
  // use it, so what opens is what will be embedded.
  const url = bookingEmbedUrl(slug, language, presentation);
  // Never rejects: a refused clipboard becomes a message and false, so SnippetBlock shows no tick.
  async function copy(code: string): Promise<boolean> {
    try {
      await clipboard.writeText(code);
      return true;
    } catch {
      toast.error(t("copyFailed"));
      return false;
    }
  }
  // The script is loaded from the platform's web origin and gets slug, language and presentation
  // separately, whereas the iframe needs only the finished address. Both are rebuilt on each
  // render and so follow the current choices.
  const snippets = {
    script: bookingEmbedScriptSnippet(resolveWebOrigin(), language, slug, presentation),
    iframe: bookingEmbedIframeSnippet(url, title),
  };
  // The ids of the first two sections are repeated as labelledBy of their cards, so that the
  // heading names the radio group. Change both together.
  return (
    <SettingsSurface>
      <SettingsSection id="booking-embed-content" title={t("content")}>
        <OptionCards
          labelledBy="booking-embed-content"
          value={content}
          onChoose={(chosen) => setPresentation({ content: chosen, layout })}
          options={BOOKING_CONTENTS.map((value) => ({
            value,
            label: t(`contents.${value}.title`),
            description: t(`contents.${value}.description`),
          }))}
        />
      </SettingsSection>
      <SettingsSection id="booking-embed-layout" title={t("layout")}>
        <OptionCards
          labelledBy="booking-embed-layout"
          value={layout}
          onChoose={(chosen) => setPresentation({ content, layout: chosen })}
          options={BOOKING_LAYOUTS.map((value) => ({
            value,
            label: t(`layouts.${value}.title`),
            description: t(`layouts.${value}.description`),
          }))}
        />
        <div className="flex flex-wrap items-end gap-4">
          <SelectField
            id="booking-embed-language"
            size="sm"
            className="w-56"
            label={t("language")}
            value={language}
            options={LANGUAGES}
            onValueChange={(value) => setLanguage(assertLocale(value))}
          />
          {isOpen && (
            <Button
              variant="outline"
              size="chat"
              className="h-10"
              onClick={() => openExternal(new URL(url)).catch(() => {})}
            >
              <ExternalLink aria-hidden="true" />
              {t("open")}
            </Button>
          )}
        </div>
      </SettingsSection>
      {(["script", "iframe"] as const).map((kind) => (
        <SettingsSection
          key={kind}
          id={`booking-embed-${kind}`}
          title={
            <span className="flex items-center gap-1">
              {t(`${kind}.title`)}
              <InfoHint label={t(`${kind}.title`)} description={t(`${kind}.description`)} />
            </span>
          }
        >
          <SnippetBlock
            value={snippets[kind]}
            languageLabel={t(`${kind}.label`)}
            copyLabel={t("copy")}
            copiedLabel={t("copied")}
            onCopy={copy}
          />
        </SettingsSection>
      ))}
    </SettingsSurface>
  );
}
