/** What the address book says of somebody beyond name and number. */
export interface DirectoryEntry {
  number: string;
  name: string;
  email?: string;
  abbr?: string;
  arbitraryData?: string;
}

/**
 * The directory keeps its people grouped by department; an entry carries no pointer back to the
 * department it stands in.
 */
export interface Department {
  uuid: string;
  name: string;
  abbr: string;
  members: DirectoryEntry[];
}

const GIVEN_NAMES = 'Ada Bruno Chloe Diego Elif Felix Grace Hugo Ines Jonas Keiko Luis Mira Noel'.split(' ');
const FAMILY_NAMES = 'Abbott Costa Dubois Eriksen Fischer Ito Kowalski Moreau'.split(' ');
const DEPARTMENTS = [
  ['Engineering', 'ENG'],
  ['Sales', 'SAL'],
  ['Support', 'SUP'],
  ['Finance', 'FIN'],
] as const;
/**
 * Four departments of 28 make 112 people, exactly the 14 × 8 pairs of given and family name that
 * exist. One more person would repeat a name.
 */
const DEPARTMENT_SIZE = 28;
const FIRST_NUMBER = 2101;

function createEntry(index: number): DirectoryEntry {
  const given = GIVEN_NAMES[index % GIVEN_NAMES.length]!;
  // Both lists together repeat after 56 steps, so each block of 56 shifts the family name by one.
  // Index 0 gives Ada Abbott; index 56 would give her again, but 57 % 8 is 1, hence Ada Costa.
  const family = FAMILY_NAMES[(index + Math.floor(index / 56)) % FAMILY_NAMES.length]!;
  return {
    number: String(FIRST_NUMBER + index),
    name: `${given} ${family}`,
    email: index % 2 === 0 ? `${given}.${family}@practice.example`.toLowerCase() : undefined,
    abbr: index % DEPARTMENT_SIZE === 0 ? 'Head' : undefined,
    arbitraryData: index % 5 === 0 ? `Room ${101 + index}, floor ${1 + (index % 3)}` : undefined,
  };
}

/** The people who fill the address book: 2101 to 2212, each with a name of their own. */
export const STAFF: readonly Department[] = DEPARTMENTS.map(([name, abbr], position) => ({
  uuid: name.toLowerCase(),
  name,
  abbr,
  members: Array.from({ length: DEPARTMENT_SIZE }, (_, index) => createEntry(position * DEPARTMENT_SIZE + index)),
}));
