/*
 * Picks the types of all steps together, as the path with the highest score. A score adds up the
 * logs of the option weights and of the transition weights from `start` to `end`, so a step can
 * lose its own favourite to suit its neighbours. Ties are met by trying each shared type of each
 * group and searching again with those steps forced; too many combinations lead to one free search
 * and a vote instead.
 */
import { mostFrequent } from '../../utils/collections/counting';
import type { SectionType } from '../sections';
import { MAX_CHORUS_COUNT, transitionWeight } from './transitions';

const MAX_COMBINATIONS = 256;
const FORCED_WEIGHT = 0.000001;

/** One section of the song, with the types that it may have. */
export interface Step {
  options: ReadonlyMap<SectionType, number>;
  /** Steps with the same tie must take the same type. */
  tie?: string;
}

interface Path {
  types: SectionType[];
  chorusCount: number;
  score: number;
}

/** The likeliest type of each step. */
export function decodeTypes(steps: readonly Step[]): SectionType[] {
  const groups = [...Map.groupBy(steps, ({ tie }) => tie)].flatMap(([tie, members]) =>
    tie && members.length > 1
      ? [{ members, types: [...new Set(members.flatMap(({ options }) => [...options.keys()]))] }]
      : [],
  );
  // Four groups of four types make 256 searches and still run; a fifth makes 1024 and goes to the
  // vote.
  if (groups.reduce((count, { types }) => count * types.length, 1) > MAX_COMBINATIONS) return byVote(steps);

  let combinations = [new Map<Step, SectionType>()];
  for (const { members, types } of groups) {
    combinations = combinations.flatMap((chosen) =>
      types.map((type) => new Map([...chosen, ...members.map((member) => [member, type] as const)])),
    );
  }

  const paths = combinations.map((chosen) => bestPath(steps.map((step) => forced(step, chosen.get(step)))));
  return best(paths).types;
}

function forced(step: Step, type: SectionType | undefined): Step {
  // A member that lacks the shared type gets a tiny weight, about -13.8 as a log, so the
  // combination stays possible at a high cost.
  return type ? { options: new Map([[type, step.options.get(type) ?? FORCED_WEIGHT]]) } : step;
}

function byVote(steps: readonly Step[]): SectionType[] {
  const { types } = bestPath(steps);

  return types.map((type, at) => {
    const tie = steps[at]?.tie;
    return (tie && mostFrequent(types.filter((_, other) => steps[other]?.tie === tie))) || type;
  });
}

const best = (paths: readonly Path[]) =>
  paths.reduce((leader, path) => (path.score > leader.score ? path : leader));

function scoreOfNext({ types, chorusCount, score }: Path, next: SectionType | 'end'): number {
  return score + Math.log(transitionWeight(types.at(-1) ?? 'start', next, chorusCount));
}

/** Only the best way into each state is kept, where a state is a type and the choruses sung so far. */
function bestPath(steps: readonly Step[]): Path {
  let paths: Path[] = [{ types: [], chorusCount: 0, score: 0 }];

  for (const { options } of steps) {
    const extended = paths.flatMap((path) =>
      [...options].map(([type, weight]) => ({
        types: [...path.types, type],
        chorusCount: Math.min(path.chorusCount + Number(type === 'chorus'), MAX_CHORUS_COUNT),
        score: scoreOfNext(path, type) + Math.log(weight),
      })),
    );
    // Later scores read only the last type and the chorus count, so a lower-scoring path to the
    // same pair can never catch up.
    paths = [
      ...Map.groupBy(extended, ({ types, chorusCount }) => `${types.at(-1)} ${chorusCount}`).values(),
    ].map(best);
  }
  return best(paths.map((path) => ({ ...path, score: scoreOfNext(path, 'end') })));
}
