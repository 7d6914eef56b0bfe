import { createContext } from 'react';

/** The id by which a dialog finds its title, for the header inside it. */
export const DialogTitleContext = createContext<string | undefined>(undefined);
