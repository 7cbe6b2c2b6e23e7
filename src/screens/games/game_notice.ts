import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';

interface Notice {
  readonly text: string;
  /** The notice is hidden as soon as this returns false. */
  readonly isTrue: () => boolean;
  /** News is hidden after a few seconds; a problem is shown for as long as it lasts. */
  readonly isNews: boolean;
}

const always = () => true;
const NO_NOTICE: Notice = { text: '', isTrue: always, isNews: false };

/** The message above the games. There is one at a time: a new one replaces it. */
export class GameNotice {
  current = NO_NOTICE;

  constructor() {
    makeAutoObservable(this, { current: observableRef });
  }

  /** "" for none. */
  get text(): string {
    return this.current.isTrue() ? this.current.text : '';
  }

  /** `isTrue` is for news that can become outdated before it is hidden. An empty text hides the last notice. */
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
