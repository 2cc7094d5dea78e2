/*
 * Leads the driver through a fixed series of illustrated lessons and records the training as
 * completed at the end. The carousel keeps the current position and whether the picture is
 * enlarged, and knows nothing about saving: on the last lesson its main button calls back to the
 * step. The step then stores the result through the wizard, copies it into the form and lets the
 * wizard move on. Texts, pictures and the enlarged view all follow from the current lesson's name.
 */
import { Maximize2 } from "lucide-react";
import { useState } from "react";
import { buildHelpCenterUrl, platformDate } from "#app/runtime";
import { DRIVER_TRAINING_VERSION } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { DriverWizard } from "../data/use-driver-wizard";
import { StepCard } from "./step-card";

/**
 * The order is the order of display, and each name is also part of a translation key and of a
 * picture's file name. "resources" has to stay last, because the carousel recognises its end by
 * that name.
 */
const LESSONS = ["browse", "review", "accept", "contact", "complete", "proof", "resources"] as const;

type Lesson = (typeof LESSONS)[number];

/** What two lessons explain further when their picture is open. */
const DETAILS = {
  contact: ["customer", "support"],
  complete: ["pickup", "delivery", "proof"],
} as const;

/** The second step: how an order goes, from finding it to its proof. */
export function DriverTrainingStep({ wizard }: { wizard: DriverWizard }) {
  const { t, form } = wizard;

  // The steps run inside the wizard's `run`, which is given the text for a failed training save.
  const completeDriverTraining = () =>
    wizard.run(t("errors.training"), async () => {
      // Built once, so the saved draft and the form hold the same completion time and version.
      const training = {
        completed: true as const,
        completedAt: platformDate().toISOString(),
        version: DRIVER_TRAINING_VERSION,
      } as const;
      // Saving comes first and is awaited: if it rejects, the form stays unchanged, the step
      // doesn't move and no success message appears.
      const session = await wizard.persistDraft({ training });
      form.change((values) => ({ ...values, training }));
      // Uses the session returned by the save, not the one from before it, so the next step is
      // worked out from the updated draft.
      wizard.syncUpdatedDraftStep(session);
      toast.success(t("training.completed"));
    });

  return (
    <StepCard title={t("steps.training")}>
      <DriverTrainingCarousel locale={wizard.locale} isPending={wizard.isBusy} onComplete={completeDriverTraining} />
    </StepCard>
  );
}

type DriverTrainingCarouselProps = { locale: string; isPending: boolean; onComplete: () => void };

