/*
 * Turns a click on share or copy into a link that has left the page. Both actions go through run,
 * which obtains a code, builds the link and, for sharing, tries the system's share sheet; copying
 * is also the way out when the sheet is missing or fails. A ref lets one action run at a time, and
 * the pending state tells the buttons which one it is. Outcomes reach the user as toasts, so share
 * and copyLink return nothing to act on.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useRef, useState } from "react";
import { useActiveOrganization, useDashboardPlatform } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import type { ReferralCode } from "#sdk/gen/referrals/v1/referrals_pb";
import { useLocale } from "#ui/environment";
import { toast } from "#ui/toast";
import type { ReferralTranslator } from "../components/referral-translator";
import { fillShareTemplate, type ReferralTexts } from "../rules/referral-experience";
import { referralShareLink } from "../rules/referral-link";
import type { useReferralProgram } from "./use-referral-program";

type ShareOptions = {
  t: ReferralTranslator;
  program: ReturnType<typeof useReferralProgram>;
  texts: ReferralTexts | undefined;
  /** Empty without a reward. */
  rewardLabel: string;
};

/** Shares or copies the user's link, and makes its code the first time. */
export function useShareReferral({ t, program, texts, rewardLabel }: ShareOptions) {
  const locale = useLocale();
  const { clipboard } = useDashboardPlatform();
  const { data: organization } = useActiveOrganization();
  const [pending, setPending] = useState<"share" | "copy" | null>(null);
  // A second click comes before the state shows.
  const isRunning = useRef(false);
  // The latest code only serves the link on display. A code made during run is not in this
  // render's program yet, so run works with what obtainCode returns.
  const { programKey, experience, code: latest } = program;

  // An experience that is not there leaves the mode undefined, which leads to the public page.
  const linkOf = (code: ReferralCode, key: string) =>
    referralShareLink({ mode: experience?.inviteLinkMode, code: code.code, programKey: key, locale });

  // Catches a refused clipboard itself and answers false. Inside run, such a failure therefore
  // does not show the message meant for codes.
  async function copy(text: string, confirmation: string) {
    try {
      await clipboard.writeText(text);
      toast.success(confirmation);
      return true;
    } catch {
      toast.error(t("toast.copyFailed"));
      return false;
    }
  }

  async function run(action: "share" | "copy") {
    if (isRunning.current || !programKey) return;
    isRunning.current = true;
    setPending(action);
    const track = (method: "native_share" | "copy_link") =>
      trackEvent("referral_share_clicked", {
        method,
        program_key: programKey,
        org_type: (organization as { type?: unknown } | null)?.type,
      });
    try {
      const code = await program.obtainCode();
      // Thrown so that a reply without a code ends in the same toast as a failed request.
      if (!code) throw new Error("A referral code was not created");
      const link = linkOf(code, programKey);
      if (action === "share" && (await openShareSheet(code.code, link))) {
        track("native_share");
        return;
      }
      // Sharing arrives here too when the sheet gave false, and is then counted as copy_link.
      track("copy_link");
      await copy(link, t("toast.linkCopied"));
    } catch (error) {
      // ConnectError.from wraps other errors under another code, so anything but an exhausted
      // limit gets the general message.
      const isLimit = ConnectError.from(error).code === Code.ResourceExhausted;
      toast.error(t(isLimit ? "toast.codeLimitReached" : "toast.codeError"));
    } finally {
      // Runs after the early return as well. If the ref stayed true, later clicks would do
      // nothing.
      isRunning.current = false;
      setPending(null);
    }
  }

  /** Answers whether something was shared. Who closes the sheet gets the link instead. */
  async function openShareSheet(code: string, link: string): Promise<boolean> {
    // Not every browser offers this function; false makes run copy the link.
    if (typeof navigator.share !== "function") return false;
    const usualText = rewardLabel ? t("shareTextWithReward", { amount: rewardLabel }) : t("shareText");
    // The programme's own template wins. Its placeholders are filled here, with an empty amount
    // when there is no reward.
    const text = texts?.shareMessageTemplate
      ? fillShareTemplate(texts.shareMessageTemplate, { amount: rewardLabel, code, link })
      : usualText;
    try {
      await navigator.share({ title: texts?.title || t("shareTitle"), text, url: link });
      return true;
    } catch {
      return false;
    }
  }

  return {
    pending,
    link: latest && programKey ? linkOf(latest, programKey) : undefined,
    copy,
    share: () => run("share"),
    copyLink: () => run("copy"),
  };
}
