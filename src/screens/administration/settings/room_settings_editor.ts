import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import type { RoomSettings } from '../../../model/room_settings';
import type { Outcome } from '../../../session/requests';
import { changeRoomSettings, refreshRoomSettings } from '../../../session/room/room_settings';
import { asTyped, type SettingsSection, writeSection } from '../../../session/room/settings_writer';
import type { Data } from '../../../text/lenient';
import { parseHexColor } from '../../../ui/colors';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { failingWith } from '../room_failures';

/** The room's settings with what the user has changed and not yet saved, in any section. */
export class RoomSettingsEditor {
  isReading = false;
  private changes: Partial<RoomSettings> = {};

  constructor() {
    makeAutoObservable<this, 'changes'>(this, { changes: observableRef });
  }

  /** What the server told last, under the user's changes: others' changes show in all other fields. */
  get values(): RoomSettings {
    return { ...this.stored, ...this.changes };
  }

  get hasUnsaved(): boolean {
    return JSON.stringify(this.values) !== JSON.stringify(this.stored);
  }

  change(changes: Partial<RoomSettings>): void {
    this.changes = { ...this.changes, ...changes };
  }

  /** Reads the settings anew because the user asked for it, and says so. */
  async refresh(): Promise<void> {
    if (await this.read()) showNotice(tr('refreshed'), tr('room_settings_read'));
  }

  /** Reads the settings anew, and tells the user if that fails. */
  async read(): Promise<boolean> {
    this.isReading = true;
    const outcome = await refreshRoomSettings();
    this.isReading = false;
    if (outcome.status === 'done') return true;
    const isRefused = outcome.status === 'refused';
    showFailure(tr('not_refreshed'), isRefused ? outcome.reason : tr('room_settings_not_read'));
    return false;
  }

  /** Saves the settings of one section; when that fails, everything stays as it was typed. */
  async save(section: SettingsSection, fields: readonly (keyof RoomSettings)[]): Promise<Outcome> {
    const sent = this.values;
    const change = { kind: section, patch: writeSection(section, sent) };
    const outcome = await failingWith(changeRoomSettings(change), (failure) =>
      failure.status === 'refused' ? failure.reason : tr('room_settings_not_connected'),
    );
    const isDone =
      outcome.status === 'done' ||
      (outcome.status === 'unanswered' && (await this.isSaved(section, change.patch)));
    if (!isDone) return outcome;
    this.forget(fields.filter((field) => this.values[field] === sent[field]));
    return { status: 'done', reply: {} };
  }

  /** Without an answer, what the server tells anew shows whether it has changed the settings. */
  private async isSaved(section: SettingsSection, patch: Data): Promise<boolean> {
    if ((await refreshRoomSettings()).status !== 'done') return false;
    return JSON.stringify(writeSection(section, this.stored)) === JSON.stringify(patch);
  }

  private get stored(): RoomSettings {
    const { settings } = model.room;
    return {
      ...settings,
      color: parseHexColor(settings.color) ?? model.roomColor,
      welcomeText: asTyped(settings.welcomeText),
      lockMessage: asTyped(settings.lockMessage),
      description: asTyped(settings.description),
      externalImageUrl: asTyped(settings.externalImageUrl),
    };
  }

  private forget(fields: readonly (keyof RoomSettings)[]): void {
    const kept = Object.entries(this.changes).filter(
      ([field]) => !fields.some((saved) => saved === field),
    );
    this.changes = Object.fromEntries(kept);
  }
}
