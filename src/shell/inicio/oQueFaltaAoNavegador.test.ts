/*
 * Compares the page's fill-ins with the functions the runtime already has. One long series of
 * calls is answered first by the native functions, then again after they are deleted and the
 * module is imported, and both answers must be equal. The module does its work on loading, so the
 * module cache is reset before each import. What was deleted or added is undone after each test,
 * from descriptors kept at the start.
 */
import { afterEach, expect, test, vi } from 'vitest'

const daLista = Array.prototype
/**
 * The prototype that all typed arrays share has no global name. The `Float32Array` used below gets
 * its methods from here too.
 */
const dosNumeros = Object.getPrototypeOf(Uint8Array.prototype)
const DO_NAVEGADOR: [dono: object, nomes: PropertyKey[]][] = [
  [daLista, ['toSorted', 'toReversed', 'toSpliced', 'with']],
  [dosNumeros, ['toSorted', 'toReversed', 'with']],
  [URL, ['canParse', 'parse']],
  [AbortSignal, ['timeout', 'any']],
  [ReadableStream.prototype, ['values', Symbol.asyncIterator]],
]
/**
 * Read on loading, before anything is deleted. A function the runtime lacks has no descriptor, and
 * for it restoring means deleting.
 */
const guardadas = DO_NAVEGADOR.flatMap(([dono, nomes]) =>
  nomes.map(nome => ({ dono, nome, deAntes: Object.getOwnPropertyDescriptor(dono, nome) })),
)

afterEach(() => {
  for (const { dono, nome, deAntes } of guardadas)
    if (deAntes) Object.defineProperty(dono, nome, deAntes)
    else Reflect.deleteProperty(dono, nome)
})

/**
 * Keeps only the error's name, so the wording of the message may differ.
 */
const ouErro = (fazer: () => unknown) => {
  try {
    return fazer()
  } catch (erro) {
    return (erro as Error).name
  }
}

async function respostas() {
  const lista = [3, 10, undefined, 1]
  // biome-ignore lint/suspicious/noSparseArray: um buraco conta como vazio
  const comBuraco = [2, , 1]
  const numeros = new Float32Array([3, 10, 1])
  // With four items, 0 and -1 change the first and the last, 1.7 counts as 1, and 4 and -5 fall
  // outside and give `RangeError`.
  const trocas = [0, -1, 1.7, 4, -5].map(lugar => ouErro(() => lista.with(lugar, 7)))

  const cortes = [new AbortController(), new AbortController()]
  const qualquer = AbortSignal.any(cortes.map(({ signal }) => signal))
  const antes = qualquer.aborted
  // The second signal aborts first, and its reason must remain when the other one follows.
  cortes[1]!.abort('o segundo')
  cortes[0]!.abort('o primeiro')
  const prazo = AbortSignal.timeout(1)
  await new Promise(pronto => prazo.addEventListener('abort', pronto))

  const lidos: unknown[] = []
  const avisos: unknown[] = []
  const corrente = (fim: (controle: ReadableStreamDefaultController) => void) =>
    new ReadableStream({
      start(controle) {
        for (const parte of ['a', 'b']) controle.enqueue(parte)
        fim(controle)
      },
      cancel: motivo => void avisos.push(['cancelada', motivo]),
    })
  const inteira = corrente(controle => controle.close())
  for await (const parte of inteira) lidos.push(parte)
  // Never closes. Leaving the loop after `a` must cancel it, which `avisos` records.
  const deixada = corrente(() => {})
  for await (const parte of deixada) {
    lidos.push(parte)
    break
  }
  // With `preventCancel`, the first loop takes `a` and leaves the stream usable, so the second
  // still reads `b`. In all, `lidos` holds a, b, a, b.
  const retomada = corrente(controle => controle.close())
  for await (const _ of retomada.values({ preventCancel: true })) break
  for await (const parte of retomada) lidos.push(parte)
  const partida = new ReadableStream({ pull: () => Promise.reject(new RangeError('partida')) })
  const lerPartida = async () => {
    for await (const parte of partida) lidos.push(parte)
  }
  // The failure in `pull` must come out of the loop as an error, not as a quiet end.
  await lerPartida().catch(erro => avisos.push(erro.message))

  return {
    listas: [
      lista.toSorted(),
      lista.toSorted((a = 0, b = 0) => b - a),
      lista.toReversed(),
      lista.toSpliced(1, 2, 5, 6),
      (lista.toSpliced as (inicio?: number) => unknown)(1),
      (lista.toSpliced as () => unknown)(),
      comBuraco.toReversed(),
      trocas,
      lista,
    ],
    numeros: [numeros.toSorted(), numeros.toReversed(), numeros.with(-1, 4), ouErro(() => numeros.with(3, 0)), numeros],
    enderecos: [
      URL.canParse('https://a.example/b'),
      URL.canParse('/b'),
      URL.canParse('/b', 'https://a.example'),
      ouErro(() => URL.canParse('b', 'c')),
    ],
    cortes: [antes, qualquer.aborted, qualquer.reason, AbortSignal.any([qualquer]).reason, prazo.reason.name],
    correntes: [lidos, avisos, [inteira, deixada, retomada, partida].map(({ locked }) => locked)],
    percorre: Object.keys(lista),
  }
}

test('o que a página traz a um navegador mais velho responde como o dos outros', async () => {
  const dosOutros = await respostas()
  for (const { dono, nome } of guardadas) Reflect.deleteProperty(dono, nome)
  vi.resetModules()
  await import('./oQueFaltaAoNavegador')
  expect(await respostas()).toEqual(dosOutros)
  // `URL.parse` is checked against written values, outside the comparison with the native answers.
  expect([URL.parse('/b', 'https://a.example')?.href, URL.parse('/b')]).toEqual(['https://a.example/b', null])
})

test('o que o navegador já tem fica como está', async () => {
  // Functions are equal only when they are the very same one, so a replacement that behaves alike
  // would still fail.
  const doNavegador = [daLista.with, URL.canParse, AbortSignal.any]
  vi.resetModules()
  await import('./oQueFaltaAoNavegador')
  expect([daLista.with, URL.canParse, AbortSignal.any]).toEqual(doNavegador)
})
