/*
 * Shows the controls for choosing: selects, checkboxes, switches, radios, toggles, a search, an
 * address input and a drawer for several choices. The main component holds the values that it
 * steers itself, while controls with a default value keep their own. Search, addresses and vehicle
 * types are small components with separate state, so the two searches side by side choose
 * independently. Visible texts come from the order samples hook, apart from a few literal names.
 */
import { useState } from "react";
import {
  Checkbox,
  ChipInput,
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxField,
  ComboboxItem,
  ComboboxList,
  CountrySelect,
  RadioGroup,
  RadioGroupItem,
  RadioOptionCard,
  SelectField,
  SelectionChipField,
  SelectionDrawer,
  Switch,
  ToggleGroup,
  ToggleGroupItem,
} from "#ui/fields";
import { Label } from "#ui/foundation";
import { BenchCase, BenchSection } from "./bench-section";
import { useOrderSamples } from "./order-samples";

export function ChoicesBench() {
  const text = useOrderSamples();
  // Three of the four selects show this value. The one with the error has a fixed value but the
  // same setter, so a choice made there moves the other three and not itself.
  const [status, setStatus] = useState("active");
  // Both country selects read and write this code and therefore change together; the narrow one
  // differs only in its width and in showing the code.
  const [country, setCountry] = useState("DE");
  // Steers the second radio group; the first starts from a default and keeps its own choice. The
  // cards get their selected state by comparison with this value, so each card's value and the
  // string it is compared with must stay the same.
  const [invoice, setInvoice] = useState("email");
  // The month item is disabled, so clicks can set this to day or week only.
  const [period, setPeriod] = useState("week");
  // Built during render because the labels come from the hook. The values are what the state
  // stores, so a changed label does not touch the choice.
  const statuses = [
    { value: "active", label: text.active },
    { value: "workshop", label: text.workshop },
    { value: "inactive", label: text.inactive, disabled: true },
  ];
  // What the four selects have in common. It is spread before the other props, so that whatever a
  // select names after it wins; value is left out because one select differs in it.
  const field = { label: text.status, options: statuses, onValueChange: setStatus };

  return (
    <>
      <BenchSection title="Select">
        <div className="grid items-start gap-4 sm:grid-cols-3">
          <SelectField {...field} id="bench-status" value={status} helperText={text.help} />
          <SelectField {...field} id="bench-status-small" value={status} size="sm" />
          <SelectField
            {...field}
            id="bench-status-error"
            value=""
            placeholder={text.choose}
            size="sm"
            errorText={text.error}
          />
          <SelectField {...field} id="bench-status-disabled" value={status} size="sm" disabled />
          <CountrySelect aria-label={text.country} size="sm" value={country} onChange={setCountry} />
          <CountrySelect
            aria-label={text.country}
            size="sm"
            className="w-24"
            showCode
            value={country}
            onChange={setCountry}
          />
        </div>
      </BenchSection>

      <BenchSection title="Checkbox, switch, radio, toggle">
        <BenchCase name="checkbox">
          {[
            { id: "on", defaultChecked: true },
            { id: "off" },
            { id: "some", indeterminate: true },
            { id: "disabled", defaultChecked: true, disabled: true },
          ].map((checkbox) => (
            <div key={checkbox.id} className="flex items-center gap-2">
              <Checkbox {...checkbox} id={`bench-checkbox-${checkbox.id}`} />
              <Label htmlFor={`bench-checkbox-${checkbox.id}`}>{text.notice}</Label>
            </div>
          ))}
        </BenchCase>
        <BenchCase name="switch">
          {[{ id: "on", defaultChecked: true }, { id: "off" }, { id: "disabled", disabled: true }].map((toggle) => (
            <div key={toggle.id} className="flex items-center gap-2">
              <Switch {...toggle} id={`bench-switch-${toggle.id}`} />
              <Label htmlFor={`bench-switch-${toggle.id}`}>{text.live}</Label>
            </div>
          ))}
        </BenchCase>
        <div className="grid items-start gap-6 sm:grid-cols-2">
          <RadioGroup aria-label={text.invoice} defaultValue="email">
            {[
              { value: "email", label: text.invoice },
              { value: "post", label: text.post },
            ].map((option) => (
              <div key={option.value} className="flex items-center gap-2">
                <RadioGroupItem id={`bench-radio-${option.value}`} value={option.value} />
                <Label htmlFor={`bench-radio-${option.value}`}>{option.label}</Label>
              </div>
            ))}
          </RadioGroup>
          <RadioGroup aria-label={text.invoice} value={invoice} onValueChange={setInvoice}>
            <RadioOptionCard
              value="email"
              label={text.invoice}
              description={text.invoiceHelp}
              selected={invoice === "email"}
            />
            <RadioOptionCard value="post" label={text.post} selected={invoice === "post"} />
            <RadioOptionCard value="portal" label={text.post} selected={false} disabled />
          </RadioGroup>
        </div>
        <BenchCase name="toggle group">
          <ToggleGroup aria-label={text.arrival} value={period} onValueChange={setPeriod}>
            <ToggleGroupItem value="day">{text.day}</ToggleGroupItem>
            <ToggleGroupItem value="week">{text.week}</ToggleGroupItem>
            <ToggleGroupItem value="month" disabled>
              {text.month}
            </ToggleGroupItem>
          </ToggleGroup>
        </BenchCase>
      </BenchSection>

      <BenchSection title="Search and collect">
        <div className="grid items-start gap-4 sm:grid-cols-2">
          <DriverSearch size="default" />
          <DriverSearch size="sm" />
          <EmailAddresses />
          <VehicleTypes />
        </div>
      </BenchSection>
    </>
  );
}

