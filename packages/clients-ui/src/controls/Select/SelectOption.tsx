/**
 * Renders one option of a select. Without `value`, the browser takes the text as the value.
 */
export type SelectOptionProps = { value?: string; children?: string; hidden?: boolean; disabled?: boolean };

export function SelectOption({ value, children, hidden = false, disabled = false }: SelectOptionProps) {
  return (
    <option value={value} hidden={hidden} disabled={disabled}>
      {children}
    </option>
  );
}
