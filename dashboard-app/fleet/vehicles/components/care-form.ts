/** A form in a dialog over the vehicle's details. What it hands over is saved by whoever opened it. */
export type CareFormProps<Values> = { isPending: boolean; onSubmit: (values: Values) => void };
