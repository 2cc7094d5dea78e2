/*
 * Shows the fields for dates, times, phone numbers, amounts and files, all controlled from here.
 * Fields of the same kind often share one state value, so an edit in one appears in its siblings
 * and their sizes can be compared with equal content.
 */
import { type FormEvent, useState } from "react";
import { DateField, DateTimeField, FileDropZone, MoneyInput, NumberInput, PhoneInputLazy, TimeInput } from "#ui/fields";
import { Button } from "#ui/foundation";
import { QrCode } from "#ui/media";
import { BenchCase, BenchSection } from "./bench-section";
import { useOrderSamples } from "./order-samples";
import { useSampleTexts } from "./sample-texts";

export function ValuesBench() {
  const text = useOrderSamples();
  const [day, setDay] = useState("2026-03-14");
  const [arrival, setArrival] = useState("2026-03-01T08:30");
  const [opening, setOpening] = useState("08:10");
  // The two number fields mark emptiness differently: null for the payload, an empty string for
  // the amount. The state types must allow both, or clearing a field couldn't be stored.
  const [payload, setPayload] = useState<number | null>(2800);
  const [amount, setAmount] = useState<number | "">(1240.5);
  const [files, setFiles] = useState<string[]>([]);
  // Spread into five date fields, with overrides placed after it. The required one sets value to
  // an empty string and so stays empty, yet a day picked there still goes to setDay and changes
  // the other four.
  const dateField = { label: text.from, value: day, onChange: setDay };

  // The hint lists the chosen file names. With no files the join gives an empty string, which is
  // falsy, so the help text appears instead. A new choice replaces the earlier names.
  return (
    <>
      <BenchSection title="Day and time">
        <div className="grid items-start gap-4 sm:grid-cols-3">
          <DateField {...dateField} description={text.fromHelp} />
          <DateField {...dateField} size="sm" captionLayout="dropdown" />
          <DateField {...dateField} size="sm" value="" required />
          <DateField {...dateField} size="sm" error={text.error} />
          <DateField {...dateField} size="sm" disabled />
          <PeriodForm />
          <DateTimeField label={text.arrival} value={arrival} onChange={setArrival} />
          <DateTimeField label={text.arrival} value={arrival} onChange={setArrival} size="sm" />
          <TimeInput label={text.opening} value={opening} onValueChange={setOpening} />
        </div>
      </BenchSection>

      <BenchSection title="Phone, number, money">
        <div className="grid items-start gap-4 sm:grid-cols-3">
          <Phone id="bench-contact" startsWith="+4917612345678" />
          <Phone id="bench-contact-error" startsWith="0176" errorText={text.error} />
          <NumberInput size="sm" label={text.payload} value={payload} onValueChange={setPayload} min={0} unit="kg" />
          <MoneyInput size="sm" label={text.amount} value={amount} onChange={setAmount} />
          <MoneyInput label={text.amount} value={amount} onChange={setAmount} />
        </div>
      </BenchSection>

      <BenchSection title="Files and codes">
        <div className="grid items-start gap-4 sm:grid-cols-3">
          <FileDropZone
            multiple
            accept="application/pdf,image/jpeg"
            hint={files.join(", ") || text.files}
            onFilesSelect={(chosen) => setFiles(chosen.map((file) => file.name))}
          />
          <FileDropZone isUploading hint={text.files} onFileSelect={() => {}} />
          <BenchCase name="QR code">
            <QrCode value="https://dashboard.trovela.example/en" sizePx={112} label={text.scan} />
          </BenchCase>
        </div>
      </BenchSection>
    </>
  );
}

/** A day outside its limits: submitting leads to it. */
function PeriodForm() {
  const text = useOrderSamples();
  const { save } = useSampleTexts();
  // Two days past the maximum of 31 March, so the form starts out invalid.
  const [day, setDay] = useState("2026-04-02");
  // preventDefault keeps a submit from reloading the page, which would lose the bench's state.
  return (
    <form className="flex flex-col gap-2" onSubmit={(event: FormEvent) => event.preventDefault()}>
      <DateField
        id="bench-march"
        label={text.month}
        size="sm"
        min="2026-03-01"
        max="2026-03-31"
        value={day}
        onChange={setDay}
      />
      <Button type="submit" size="chat" variant="outline" className="self-start">
        {save}
      </Button>
    </form>
  );
}

/**
 * Repeats the raw value as helper text, so what onChange delivers can be read while typing.
 * startsWith counts on the first render only.
 */
function Phone({ id, startsWith, errorText }: { id: string; startsWith: string; errorText?: string }) {
  const text = useOrderSamples();
  const [number, setNumber] = useState(startsWith);
  return (
    <PhoneInputLazy
      id={id}
      label={text.phone}
      value={number}
      onChange={(event) => setNumber(event.target.value)}
      errorText={errorText}
      helperText={number}
    />
  );
}
