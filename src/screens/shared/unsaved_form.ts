import { reaction } from 'mobx';
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import { account } from '../../account/account';
import { model } from '../../model/model';
import type { JsonObject } from '../../text/lenient_json';
import { useUnsaved } from '../../ui/unsaved';

/** A screen's form with much to write. */
interface Form {
  /** What waits for "Save", as plain data; null for nothing. */
  readonly unsaved: JsonObject | null;
  bringBack(unsaved: JsonObject): void;
}

/**
 * Asks before the user leaves the form with something unsaved. When the phone ends the page instead,
 * as many do while a picture is chosen, the form has it again at its next opening.
 */
export function useUnsavedForm(name: string, form: Form): void {
  // From the start: a dialog that changes the form lies above the question.
  useUnsaved(true, () => form.unsaved !== null);
  useEffect(() => {
    const { room } = model;
    const saved = room.forms[name];
    if (saved) form.bringBack(saved);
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

/** What was in the forms that closed because their account had gone, by the account and the form. */
const closedFormFields = new Map<string, unknown>();

/**
 * The fields of a form in the pages of the account. When the server ends the session these pages close; the
 * same account has the fields again at the form's next opening, for as long as the app runs.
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