/**
 * The name doubles as the id, so names have to be unique: the id is both the React key of a row
 * and what tells two drivers apart.
 */
const drivers = ["Jonas Wiebe", "Hannes Ottersbach", "Elif Aydın", "Svenja Kampmann", "Marek Nowicki"].map((name) => ({
  id: name,
  name,
}));
type Driver = (typeof drivers)[number];

function DriverSearch({ size }: { size: "default" | "sm" }) {
  const text = useOrderSamples();
  // Starts with the first driver, or with null, meaning no choice, if the list were empty.
  const [driver, setDriver] = useState<Driver | null>(drivers[0] ?? null);
  // The items are objects, so the box is told which text stands for one and when two are the same.
  // Comparing ids lets an equal copy count as the chosen driver. The size is part of the field's
  // label, which gives the two searches different names for a screen reader.
  return (
    <Combobox
      items={drivers}
      value={driver}
      onValueChange={setDriver}
      itemToStringLabel={(item: Driver) => item.name}
      isItemEqualToValue={(a: Driver, b: Driver) => a.id === b.id}
      autoHighlight
    >
      <ComboboxField size={size} label={`${text.driver}, ${size}`} placeholder={text.search} clearLabel={text.clear} />
      <ComboboxContent align="start">
        <ComboboxEmpty>{text.nobody}</ComboboxEmpty>
        <ComboboxList>
          {(item: Driver) => (
            <ComboboxItem key={item.id} value={item}>
              {item.name}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}

function EmailAddresses() {
  const text = useOrderSamples();
  // The second entry has no @, the only thing checked, so an invalid chip is there from the start.
  // Each address is also the id of its chip: removal filters by that text and would take out
  // duplicates together, which is why a commit lets none in.
  const [addresses, setAddresses] = useState(["dispo@kranichfeld.example", "buero.kranichfeld"]);
  const [draft, setDraft] = useState("");
  return (
    <ChipInput
      aria-label={text.emails}
      placeholder="name@firma.example"
      chips={addresses.map((address) => ({ id: address, label: address, invalid: !address.includes("@") }))}
      draft={draft}
      onDraftChange={setDraft}
      onCommit={(typed) => {
        // Splits at blanks, commas and semicolons and drops empty pieces, so blanks alone add
        // nothing. The Set keeps the first of equal entries in its place: with "b" already there,
        // typing "a, b; a" adds just "a" at the end.
        setAddresses([...new Set([...addresses, ...typed.split(/[\s,;]+/).filter(Boolean)])]);
        // The draft is controlled from here, so without this the typed text would stay in the
        // input beside its new chips.
        setDraft("");
      }}
      onRemoveChip={(id) => setAddresses(addresses.filter((address) => address !== id))}
      onRemoveLast={() => setAddresses(addresses.slice(0, -1))}
      removeChipLabel={(chip) => text.remove(chip.label)}
    />
  );
}

/**
 * The field shows the choice and opens the drawer, and the drawer changes the choice. Both read
 * the same state here, so a chip appears or goes as soon as its option is clicked, while the
 * drawer is still open.
 */
function VehicleTypes() {
  const text = useOrderSamples();
  const [open, setOpen] = useState(false);
  // The label is the id as well, so the five texts must differ: two equal ones would be chosen and
  // removed together.
  const options = [text.small, text.long, text.box, text.truck, text.trailer].map((label) => ({ id: label, label }));
  // Holds ids, at first all five. Clicking a chosen id takes it out, clicking another appends it.
  // The field filters the options by these ids, so its chips keep the order of the options and not
  // that of the clicks.
  const [chosen, setChosen] = useState(options.map((option) => option.id));
  return (
    <>
      <SelectionChipField
        label={text.vehicles}
        selectedOptions={options.filter((option) => chosen.includes(option.id))}
        placeholder={text.chooseVehicles}
        onClick={() => setOpen(true)}
        open={open}
        overflowLabel={text.moreVehicles}
      />
      <SelectionDrawer
        open={open}
        onOpenChange={setOpen}
        title={text.vehicles}
        closeLabel={text.done}
        options={options}
        selectedIds={chosen}
        onSelect={(id) => setChosen(chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id])}
        onClear={() => setChosen([])}
        clearLabel={text.clear}
      />
    </>
  );
}
