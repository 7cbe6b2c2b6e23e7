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
    const kept = room.forms[name];
    if (kept) form.bringBack(kept);
    const keep = (unsaved: JsonObject | null) => {
      const { [name]: _, ...others } = room.forms;
      room.forms = unsaved ? { ...others, [name]: unsaved } : others;
    };
    const stop = reaction(() => form.unsaved, keep);
    return () => {
      stop();
      keep(null);
    };
  }, [name, form]);
}

/** What was in the forms that closed because their account had gone, by the account and the form. */
const left = new Map<string, unknown>();

/**
 * The fields of a form in the pages of the account. When the server ends the session these pages close; the
 * same account has the fields again at the form's next opening, for as long as the app runs.
 */
export function useAccountForm<Fields>(
  name: string,
  start: Fields | (() => Fields),
): [Fields, Dispatch<SetStateAction<Fields>>] {
  const [owner] = useState(() => account.user?.id);
  const [untouched] = useState(start);
  const key = `${owner} ${name}`;
  const [fields, setFields] = useState(() => (left.get(key) as Fields | undefined) ?? untouched);
  const latest = useRef(fields);
  latest.current = fields;
  useEffect(
    () => () => {
      const isOwnerGone = account.user?.id !== owner;
      if (isOwnerGone && latest.current !== untouched) left.set(key, latest.current);
      else left.delete(key);
    },
    [key, owner, untouched],
  );
  return [fields, setFields];
}
