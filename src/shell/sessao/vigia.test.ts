// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'

const AGORA = 1_800_000_000_000
const MINUTO = 60_000

type Vigia = typeof import('./vigia')

/** Cada página tem a sua memória: o módulo é carregado de novo; o armazenamento e o canal são do navegador. */
async function abrirPagina(): Promise<Vigia> {
  // Dropping the module cache gives the import a fresh sessaoConfirmadaNestaPagina, so two calls
  // in one test behave as two tabs that share localStorage, the channel and the window events.
  vi.resetModules()
  return import('./vigia')
}

function conferir({ vigiarSessaoDoNavegador }: Vigia) {
  const aoEncerrar = vi.fn()
  const aoSeguir = vi.fn()
  const parar = vigiarSessaoDoNavegador(aoEncerrar, { aoSeguir })
  paradas.push(parar)
  return { aoEncerrar, aoSeguir, parar }
}

/**
 * Stop functions of the pages opened through conferir or pushed by a test. Pages share one window,
 * so one left running would react to the pagehide or pageshow of the next test.
 */
const paradas: (() => void)[] = []
const ultimoSinal = () => Number(localStorage.getItem('tarvo:sessao:ultimoSinal'))
const sinalDe = (ms: number) => localStorage.setItem('tarvo:sessao:ultimoSinal', String(ms))

/**
 * Delivers each message to the other open channels through a zero-delay timer, never to the
 * sender. Clearing abertos leaves the existing pages deaf to questions, which is how the tests
 * imitate a sleeping tab.
 */
class CanalDeTeste extends EventTarget {
  static abertos = new Set<CanalDeTeste>()
  constructor() {
    super()
    CanalDeTeste.abertos.add(this)
  }
  postMessage(data: string) {
    for (const outro of CanalDeTeste.abertos)
      if (outro !== this) setTimeout(() => outro.dispatchEvent(new MessageEvent('message', { data })))
  }
  close() {
    CanalDeTeste.abertos.delete(this)
  }
}

/** Como as do navegador: quem pede uma partilhada fica com ela até acabar o que ia fazer. */
function comTravas(): void {
  const held = new Set<{ name: string }>()
  const locks = {
    query: async () => ({ held: [...held] }),
    async request(name: string, _: LockOptions, fazer: () => Promise<void>) {
      const trava = { name }
      // The name enters held before the first await, so a page has its lock as soon as request
      // returns. It leaves only when the promise given by fazer resolves, which vigia.ts brings
      // about through soltarTrava.
      held.add(trava)
      await fazer()
      held.delete(trava)
    },
  }
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(locks as never)
}

beforeEach(() => {
  vi.useFakeTimers({ now: AGORA })
  vi.stubGlobal('BroadcastChannel', CanalDeTeste)
  vi.stubGlobal('fetch', async () => ({ ok: true }))
  localStorage.clear()
})

