import { createContext } from 'react';

/** The document that a part of the tree is drawn in: an output window's inside its portal, else the page's. */
export const OwnerDocumentContext = createContext(document);