function DriverTrainingCarousel({ locale, isPending, onComplete }: DriverTrainingCarouselProps) {
  const t = useTranslations("driverOnboarding.training");
  // Stays between 0 and 6 for the seven lessons: Back is disabled at 0, the last lesson's main
  // button finishes instead of counting up, and the dots set only existing positions.
  const [index, setIndex] = useState(0);
  const [isZoomed, setZoomed] = useState(false);
  // The fallback satisfies the type of an indexed access; with the index in range it isn't
  // reached.
  const lesson = LESSONS[index] ?? "browse";
  // The last lesson shows links instead of a picture, is marked as optional, and turns the main
  // button from "next" into the one that completes the training.
  const isLast = lesson === "resources";
  const title = t(`lessons.${lesson}.title`);
  // The same picture is drawn twice at different sizes, in the carousel and in the dialog, so only
  // the classes vary. The lesson's title serves as its alternative text.
  const picture = (className: string) => <img src={lessonPicture(lesson, locale)} alt={title} className={className} />;
  // The help center is addressed in German or English only: "de-AT" leads to "de", and "fr" falls
  // back to "en". An empty path opens the driver section itself.
  const link = (path: string, text: string) => (
    <a
      href={buildHelpCenterUrl(locale.startsWith("de") ? "de" : "en", `/delivery-driver${path}`)}
      target="_blank"
      rel="noopener noreferrer"
      className="font-semibold text-trovela-blue hover:underline"
    >
      {text}
    </a>
  );

  return (
    <section aria-label={t("carouselLabel")} className="flex flex-col gap-5">
      {!isLast && (
        <button
          type="button"
          aria-label={t("zoomImage")}
          onClick={() => setZoomed(true)}
          className="relative flex justify-center overflow-hidden rounded-xl bg-trovela-surface py-4 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          {picture("h-64")}
          <Maximize2 aria-hidden="true" className="absolute end-3 bottom-3 size-5 text-trovela-grey" />
        </button>
      )}
      <div aria-live="polite" className="flex min-h-28 flex-col gap-1">
        {isLast && <p className="text-sm text-trovela-grey">{t("optional")}</p>}
        <h3 className="font-semibold text-lg">{title}</h3>
        <p className="whitespace-pre-line text-trovela-grey">{t(`lessons.${lesson}.body`)}</p>
        {isLast && (
          <p className="mt-2 flex flex-wrap gap-x-6 gap-y-2">
            {link("/driver-payouts-earnings", t("payments"))}
            {link("", t("help"))}
          </p>
        )}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-4">
        <Button variant="outline" size="sm" disabled={isPending || index === 0} onClick={() => setIndex(index - 1)}>
          {t("back")}
        </Button>
        {/* biome-ignore lint/a11y/useSemanticElements: these belong together without being fields. */}
        <div
          role="group"
          aria-label={t("progressLabel", { current: index + 1, total: LESSONS.length })}
          className="flex gap-1"
        >
          {LESSONS.map((name, position) => (
            <button
              key={name}
              type="button"
              aria-label={t("goToLesson", { number: position + 1 })}
              aria-current={position === index ? "step" : undefined}
              disabled={isPending}
              onClick={() => setIndex(position)}
              className="flex size-6 items-center justify-center rounded-full outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
            >
              <span
                className={cn("size-2 rounded-full", position === index ? "bg-trovela-navy" : "bg-trovela-grey-muted")}
              />
            </button>
          ))}
        </div>
        <Button size="sm" disabled={isPending} onClick={isLast ? onComplete : () => setIndex(index + 1)}>
          {isPending && <Spinner />}
          {t(isLast ? "skipResources" : "next")}
        </Button>
      </div>
      <Dialog open={isZoomed} onOpenChange={setZoomed}>
        <DialogContent className="max-w-180">
          <DialogTitle>{title}</DialogTitle>
          {picture("mx-auto max-h-[60vh]")}
          <LessonDetails lesson={lesson} />
        </DialogContent>
      </Dialog>
    </section>
  );
}

/**
 * Adds the further explanations to the enlarged picture. For "contact" it yields two pairs of name
 * and text, the first from the keys `contact.customer` and `contact.customerBody`; "complete"
 * yields three.
 */
function LessonDetails({ lesson }: { lesson: Lesson }) {
  const t = useTranslations("driverOnboarding.training.lessons");
  const details =
    lesson === "contact"
      ? DETAILS.contact.map((item) => [t(`contact.${item}`), t(`contact.${item}Body`)])
      : lesson === "complete"
        ? DETAILS.complete.map((item) => [t(`complete.${item}`), t(`complete.${item}Body`)])
        : [];
  // Lessons without details render nothing, which avoids an empty description list in the dialog.
  if (details.length === 0) return null;
  return (
    <dl className="flex flex-col gap-3 text-sm">
      {details.map(([name, text]) => (
        <div key={name}>
          <dt className="font-semibold">{name}</dt>
          <dd className="text-trovela-grey">{text}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Every lesson name paired with "de" or "en" needs a file under this path, except the last lesson,
 * which has no button to open a picture. "contact" with the locale "de-CH" gives
 * /onboarding/training/contact-de.svg.
 */
const lessonPicture = (lesson: Lesson, locale: string) =>
  `/onboarding/training/${lesson}-${locale.startsWith("de") ? "de" : "en"}.svg`;