afterEach(() => {
  // splice(0) empties the list while handing over its entries, so the next test does not stop them
  // again. This runs before useRealTimers because the intervals to clear belong to the fake clock.
  for (const parar of paradas.splice(0)) parar()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

describe('um navegador reaberto', () => {
  // podeSeguirJa adds the 400 ms wait to the age: 30 s becomes 30 400 ms and passes, 60 s becomes
  // 60 400 ms and fails. A signal one minute ahead has a negative age, which counts as dead, and 0
  // is read as no signal, which counts as alive.
  test.each([
    ['30 s depois continua', AGORA - MINUTO / 2, 'segue'],
    ['60 s depois acabou', AGORA - MINUTO, 'encerra'],
    ['com o relógio atrasado acabou', AGORA + MINUTO, 'encerra'],
    ['sem sinal nenhum continua', 0, 'segue'],
  ])('%s', async (_, sinal, desfecho) => {
    sinalDe(sinal)
    const pagina = await abrirPagina()
    // Só aparece antes da resposta a página que nenhuma resposta encerraria, e essa não espera por ela.
    expect(pagina.podeSeguirJa()).toBe(desfecho === 'segue')
    const { aoEncerrar, aoSeguir } = conferir(pagina)
    await vi.advanceTimersByTimeAsync(399)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual(desfecho === 'segue' ? [1, 0] : [0, 0])
    await vi.advanceTimersByTimeAsync(1)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual(desfecho === 'segue' ? [1, 0] : [0, 1])
  })

  test('a página que já se mostrou não se encerra por a decisão chegar tarde', async () => {
    sinalDe(AGORA - MINUTO / 2)
    const { aoSeguir, aoEncerrar } = conferir(await abrirPagina())
    vi.setSystemTime(AGORA + 9 * MINUTO)
    await vi.advanceTimersByTimeAsync(400)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual([1, 0])
  })

  test('sem rede, ninguém é posto para fora', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    const { aoSeguir } = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    expect(aoSeguir).toHaveBeenCalledOnce()
  })

  test('com sinal mas sem dados, também não; e quem sai da página a meio da espera não decide nada', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    // This fetch settles only by rejecting when its signal aborts, so the probe has to give up by
    // itself. The advances add up to 10 400 ms, the 400 ms wait plus ten seconds for the probe.
    // sai stops at 5 000 ms, with its probe pending, and the desistiu check after the await keeps
    // both its callbacks silent.
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
      return new Promise((_resolver, recusar) => signal!.addEventListener('abort', recusar))
    })
    const fica = conferir(await abrirPagina())
    const sai = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(5_000)
    sai.parar()
    await vi.advanceTimersByTimeAsync(5_400)
    expect([fica, sai].map(({ aoSeguir, aoEncerrar }) => [aoSeguir, aoEncerrar].map(f => f.mock.calls.length))).toEqual(
      [
        [1, 0],
        [0, 0],
      ],
    )
  })

  test('recarregar antes da decisão não ressuscita a sessão', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    conferir(await abrirPagina())
    // sair calls darSinal, which writes nothing while the page is unconfirmed. A fresh signal here
    // would let the reloaded page in.
    window.dispatchEvent(new Event('pagehide'))
    expect(ultimoSinal()).toBe(AGORA - 9 * MINUTO)
  })

  test('quem acabou de digitar a senha entra, por mais velho que seja o sinal', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    const pagina = await abrirPagina()
    pagina.marcarSessaoViva(Date.now())
    const { aoSeguir } = conferir(pagina)
    await vi.advanceTimersByTimeAsync(400)
    expect(aoSeguir).toHaveBeenCalledOnce()
  })
})

