import { Component, type ReactNode } from 'react';
import { tr } from '../i18n/translations';
import { MissingChunkError } from '../platform/retry';
import { restartApp } from '../ui/back';
import { BackButton } from '../ui/back_button';
import { resetFailedLoads } from '../ui/lazy_component';
import { Loading } from '../ui/loading';
import { MainButton } from '../ui/main_button';
import { RestartWarning } from '../ui/restart_prompt';
import styles from './screen_error_boundary.module.css';

interface ScreenErrorBoundaryProps {
  readonly children: ReactNode;
  /** Whether there is a screen below to return to. */
  readonly canLeave: boolean;
}

interface State {
  /** The error thrown by the screen; null if there is none. */
  readonly error: unknown;
  /** Whether the screen only failed to load, so that the user can retry. */
  readonly canRetry: boolean;
}

/**
 * Shown in place of a screen that has failed, usually because the connection was lost while its
 * code was loading. In that case, the user can retry. Otherwise they can restart the app, which
 * restores everything that is saved on the device.
 */
export class ScreenErrorBoundary extends Component<ScreenErrorBoundaryProps, State> {
  override state: State = { error: null, canRetry: false };

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { error };
  }

  override componentDidCatch(error: Error): void {
    this.setState({ canRetry: resetFailedLoads() && !(error instanceof MissingChunkError) });
  }

  private readonly retry = (): void => {
    if (this.state.canRetry) this.setState({ error: null });
    else void restartApp();
  };

  override render(): ReactNode {
    const { error, canRetry } = this.state;
    if (error === null) return this.props.children;
    return (
      <main className={styles.page}>
        {this.props.canLeave && <FloatingBackButton />}
        <p>{tr(error instanceof MissingChunkError ? 'part_gone' : 'screen_failed')}</p>
        {!canRetry && <RestartWarning />}
        <MainButton onClick={this.retry}>
          {tr(canRetry ? 'retry_now' : 'update_restart')}
        </MainButton>
      </main>
    );
  }
}

/** Shown while a screen is loading. Has a back button, because not every phone has a back key. */
export const ScreenLoading = ({ canLeave }: Pick<ScreenErrorBoundaryProps, 'canLeave'>) => (
  <>
    <Loading />
    {canLeave && <FloatingBackButton />}
  </>
);

const FloatingBackButton = () => (
  <div className={styles.back}>
    <BackButton />
  </div>
);
