import { runInAction } from 'mobx';

/** The answers to what is asked again and again: a late one never comes after a newer one. */
export class Answers<Answer> {
  private asked = 0;
  private taken = 0;

  constructor(private readonly take: (answer: Answer) => void) {}

  /** Resolves with the answer to this question, null for none. */
  async to(question: Promise<Answer | null>): Promise<Answer | null> {
    this.asked += 1;
    const number = this.asked;
    const answer = await question;
    if (answer !== null && number > this.taken) {
      this.taken = number;
      runInAction(() => this.take(answer));
    }
    return answer;
  }
}
