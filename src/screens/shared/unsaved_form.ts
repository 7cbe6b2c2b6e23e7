import { reaction } from 'mobx';
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import { account } from '../../account/account';
import { model } from '../../model/model';
import type { JsonObject } from '../../text/lenient_json';
import { useUnsaved } from '../../ui/unsaved_input';

/** The state of a long form. */
interface Form {
  /** The unsaved input as plain data; null for none. */
  readonly unsaved: JsonObject | null;
  restore(unsaved: JsonObject): void;
}

/**
 * Asks for confirmation before the user leaves a form with unsaved input. If the system kills the
 * page instead, as many phones do while the user picks a picture, the input is restored when the
 * form is opened again.
 */
export function useUnsavedForm(name: string, form: Form): void {
  // Registered immediately, not on the first change. Otherwise the back button would ask about the
  // form before it closes a dialog in which the user edits the form.
  useUnsaved(true, () => form.unsaved !== null);
  useEffect(() => {
    const { room } = model;
    const saved = room.forms[name];
    if (saved) form.restore(saved);
    const save = (unsaved: JsonObject | null) => {
      const { [name]: _, ...others } = room.forms;
      room.forms = unsaved ? { ...others, [name]: unsaved } : others;
    };
    const stop = reaction(() => form.unsaved, save);
    return () => {
      stop();
      save(null);
    };
  }, [name, form]);
}

/** The fields of forms that closed because the account was signed out, by account id and form name. */
const closedFormFields = new Map<string, unknown>();

/**
 * Like `useState`, for the fields of a form on the account screens. These screens close when the
 * server ends the session; if the same account opens the form again before the app restarts, its
 * fields are restored.
 */
export function useAccountForm<Fields>(
  name: string,
  start: Fields | (() => Fields),
): [Fields, Dispatch<SetStateAction<Fields>>] {
  const [accountId] = useState(() => account.user?.id);
  const [initialFields] = useState(start);
  const key = `${accountId} ${name}`;
  const [fields, setFields] = useState(
    () => (closedFormFields.get(key) as Fields | undefined) ?? initialFields,
  );
  const latestFields = useRef(fields);
  latestFields.current = fields;
  useEffect(
    () => () => {
      const hasAccountChanged = account.user?.id !== accountId;
      if (hasAccountChanged && latestFields.current !== initialFields)
        closedFormFields.set(key, latestFields.current);
      else closedFormFields.delete(key);
    },
    [key, accountId, initialFields],
  );
  return [fields, setFields];
}
