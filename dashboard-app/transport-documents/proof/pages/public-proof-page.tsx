import { useTranslations } from "#ui/environment";
import { Logo } from "#ui/media";
import { OrderPodUploadPage } from "../upload/order-pod-upload-page";

/** Where people without an account hand in the proof of a stop. */
export function PublicProofPage({ token }: { token: string }) {
  const t = useTranslations("orderPodUpload");
  return (
    <div className="flex min-h-dvh flex-col bg-trovela-creme">
      <header className="flex h-16 shrink-0 items-center border-b bg-white px-4 sm:px-6">
        <Logo />
      </header>
      <main className="mx-auto w-full max-w-180 flex-1 px-4 py-6">
        <h1 className="mb-4 font-semibold text-2xl">{t("dropoffTitle")}</h1>
        <OrderPodUploadPage
          key={token}
          token={token}
          footer={(action) => (
            <div className="-mx-4 sticky bottom-0 mt-4 flex border-t bg-white px-4 py-3 pb-[max(0.75rem,env(safe-area-inset-bottom))] sm:mx-0 sm:rounded-xl sm:border">
              {action}
            </div>
          )}
        />
      </main>
    </div>
  );
}
