import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../../model/room_settings';
import { type Outcome, resolveUnanswered } from '../../../remote/outcome';
import { canOpen } from '../../../session/members/rights';
import { changeRoomSettings, refreshRoomSettings } from '../../../session/room/room_settings';
import {
  decodeTextSettings,
  encodeSettings,
  type WritableSetting,
} from '../../../session/room/settings_writer';
import { opaqueColor } from '../../../ui/colors';
import { showNotice } from '../../../ui/snack_bars';

/** The room's settings with the user's unsaved changes, in all sections. */
export class RoomSettingsEditor {
  /** Initially true, because a new editor starts by loading the settings. */
  isReading = true;
  /** The reason why the settings couldn't be loaded; "" if they were. */
  failure = '';
  private changes: Partial<RoomSettings> = {};

  constructor() {
    makeAutoObservable<this, 'changes'>(this, { changes: observableRef });
  }

  /**
   * The settings last sent by the server, combined with the user's unsaved changes. Other people's changes still
   * appear in all other fields. Settings that were neither sent nor changed are missing.
   */
  get known(): Partial<RoomSettings> {
    return { ...this.stored, ...this.changes };
  }

  /** The same settings as `known`, with default values for those that are missing. */
  get values(): RoomSettings {
    return { ...DEFAULT_ROOM_SETTINGS, color: model.roomColor, ...this.known };
  }

  /**
   * The user's unsaved changes; null if there are none. Also null if the user has lost the right to change
   * settings, because the changes could not be saved.
   */
  get unsaved(): Partial<RoomSettings> | null {
    if (!canOpen.settings()) return null;
    return JSON.stringify(this.known) === JSON.stringify(this.stored) ? null : this.changes;
  }

  restore(unsaved: Partial<RoomSettings>): void {
    this.changes = unsaved;
  }

  change(changes: Partial<Pick<RoomSettings, WritableSetting>>): void {
    this.changes = { ...this.changes, ...changes };
  }

  /**
   * Whether the server has sent the settings. If it left some out, they have no value until the user chooses one.
   */
  get isLoaded(): boolean {
    return model.room.areSettingsRead;
  }

  /** Whether any of these settings has a value that can be saved. Settings without a value aren't sent. */
  canSave(fields: readonly WritableSetting[]): boolean {
    const { known } = this;
    return fields.some((field) => field in known);
  }

  /** Reloads the settings when the user asks for it, and shows a confirmation. */
  async refresh(): Promise<void> {
    if (await this.read()) showNotice(tr('refreshed'), tr('room_settings_read'));
  }

  /** Reloads the settings. If that fails, the previous ones are kept. */
  async read(): Promise<boolean> {
    this.isReading = true;
    const outcome = await refreshRoomSettings();
    this.isReading = false;
    this.failure = outcome.status === 'refused' ? outcome.reason : tr('room_settings_not_read');
    if (outcome.status === 'done' && this.isLoaded) this.failure = '';
    return this.failure === '';
  }

  /** Saves the settings of one section. If that fails, the user's input is kept. */
  async save(kind: string, fields: readonly WritableSetting[]): Promise<Outcome> {
    const typed = pickDefined(fields, this.changes);
    const patch = encodeSettings(typed, pickDefined(fields, model.room.editableSettings));
    const outcome = await resolveUnanswered(
      changeRoomSettings({ kind, patch }),
      async () =>
        (await refreshRoomSettings()).status === 'done'
          ? encodeSettings(pickDefined(fields, this.stored))
          : null,
      (stored) =>
        Object.entries(encodeSettings(typed)).every(([key, value]) => stored[key] === value),
    );
    if (outcome.status === 'done') {
      this.discardChanges(fields.filter((field) => this.changes[field] === typed[field]));
    }
    return outcome;
  }

  private get stored(): Partial<RoomSettings> {
    const { color, ...settings } = decodeTextSettings(model.room.editableSettings);
    return { ...settings, ...(color && { color: opaqueColor(color) ?? model.roomColor }) };
  }

  private discardChanges(fields: readonly (keyof RoomSettings)[]): void {
    const remaining = Object.entries(this.changes).filter(
      ([field]) => !fields.some((saved) => saved === field),
    );
    this.changes = Object.fromEntries(remaining);
  }
}

function pickDefined(
  fields: readonly WritableSetting[],
  settings: Partial<RoomSettings>,
): Partial<RoomSettings> {
  const defined = fields.filter((field) => settings[field] !== undefined);
  return Object.fromEntries(defined.map((field) => [field, settings[field]]));
}
