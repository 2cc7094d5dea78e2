/*
 * Lays out buttons, badges, inputs and text areas, mostly by mapping over lists of variants and
 * sizes, so that each name in a list yields the same set of cases. Single cases that fit no list,
 * such as a pressed button or an input with an error, are written out after them. Nothing here is
 * controlled: the fields start from default values and keep what is typed.
 */
import { Plus, Search } from "lucide-react";
import { Badge, Button, Input, Label, Textarea } from "#ui/foundation";
import { BenchCase, BenchSection } from "./bench-section";
import { useSampleTexts } from "./sample-texts";

/**
 * The const assertion keeps the entries literal, so the compiler can check each against the
 * button's variants; a plain array would hold mere strings. Each variant gives four buttons,
 * plain, small with an icon, disabled and invalid, so seven make 28.
 */
const buttonVariants = ["default", "destructive", "outline", "secondary", "button2", "ghost", "link"] as const;
/**
 * The icon size is not in this list: its button holds no text and needs an aria-label, so it has a
 * case of its own further down.
 */
const buttonSizes = ["lg", "md", "default", "sm", "chat", "auto"] as const;
const badgeVariants = ["default", "secondary", "outline", "success", "warning", "info", "destructive"] as const;
/**
 * Mapped twice, once for filled inputs with a help text and once for empty ones with a hint and
 * icons. The keys may repeat, since React compares keys only within one array.
 */
const inputSizes = ["lg", "md", "sm"] as const;

export function FoundationBench() {
  // Inputs take their label as a prop, whereas the first text area is tied to a separate label by
  // an id. That id must be unique on the whole page, which shows the other parts as well.
  const text = useSampleTexts();
  return (
    <>
      <BenchSection title="Button">
        {buttonVariants.map((variant) => (
          <BenchCase key={variant} name={variant}>
            <Button variant={variant}>{text.save}</Button>
            <Button variant={variant} size="sm">
              <Plus />
              {text.save}
            </Button>
            <Button variant={variant} disabled>
              {text.save}
            </Button>
            <Button variant={variant} aria-invalid>
              {text.save}
            </Button>
          </BenchCase>
        ))}
        {buttonSizes.map((size) => (
          <BenchCase key={size} name={`size ${size}`}>
            <Button size={size}>{text.save}</Button>
            <Button size={size} variant="outline">
              <Plus />
              {text.cancel}
            </Button>
          </BenchCase>
        ))}
        <BenchCase name="icon, pressed, link as button">
          <Button size="icon" variant="outline" aria-label={text.more}>
            <Plus />
          </Button>
          <Button variant="outline" aria-pressed="true">
            {text.more}
          </Button>
          <Button variant="secondary" asChild>
            <a href="#buttons">{text.more}</a>
          </Button>
        </BenchCase>
      </BenchSection>

      <BenchSection title="Badge">
        <BenchCase name="variants">
          {badgeVariants.map((variant) => (
            <Badge key={variant} variant={variant}>
              {text.delivered}
            </Badge>
          ))}
        </BenchCase>
      </BenchSection>

      <BenchSection title="Input">
        <div className="grid items-start gap-4 sm:grid-cols-3">
          {inputSizes.map((size) => (
            <Input key={size} size={size} label={text.name} defaultValue={text.nameExample} helperText={text.help} />
          ))}
          {inputSizes.map((size) => (
            <Input
              key={size}
              size={size}
              label={text.name}
              labelHint={text.optional}
              placeholder={text.nameExample}
              startIcon={<Search />}
              endIcon={<Plus />}
            />
          ))}
          <Input size="sm" label={text.name} defaultValue="DE 27411890" errorText={text.error} />
          <Input size="sm" label={text.name} defaultValue={text.nameExample} disabled />
          <Input size="sm" aria-label={text.name} defaultValue={text.nameExample} />
        </div>
      </BenchSection>

      <BenchSection title="Textarea">
        <div className="grid gap-4 sm:grid-cols-3">
          <div className="flex flex-col gap-2">
            <Label htmlFor="bench-note">{text.name}</Label>
            <Textarea id="bench-note" defaultValue={text.note} />
          </div>
          <Textarea aria-label={text.name} placeholder={text.note} />
          <Textarea aria-label={text.name} defaultValue={text.note} disabled />
        </div>
      </BenchSection>
    </>
  );
}
