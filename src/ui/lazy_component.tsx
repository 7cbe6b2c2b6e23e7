import { type ComponentType, lazy, type ReactNode } from 'react';

/** Each asks for what the network has lost once more. */
const lost = new Set<() => void>();

/** A component whose code comes when it is first shown. */
export function lazyComponent<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): (props: Props) => ReactNode {
  const begin = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        lost.add(() => {
          Part = begin() as ComponentType<Props>;
        });
        throw error;
      }
    });
  let Part = begin() as ComponentType<Props>;
  return (props) => <Part {...props} />;
}

/** Whether something was lost, which from now on is asked for again when it is shown. */
export function resetFailedLoads(): boolean {
  const isAny = lost.size > 0;
  for (const askAgain of lost) askAgain();
  lost.clear();
  return isAny;
}
