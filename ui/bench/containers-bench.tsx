/*
 * Shows what holds content or stands in for it: a card, tabs, folding sections, signs of waiting,
 * pictures and tables. The component has no state of its own. Tabs and accordion get a starting
 * value and go on by themselves, so a new render does not reset what was opened. Sample texts come
 * from one hook, while company names, weights and prices are written in place.
 */
import { Pencil } from "lucide-react";
import {
  Accordion,
  AccordionContent,
  AccordionItem,
  AccordionTrigger,
  Button,
  Card,
  CardContent,
  CardDescription,
  CardHeader,
  CardTitle,
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
  Progress,
  Skeleton,
  Spinner,
  Tabs,
  TabsContent,
  TabsIndicator,
  TabsList,
  TabsTrigger,
} from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials, Logo, SafeImage, WhatsAppIcon } from "#ui/media";
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from "#ui/tables";
import { BenchCase, BenchSection } from "./bench-section";
import { useSampleTexts } from "./sample-texts";

/**
 * Single cases are picked by the props. In both tables the row at index 1, the second company, is
 * marked as selected; the others pass undefined, for which React writes no attribute at all. The
 * progress bars cover a part with 40, the end with 100, and null in place of a number. The failing
 * picture depends on its source not existing: a file put at that path would turn this case into an
 * ordinary picture.
 */
export function ContainersBench() {
  // Besides the visible texts, these samples name the controls that show no words: the pencil
  // button, the list of tabs and the progress bars get theirs through aria-label, and a screen
  // reader would have nothing to say for the button without it. The accordion's values, such as
  // "goods", are not taken from here, so its starting section stays open whatever the texts say.
  const text = useSampleTexts();
  // Each text is both the value and the label of its tab, so the three must differ: a panel is
  // matched to its tab by the same text. The defaults keep the names plain strings if the list is
  // shorter than three. The first tab is also the starting value. The last is disabled and has no
  // panel, so enabling it would call for one.
  const [firstTab = "", secondTab = "", lastTab = ""] = text.tabs;
  return (
    <>
      <BenchSection title="Card, tabs, accordion">
        <div className="grid items-start gap-6 lg:grid-cols-3">
          <Card>
            <CardHeader>
              <CardTitle>{text.name}</CardTitle>
              <CardDescription>{text.help}</CardDescription>
            </CardHeader>
            <CardContent>{text.nameExample}</CardContent>
          </Card>

          <Tabs defaultValue={firstTab}>
            <TabsList aria-label={text.section}>
              <TabsTrigger value={firstTab}>{firstTab}</TabsTrigger>
              <TabsTrigger value={secondTab}>{secondTab}</TabsTrigger>
              <TabsTrigger value={lastTab} disabled>
                {lastTab}
              </TabsTrigger>
              <TabsIndicator />
            </TabsList>
            <TabsContent value={firstTab}>{text.note}</TabsContent>
            <TabsContent value={secondTab}>{text.help}</TabsContent>
          </Tabs>

          <div>
            <Accordion defaultValue={["goods"]}>
              <AccordionItem value="goods">
                <AccordionTrigger aside={<span className="truncate text-sm text-trovela-grey">28 kg</span>}>
                  {text.section}
                </AccordionTrigger>
                <AccordionContent>{text.note}</AccordionContent>
              </AccordionItem>
              <AccordionItem value="driver">
                <AccordionTrigger
                  action={
                    <Button variant="ghost" size="icon" className="size-9" aria-label={text.open}>
                      <Pencil />
                    </Button>
                  }
                  aside={<span className="truncate text-sm text-trovela-grey">Jonas Wiebe</span>}
                >
                  {text.driver}
                </AccordionTrigger>
                <AccordionContent>{text.help}</AccordionContent>
              </AccordionItem>
            </Accordion>
            <Collapsible>
              <CollapsibleTrigger className="py-3 font-medium text-sm text-trovela-blue">
                {text.more}
              </CollapsibleTrigger>
              <CollapsibleContent>{text.note}</CollapsibleContent>
            </Collapsible>
          </div>
        </div>
      </BenchSection>

      <BenchSection title="Waiting">
        <BenchCase name="skeleton, spinner">
          <Skeleton className="h-10 w-48" />
          <Spinner className="size-5" />
          <Button disabled>
            <Spinner />
            {text.save}
          </Button>
        </BenchCase>
        <div className="flex max-w-sm flex-col gap-3">
          <Progress aria-label={text.transport} value={40} />
          <Progress aria-label={text.transport} value={100} className="h-2" indicatorClassName="bg-green-progress" />
          <Progress aria-label={text.transport} value={null} />
        </div>
      </BenchSection>

      <BenchSection title="Pictures">
        <BenchCase name="logo, avatar, picture that fails, WhatsApp">
          <Logo />
          <span className="rounded-lg bg-trovela-navy p-2">
            <Logo variant="white" />
          </span>
          <Avatar>
            <AvatarFallback>{initials("Jonas Wiebe")}</AvatarFallback>
          </Avatar>
          <Avatar className="size-10">
            <AvatarImage src="/logo/trovela-logo-blue.svg" alt={text.name} />
            <AvatarFallback>{initials("Kranichfeld Transporte")}</AvatarFallback>
          </Avatar>
          <SafeImage src="/missing.png" fallbackSrc="/logo/trovela-logo-blue.svg" hideOnError={false} height={40} />
          <WhatsAppIcon aria-hidden="true" className="size-8 text-[#25d366]" />
        </BenchCase>
      </BenchSection>

      <BenchSection title="Table elements">
        {(["default", "compact"] as const).map((size) => (
          <Table key={size}>
            <TableHeader>
              <TableRow tone="brand">
                <TableHead size={size}>{text.name}</TableHead>
                <TableHead size={size}>{text.driver}</TableHead>
                <TableHead size={size} className="text-end">
                  {text.total}
                </TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {["Holzwerk Grauenstein", "Bäckerei Tönsfeld", "Optik Sternfeld"].map((company, index) => (
                <TableRow key={company} tone="brand" data-state={index === 1 ? "selected" : undefined}>
                  <TableCell size={size}>{company}</TableCell>
                  <TableCell size={size}>Jonas Wiebe</TableCell>
                  <TableCell size={size} className="text-end tabular-nums">
                    171,20 €
                  </TableCell>
                </TableRow>
              ))}
            </TableBody>
          </Table>
        ))}
      </BenchSection>
    </>
  );
}
