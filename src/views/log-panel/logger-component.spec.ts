/*
 * Mounts the panel over the stored logs table and checks which rows are drawn, when the list
 * follows new lines, and what two of its buttons do to the entries. The first two tests start from
 * openPanel, which stores 2000 lines, opens the panel and waits until the newest one is the lowest
 * on show. The third mounts a closed panel itself, since it needs neither scrolling nor many
 * lines.
 */
import { DiagnosticService } from '../../core/diagnostics/diagnostic-service';
import { LogLevel } from '../../core/logging/log-level';
import { DatabaseService } from '../../core/storage/database-service';
import { TestScreen } from '../../testing/test-screen';
import { LoggerComponent } from './logger-component';

const { logs } = DatabaseService.logsDB;

function write(count: number, text: string) {
  const levels = Object.values(LogLevel);
  return logs.bulkAdd(
    Array.from({ length: count }, (_, index) => ({
      level: levels[index % levels.length],
      origin: 'player',
      session: 7,
      date: new Date(),
      isDebug: true,
      args: [`${text} ${index}`, 'is long. '.repeat(index % 3 ? 1 : 20)],
    })),
  );
}

async function openPanel() {
  await logs.clear();
  await write(2000, 'Old');
  const screen = TestScreen.open();
  // The panel writes to the console when its scrolling timer starts or stops.
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const panel = screen.mount(LoggerComponent);
  onTestFinished(() => {
    panel.destroy();
    log.mockRestore();
  });
  // The page scrolls, observes and reads its database in its own time, beside the test's clock.
  const eventually = <T>(read: () => T) => expect.poll(() => screen.clock.advance(500).then(read));
  // Blocks arrive while the panel is still closed, because polling begins when the component is
  // made.
  await eventually(() => screen.findAll('korvel-log-block').length).toBeGreaterThan(0);
  expect(screen.find('#panel').offsetWidth).toBe(125);
  screen.find('summary').click();

  const list = screen.find('.scroller');
  const lowestRow = () => {
    const { left, bottom } = list.getBoundingClientRect();
    return document.elementFromPoint(left + 5, bottom - 5)?.closest('.log')?.textContent;
  };
  await eventually(lowestRow).toContain('[7][player]Old 1999');
  return { screen, list, lowestRow, eventually };
}

it('draws only the rows in view, and follows new ones unless somebody reads older ones', async () => {
  const { screen, list, lowestRow, eventually } = await openPanel();
  await eventually(() => screen.findAll('.log').length).toBeLessThan(100);

  // Setting scrollTop fires no wheel event, so one is sent by hand. A timer that still ran would
  // take the list back to its end within 500 ms.
  list.dispatchEvent(new WheelEvent('wheel'));
  list.scrollTop = 0;
  const blockCount = screen.findAll('korvel-log-block').length;
  await write(50, 'New');
  // A block holds 25 lines, so 50 more need at least one new block. Its arrival proves that the
  // list was refreshed before the position is checked.
  await eventually(() => screen.findAll('korvel-log-block').length).toBeGreaterThan(blockCount);
  await eventually(() => screen.find('.log').textContent).toContain('Old 0 ');
  expect(list.scrollTop).toBe(0);

  // Blocks that come into view swap their estimated height for the real one, which moves the end
  // of the list, so the jump is repeated at each look.
  await eventually(() => {
    list.scrollTop = list.scrollHeight;
    return lowestRow();
  }).toContain('New 49');
  // Nothing scrolls by hand here: the last jump to the end must have started the timer again.
  await write(50, 'Newer');
  await eventually(lowestRow).toContain('Newer 49');
});

it('clears the stored log, and shows what is written afterwards', async () => {
  const { screen, eventually } = await openPanel();
  // The click asks for the clearing before write asks for its line, so the line outlives it.
  screen.findAll('button')[1].click();
  await write(1, 'New');
  const rows = () => screen.findAll('.log').map((row) => row.textContent);
  await eventually(rows).toEqual([expect.stringContaining('New 0')]);
  expect(await logs.count()).toBe(1);
});

it('sends the logs to support, and keeps them', async () => {
  const send = vi.spyOn(DiagnosticService, 'sendDiagnostic').mockResolvedValue('d-1');
  onTestFinished(() => send.mockRestore());
  await logs.clear();
  await write(1, 'Old');
  const screen = TestScreen.open();
  const panel = screen.mount(LoggerComponent);
  onTestFinished(() => panel.destroy());
  screen
    .findAll('button')
    .find((button) => button.textContent === 'Send logs to support')
    ?.click();
  // The handler reaches the service before its first await, so there is nothing to wait for.
  expect(send).toHaveBeenCalledOnce();
  expect(await logs.count()).toBe(1);
});
