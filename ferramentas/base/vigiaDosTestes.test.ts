/*
 * Drives the watcher on fake timers, with process.exit and stderr.write mocked so the test process
 * survives: ended or recently heard files stay quiet, and a silent one ends the run.
 */
import { expect, test, vi } from 'vitest'
import VigiaDosTestes, { dizerQueComeca } from './vigiaDosTestes'

const MINUTO = 60_000

test('o arquivo que se cala acaba a corrida, que diz qual é e em que teste parou; o que já acabou, não', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const sair = vi.spyOn(process, 'exit').mockReturnValue(undefined as never)
  const escrever = vi.spyOn(process.stderr, 'write').mockReturnValue(true)
  const arquivo = (nome: string) => ({ moduleId: nome, relativeModuleId: nome }) as never
  const preso = arquivo('preso.test.ts')
  const vigia = new VigiaDosTestes()
  vigia.onTestModuleQueued(arquivo('acabou.test.ts'))
  vigia.onTestModuleEnd(arquivo('acabou.test.ts'))
  vigia.onTestModuleQueued(preso)
  vi.advanceTimersByTime(9 * MINUTO)
  // Nine plus nine minutes exceeds the limit of ten, so only this restart keeps stderr quiet.
  vigia.onTestCaseResult({ module: preso } as never)
  vi.advanceTimersByTime(9 * MINUTO)
  expect(escrever).not.toHaveBeenCalled()

  dizerQueComeca('preso.test.ts', 'prende a linha')
  // The broadcast arrives asynchronously, so an early attempt may not know the test's name yet;
  // each attempt re-arms the timer and fires it again.
  await vi.waitFor(() => {
    vigia.onTestCaseReady({ module: preso } as never)
    vi.advanceTimersByTime(10 * MINUTO)
    const [texto, depoisDeEscrever] = escrever.mock.lastCall as unknown as [string, () => void]
    expect(texto.trim().split('\n')).toEqual([
      'preso.test.ts não responde há 10 minutos.',
      'O último teste que começou: prende a linha',
    ])
    depoisDeEscrever()
  })
  expect(sair).toHaveBeenCalledWith(1)
})