describe('várias abas', () => {
  test('a que está aberta responde pela nova, mesmo sem sinal recente', async () => {
    conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    const nova = await abrirPagina()
    // Written after the first page has passed, because passing stamps a fresh signal. Question and
    // answer take one zero-delay timer each, so the answer arrives well within the 400 ms.
    sinalDe(AGORA - 9 * MINUTO)
    const { aoSeguir } = conferir(nova)
    await vi.advanceTimersByTimeAsync(400)
    expect(aoSeguir).toHaveBeenCalledOnce()
  })

  test.each([
    ['aba a dormir', [], 'segue'],
    ['aba de quem saiu do sistema', ['parar'], 'encerra'],
    ['página guardada para o "voltar"', ['pagehide'], 'encerra'],
    ['página a que se voltou', ['pagehide', 'pageshow'], 'segue'],
  ])('com uma %s, a nova pergunta ao navegador', async (_, acontecimentos, desfecho) => {
    comTravas()
    const { parar } = conferir(await abrirPagina())
    window.addEventListener('parar', parar, { once: true })
    await vi.advanceTimersByTimeAsync(400)
    CanalDeTeste.abertos.clear()
    // parar and pagehide release the lock, and pageshow checks again and takes a new one, so the
    // held lock alone tells the rows apart. The old signal is written after the events, since sair
    // stamps a new one on leaving.
    for (const acontecimento of acontecimentos) window.dispatchEvent(new Event(acontecimento))
    sinalDe(AGORA - 9 * MINUTO)
    const { aoSeguir, aoEncerrar } = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual(desfecho === 'segue' ? [1, 0] : [0, 1])
  })

  test.each([
    ['que se mostra logo', AGORA - MINUTO / 2, false],
    ['da tela inicial de um celular', AGORA - 9 * MINUTO, true],
  ])('a página %s conta como aberta ainda que adormeça mal se abriu', async (_, sinal, deUmaPessoaSo) => {
    comTravas()
    sinalDe(sinal)
    paradas.push((await abrirPagina()).vigiarSessaoDoNavegador(() => {}, { deUmaPessoaSo }))
    // Freezes the first page before its timers run. It counts as open only because decidir ran at
    // once and took the lock; a page still in its 400 ms wait would hold none.
    vi.clearAllTimers()
    CanalDeTeste.abertos.clear()
    sinalDe(AGORA - 9 * MINUTO)
    const { aoSeguir, aoEncerrar } = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual([1, 0])
  })

  test('a que o navegador tirou da memória, e carrega de novo, não esteve fechada', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    Object.assign(document, { wasDiscarded: true })
    const { aoSeguir } = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    Reflect.deleteProperty(document, 'wasDiscarded')
    expect(aoSeguir).toHaveBeenCalledOnce()
  })

  test.each([
    ['a parede religada antes de haver rede não responde', false, false, 'encerra'],
    ['a página da tela inicial de um celular responde', true, true, 'segue'],
  ])('depois de tudo fechado, %s pelas outras', async (_, comRede, deUmaPessoaSo, desfecho) => {
    comTravas()
    sinalDe(AGORA - 9 * MINUTO)
    const rede = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(comRede)
    // With null as aoEncerrar, the first row skips the probe and returns without confirming, so it
    // leaves no signal, lock or answer. The second passes at once and stamps a signal every 10 s,
    // so after nine minutes the new page finds a fresh one.
    paradas.push((await abrirPagina()).vigiarSessaoDoNavegador(null, { deUmaPessoaSo }))
    await vi.advanceTimersByTimeAsync(9 * MINUTO)
    rede.mockReturnValue(true)
    const { aoSeguir, aoEncerrar } = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual(desfecho === 'segue' ? [1, 0] : [0, 1])
  })

  test.each([
    ['logo continua', 0, 0, false],
    ['muito depois pede a senha', 9 * MINUTO, 1, false],
    ['muito depois pede a senha, ainda que antes tivesse saído da memória', 9 * MINUTO, 1, true],
  ])('a página que o navegador guardou, e a que se volta %s', async (_, fora, encerradas, wasDiscarded) => {
    Object.assign(document, { wasDiscarded })
    onTestFinished(() => void Reflect.deleteProperty(document, 'wasDiscarded'))
    const { aoEncerrar } = conferir(await abrirPagina())
    await vi.advanceTimersByTimeAsync(400)
    window.dispatchEvent(new Event('pagehide'))
    // setSystemTime moves the clock without firing timers, so the signal stamped on pagehide ages
    // by exactly fora. In the last row voltou is true on return, which makes wasDiscarded count
    // for nothing.
    vi.setSystemTime(Date.now() + fora)
    // Aparece antes de saber que voltou.
    document.dispatchEvent(new Event('visibilitychange'))
    window.dispatchEvent(new Event('pageshow'))
    await vi.advanceTimersByTimeAsync(400)
    expect(aoEncerrar).toHaveBeenCalledTimes(encerradas)
  })

  test('duas restauradas juntas não mantêm uma à outra', async () => {
    comTravas()
    sinalDe(AGORA - 9 * MINUTO)
    // Neither page is confirmed, so each leaves the other's question unanswered, and no lock is
    // held when the 400 ms end.
    const abas = [conferir(await abrirPagina()), conferir(await abrirPagina())]
    await vi.advanceTimersByTimeAsync(400)
    for (const { aoEncerrar } of abas) expect(aoEncerrar).toHaveBeenCalledOnce()
  })
})

test('quando a empresa deixa de conservar as sessões, quem está usando o sistema continua', async () => {
  sinalDe(AGORA - 9 * MINUTO)
  const pagina = await abrirPagina()
  pagina.confirmarSemConferir()
  // No watch is running here, so the signal is an hour old by the end; the confirmation flag alone
  // answers the next two checks.
  await vi.advanceTimersByTimeAsync(60 * MINUTO)
  expect(pagina.podeSeguirJa()).toBe(true)
  const { aoSeguir, aoEncerrar } = conferir(pagina)
  await vi.advanceTimersByTimeAsync(400)
  expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual([1, 0])
})

test('página já conferida passa na hora, e dá sinal até parar', async () => {
  const pagina = await abrirPagina()
  conferir(pagina).parar()
  await vi.advanceTimersByTimeAsync(400)
  const primeira = conferir(pagina)
  await vi.advanceTimersByTimeAsync(400)
  primeira.parar()
  // A signal of 1 is far in the past yet still read as a signal, so only the flag set by the
  // earlier checks can let this one pass, and it does so before the call returns.
  sinalDe(1)
  const { aoSeguir, parar } = conferir(pagina)
  expect(aoSeguir).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(ultimoSinal()).toBe(Date.now())
  parar()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(ultimoSinal()).toBe(Date.now() - 30_000)
})
