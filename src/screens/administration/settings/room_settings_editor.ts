import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import type { RoomSettings } from '../../../model/room_settings';
import { type Outcome, settle } from '../../../remote/outcome';
import { canOpen } from '../../../session/members/rights';
import { changeRoomSettings, refreshRoomSettings } from '../../../session/room/room_settings';
import {
  asTyped,
  type WritableSetting,
  writeSettings,
} from '../../../session/room/settings_writer';
import { opaqueColor } from '../../../ui/colors';
import { showNotice } from '../../../ui/snack_bars';

/** The room's settings with what the user has changed and not yet saved, in any section. */
export class RoomSettingsEditor {
  /** From the start: whoever makes an editor reads first. */
  isReading = true;
  /** Why the settings couldn't be read, "" when they were. */
  failure = '';
  private changes: Partial<RoomSettings> = {};

  constructor() {
    makeAutoObservable<this, 'changes'>(this, { changes: observableRef });
  }

  /** What the server told last, under the user's changes: others' changes show in all other fields. */
  get values(): RoomSettings {
    return { ...this.stored, ...this.changes };
  }

  /** Those of them that the server has told or the user has chosen: the others are nobody's. */
  get known(): Partial<RoomSettings> {
    const { toldSettings } = model.room;
    const known = Object.entries(this.values).filter(
      ([field]) => field in this.changes || field in toldSettings,
    );
    return Object.fromEntries(known);
  }

  /** Whoever has lost the right to the settings sees none of it, and could not save it. */
  get unsaved(): Partial<RoomSettings> | null {
    if (!canOpen.settings()) return null;
    return JSON.stringify(this.values) === JSON.stringify(this.stored) ? null : this.changes;
  }

  bringBack(unsaved: Partial<RoomSettings>): void {
    this.changes = unsaved;
  }

  /** Whether the server has told the settings: what was never read is neither shown nor written. */
  isKnown(fields: readonly WritableSetting[]): boolean {
    const { areSettingsRead, toldSettings } = model.room;
    return areSettingsRead && fields.some((field) => field in toldSettings);
  }

  change(changes: Partial<Pick<RoomSettings, WritableSetting>>): void {
    this.changes = { ...this.changes, ...changes };
  }

  /** Reads the settings anew because the user asked for it, and says so. */
  async refresh(): Promise<void> {
    if (await this.read()) showNotice(tr('refreshed'), tr('room_settings_read'));
  }

  /** Reads the settings anew. When that fails, those that were known before still are. */
  async read(): Promise<boolean> {
    this.isReading = true;
    const outcome = await refreshRoomSettings();
    this.isReading = false;
    this.failure = outcome.status === 'refused' ? outcome.reason : tr('room_settings_not_read');
    if (outcome.status === 'done' && model.room.areSettingsRead) this.failure = '';
    return this.failure === '';
  }

  /** Saves the settings of one section; when that fails, everything stays as it was typed. */
  async save(kind: string, fields: readonly WritableSetting[]): Promise<Outcome> {
    const typed = only(fields, this.changes);
    const patch = writeSettings(typed, only(fields, model.room.toldSettings));
    const outcome = await settle(
      changeRoomSettings({ kind, patch }),
      async () =>
        (await refreshRoomSettings()).status === 'done'
          ? writeSettings(only(fields, this.stored))
          : null,
      (stored) =>
        Object.entries(writeSettings(typed)).every(([key, value]) => stored[key] === value),
    );
    if (outcome.status === 'done') {
      this.forget(fields.filter((field) => this.changes[field] === typed[field]));
    }
    return outcome;
  }

  private get stored(): RoomSettings {
    const settings = asTyped({ ...model.room.settings, ...model.room.toldSettings });
    return { ...settings, color: opaqueColor(settings.color) ?? model.roomColor };
  }

  private forget(fields: readonly (keyof RoomSettings)[]): void {
    const kept = Object.entries(this.changes).filter(
      ([field]) => !fields.some((saved) => saved === field),
    );
    this.changes = Object.fromEntries(kept);
  }
}

function only(
  fields: readonly WritableSetting[],
  settings: Partial<RoomSettings>,
): Partial<RoomSettings> {
  const told = fields.filter((field) => settings[field] !== undefined);
  return Object.fromEntries(told.map((field) => [field, settings[field]]));
}
