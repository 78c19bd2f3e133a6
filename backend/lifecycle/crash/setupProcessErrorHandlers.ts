/*
 * Routes process-wide failures into two handlers that share one context: one takes the main
 * process's exceptions and rejections, the other takes page deaths and hangs. Other child
 * processes are only logged here. The page handler also answers a bridge channel.
 */
import { crashChannels } from '@shared/bridge/app';
import { handle } from '../../ipc/handlerEntry';
import { fileLogger as log } from '../../utils/fileLogger';
import { type CrashContext, createContainedNotices } from './crashContext';
import { isRecoverableCrash } from './crashRecoveryDecision';
import { MainProcessErrors } from './MainProcessErrors';
import { PageRecovery } from './PageRecovery';

/** Installs the crash policy, before the shell is ready and before any window exists. */
export function setupProcessErrorHandlers(program: Omit<CrashContext, 'sendContainedNotice'>): void {
  const context = { ...program, sendContainedNotice: createContainedNotices(program.getMainWindow) };
  // Element 0 of `argv` is the executable, so the slice leaves what followed it on the command
  // line.
  const errors = new MainProcessErrors(context, process.argv.slice(1));
  const pages = new PageRecovery(context);
  const { app } = context.shell;

  process.on('uncaughtException', (error, origin) => errors.onUncaughtException(error, origin));
  process.on('unhandledRejection', (reason) => errors.onUnhandledRejection(reason));
  process.on('warning', ({ name, message }) => log.warn('⚠️ Process warning:', { name, message }));

  app.on('web-contents-created', (page) => pages.watchForHangs(page));
  app.on('render-process-gone', (page, details) => pages.onPageGone(page, details));
  app.on('child-process-gone', ({ type, reason, exitCode, name }) => {
    // A child that reports "clean-exit" leaves no entry; any other reason, even an unfamiliar one,
    // is logged.
    if (!isRecoverableCrash(reason)) return;
    log.error('⚠️ Child process gone', { processType: type, reason, exitCode, name, timestamp: Date.now() });
  });

  context.registry.bind(handle(crashChannels.consumeRendererRecovery, () => pages.consumeRecovery()));
}
