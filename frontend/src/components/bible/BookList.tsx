/*
 * Lists the books of both testaments as buttons, grouped under headings that stick to the top
 * while the list scrolls. A click hands the whole book to the caller through `onPick`, and the
 * list keeps no state of its own.
 */
import { type BibleBook, NEW_TESTAMENT, OLD_TESTAMENT } from '@shared/bible/books';

/**
 * The order here is the order on screen. Each name serves as React key, heading and accessible
 * label of its section, so the names must differ.
 */
const TESTAMENTS = [
  { name: 'Old Testament', books: OLD_TESTAMENT },
  { name: 'New Testament', books: NEW_TESTAMENT },
];

export function BookList({ onPick }: { onPick(book: BibleBook): void }) {
  return (
    <div className="min-h-0 flex-1 overflow-y-auto pb-3 pl-1.5 [scrollbar-gutter:stable]">
      {TESTAMENTS.map(({ name, books }) => (
        <section key={name} aria-label={name}>
          <h3 className="eyebrow sticky top-0 bg-surface-1 px-2 pt-2.5 pb-1.5">{name}</h3>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(124px,1fr))]">
            {books.map((book) => (
              <button
                key={book.name}
                type="button"
                onClick={() => onPick(book)}
                className="h-7 truncate rounded-sm px-2 text-left text-control text-secondary -outline-offset-2 transition hover:bg-verse/12 hover:text-verse"
              >
                {book.name}
              </button>
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
