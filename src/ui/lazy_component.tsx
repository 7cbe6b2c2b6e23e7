import { type ComponentType, lazy, type ReactNode } from 'react';

/** Each function lets a component that failed to load try again. */
const failedLoads = new Set<() => void>();

/** A component whose code is loaded when it is first displayed. */
export function lazyComponent<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): (props: Props) => ReactNode {
  const createLazy = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        failedLoads.add(() => {
          LazyPart = createLazy() as ComponentType<Props>;
        });
        throw error;
      }
    });
  let LazyPart = createLazy() as ComponentType<Props>;
  return (props) => <LazyPart {...props} />;
}

/**
 * Lets all components that failed to load try again the next time they are displayed. Returns
 * whether there were any.
 */
export function resetFailedLoads(): boolean {
  const hadFailures = failedLoads.size > 0;
  for (const reset of failedLoads) reset();
  failedLoads.clear();
  return hadFailures;
}
