import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';

interface Notice {
  readonly text: string;
  /** Whether the notice still applies. It is hidden as soon as this returns false. */
  readonly isTrue: () => boolean;
  /** News disappears after a few seconds; a problem is shown for as long as it lasts. */
  readonly isNews: boolean;
}

const always = () => true;
const NO_NOTICE: Notice = { text: '', isTrue: always, isNews: false };

/** The message shown on the game pages. A new message replaces the previous one. */
export class GameNotice {
  current = NO_NOTICE;

  constructor() {
    makeAutoObservable(this, { current: observableRef });
  }

  /** "" for none. */
  get text(): string {
    return this.current.isTrue() ? this.current.text : '';
  }

  /**
   * Shows a message for a few seconds, or until `isTrue` returns false. An empty message hides the previous one.
   */
  showNews(text: string, isTrue = always): void {
    this.current = { text, isTrue, isNews: text !== '' };
  }

  showProblem(text: string, lasts: () => boolean): void {
    this.current = { text, isTrue: lasts, isNews: false };
  }

  showConnectionLost(): void {
    this.showProblem(tr('message_not_connected'), () => model.room.joinState.kind !== 'inside');
  }

  hide(): void {
    this.current = NO_NOTICE;
  }
}
