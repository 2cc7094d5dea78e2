/*
 * Gives the page the linked accounts and passkeys along with the actions that change them. Four of
 * the five actions go through a useChange mutation, which throws the error that the auth client
 * hands back; the action around it catches that error and picks the toast. Linking calls the
 * client directly. The mutations for deleting, unlinking and adding read the same two queries anew
 * to find out what became of a request, and the actions refetch them so that the page shows the
 * new state.
 */
import {
  authClient,
  buildPasswordResetRedirect,
  buildReauthenticateUrl,
  useDashboardLocation,
  useDashboardRouter,
  useSession,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { readAnew } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { authFailureText, isPasskeyCancelled, isPasskeyKnown, needsFreshSignIn } from "../rules/auth-failure";
import { type LinkedAccount, type Passkey, useLinkedAccounts, usePasskeys } from "./use-sign-in-methods";

/** What a user does about the ways to sign in. Each action says itself how it went. */
export function useAccountActions() {
  const t = useTranslations("profile");
  const tToast = useTranslations("settingsPage.toast");
  const { locale, localizedPathname } = useDashboardLocation();
  const router = useDashboardRouter();
  const email = useSession().data?.user.email;
  const accounts = useLinkedAccounts();
  const passkeys = usePasskeys();

  const { mutateAsync: dropPasskey } = useChange({
    send: async (id: string) => {
      const { error } = await authClient.passkey.deletePasskey({ id });
      // The client returns a failure as a value. It has to be thrown here, or deletePasskey would
      // go on to its success toast.
      if (error) throw error;
    },
    // Gives true once the fresh list no longer holds the passkey, which an empty list also
    // satisfies, and undefined while it is still there.
    ifUnanswered: async (dropped) => (await readAnew(passkeys)).every(({ id }) => id !== dropped) || undefined,
  });
  const { mutateAsync: unlink } = useChange({
    send: async ({ id, providerId }: LinkedAccount) => {
      // The desktop's host also asks for the provider.
      const request = { accountId: id, providerId };
      const { error } = await authClient.unlinkAccount(request);
      if (error) throw error;
    },
    // The same test as for passkeys: an account missing from the fresh list counts as unlinked.
    ifUnanswered: async (unlinked) => (await readAnew(accounts)).every(({ id }) => id !== unlinked.id) || undefined,
  });

  const { mutateAsync: sendResetLink } = useChange({
    send: async (address: string) => {
      const redirectTo = buildPasswordResetRedirect(localizedPathname, locale);
      const { error } = await authClient.requestPasswordReset({ email: address, redirectTo });
      if (error) throw error;
    },
    ifUnanswered: "again",
  });
  const { mutateAsync: createPasskey } = useChange({
    send: async () => {
      const answer = await authClient.passkey.addPasskey({ name: t("passkeyDefaultName") });
      if (answer?.error) throw answer.error;
    },
    // The page's list may lack one that was made on another device since.
    ifUnanswered: { newIn: () => readAnew(passkeys), isIt: () => true },
  });

  async function resetPassword(): Promise<void> {
    // A missing address and one of blanks only both end here, before any request.
    const address = email?.trim();
    if (!address) {
      toast.error(tToast("passwordResetEmailMissing"));
      return;
    }
    try {
      await sendResetLink(address);
      toast.success(tToast("passwordResetSent"));
    } catch (error) {
      console.error("Error requesting password reset:", error);
      toast.error(tToast("passwordResetFail"));
    }
  }

  async function addPasskey(): Promise<void> {
    try {
      await createPasskey();
      toast.success(t("passkeyAdded"));
      // By default refetch resolves even if the read fails, so a failed refresh does not turn the
      // success above into an error toast.
      await passkeys.refetch();
    } catch (error) {
      // The error's code decides what the user sees. A session that is not fresh leads to the
      // reauthentication page without a toast; a closed prompt and a passkey that exists already
      // are information, not errors, and are not logged.
      if (needsFreshSignIn(error)) {
        await router.push(buildReauthenticateUrl(localizedPathname, locale));
      } else if (isPasskeyCancelled(error)) {
        toast.info(t("passkeyCancelled"));
      } else if (isPasskeyKnown(error)) {
        toast.info(t("passkeyExists"));
      } else {
        console.error("Error adding passkey:", error);
        toast.error(authFailureText(error, t("passkeyAddFailed")));
      }
    }
  }

  async function deletePasskey({ id }: Passkey): Promise<void> {
    try {
      await dropPasskey(id);
      toast.success(t("passkeyDeleted"));
      await passkeys.refetch();
    } catch (error) {
      console.error("Error deleting passkey:", error);
      toast.error(authFailureText(error, t("passkeyDeleteFailed")));
    }
  }

  async function linkSocial(provider: "google" | "apple"): Promise<void> {
    try {
      // The current address is the callback, so the user comes back to this page from the
      // provider. Success shows no toast here.
      const { error } = await authClient.linkSocial({ provider, callbackURL: window.location.href });
      if (error) throw error;
    } catch (error) {
      console.error("Error linking account:", error);
      toast.error(authFailureText(error, tToast("unexpectedError")));
    }
  }

  async function unlinkAccount(providerId: string): Promise<void> {
    // The last way to sign in among the linked accounts stays. Before the list has loaded, data is
    // undefined and this check is passed over; the lookup below then finds nothing and ends with
    // the general error.
    if (accounts.data && accounts.data.length <= 1) {
      toast.error(t("unlinkBlocked"));
      return;
    }
    const account = accounts.data?.find((linked) => linked.providerId === providerId);
    if (!account) {
      toast.error(tToast("unexpectedError"));
      return;
    }
    try {
      await unlink(account);
      await accounts.refetch();
    } catch (error) {
      console.error("Error unlinking account:", error);
      toast.error(authFailureText(error, tToast("unexpectedError")));
    }
  }

  return { accounts, passkeys, resetPassword, addPasskey, deletePasskey, linkSocial, unlinkAccount };
}
