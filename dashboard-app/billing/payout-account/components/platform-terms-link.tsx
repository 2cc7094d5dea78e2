/*
 * Links words inside a translated text to one version of the terms in the reader's language. The
 * renderer takes the version first and the words later, and returns a component because
 * `useLocale` is a hook.
 */
import type { ReactNode } from "react";
import { useLocale } from "#ui/environment";
import { platformTermsUrl } from "../rules/platform-terms";

function PlatformTermsLink({ version, children }: { version: string; children: ReactNode }) {
  return (
    <a
      href={platformTermsUrl(useLocale(), version)}
      target="_blank"
      rel="noreferrer"
      className="font-medium text-trovela-blue underline"
    >
      {children}
    </a>
  );
}

/** For texts that mark the words which lead to the terms. */
export const platformTermsLinkRenderer = (version: string) => (words: ReactNode) => (
  <PlatformTermsLink version={version}>{words}</PlatformTermsLink>
);
