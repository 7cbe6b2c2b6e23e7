import { type ReactNode, useRef } from 'react';

interface PersonListProps<Person> {
  readonly people: readonly Person[];
  readonly keyOf: (person: Person) => string | number;
  readonly children: (person: Person) => ReactNode;
}

/**
 * People whom the user answers. Who has gone keeps their place, without buttons, as long as others are there: no other
 * row may come under a finger.
 */
export function PersonList<Person>({ people, keyOf, children }: PersonListProps<Person>) {
  const here = new Map(people.map((person) => [keyOf(person), person]));
  const places = useRef(here);
  places.current = here.size > 0 ? new Map([...places.current, ...here]) : here;
  return (
    <ul>
      {[...places.current].map(([key, person]) => (
        <li inert={!here.has(key)} key={key}>
          {children(person)}
        </li>
      ))}
    </ul>
  );
}
