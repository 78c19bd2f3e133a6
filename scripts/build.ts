/*
 * Runs the program's build steps and waits for them to finish.
 */
import { buildProgram } from './build/buildProgram';

await buildProgram();
