/**
 * The field or choice that follows in the same form; undefined after the last one. In a group of
 * radio buttons, this is the selected one. Skips buttons, and disabled or hidden fields.
 */
export function nextControl(
  field: HTMLInputElement | HTMLTextAreaElement,
): HTMLElement | undefined {
  const controls = [...(field.form?.elements ?? [])] as HTMLInputElement[];
  const following = controls
    .slice(controls.indexOf(field as HTMLInputElement) + 1)
    .filter(
      (control) =>
        control.matches(':is(input, select, textarea):enabled') &&
        control.getClientRects().length > 0,
    );
  const [next] = following;
  const isSelected = ({ type, name, checked }: HTMLInputElement) =>
    type === 'radio' && checked && name === next?.name;
  return following.find(isSelected) ?? next;
}
