import { reaction } from 'mobx';
import { useEffect } from 'react';
import { model } from '../../model/model';
import type { Data } from '../../text/lenient';
import { useUnsaved } from '../../ui/unsaved';

/** A screen's form with much to write. */
interface Form {
  /** What waits for "Save", as plain data; null for nothing. */
  readonly unsaved: Data | null;
  bringBack(unsaved: Data): void;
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
    const keep = (unsaved: Data | null) => {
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
