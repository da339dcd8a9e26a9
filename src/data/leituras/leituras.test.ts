/*
 * Checks, against a test server, what listeners and transactions add to the reading and writing
 * counts, and when a refusal reaches the listener. The counts gather in one shared batch that
 * tomarLote takes away, so a counting test calls it once before acting, to drop what its own
 * preparation added.
 */
import { bancoDeDados, gravarDocumento, ouvir } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { lerAtorAtual, ligarAtor } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { contarEscritas } from '../medicao/iniciar'
import { tomarLote } from '../medicao/lote'
import { escutar } from './escutar'
import { colecaoDoAmbiente, docDoAmbiente } from './referencias'
import { transacaoMedida } from './transacao'

const { servidor, pagina } = await entrarNoAmbienteDeTeste()
pagina.nuvem.aoGravar = contarEscritas

test('`escutar` atende função ou observador, com as opções antes ou depois, e conta o que leu', async () => {
  // The later caminho replaces the one from mudar, so this writes grupos/a.
  await servidor.armazem.gravar({ id: 'um-grupo', escritas: [{ ...mudar(0), caminho: 'orgs/alfa/grupos/a' }] })
  tomarLote()
  const ver = vi.fn()
  const verTambem = vi.fn()
  const paradas = [
    escutar(colecaoDoAmbiente('grupos'), ver),
    escutar(colecaoDoAmbiente('grupos'), { incluirEstado: false }, { next: verTambem }),
    // Sem quem receba, é a escuta do banco e não conta nada.
    escutar(docDoAmbiente('grupos', 'a'), { incluirEstado: true }),
  ]
  await vi.waitFor(() => expect([ver, verTambem].map(f => f.mock.lastCall?.[0].size)).toEqual([1, 1]))
  for (const parar of paradas) parar()
  // Both listeners received the one document, and it counts once.
  expect(tomarLote()).toMatchObject({ leituras: 1, colecoes: { grupos: { l: 1 } } })
})

test('a recusa do que se pediu entre duas mudanças de direitos espera pela segunda, e a página não mostra um erro', async () => {
  const ninguemLe = colecaoDoAmbiente('x' as 'grupos')
  const semMudanca = vi.fn()
  escutar(ninguemLe, { error: semMudanca, next: vi.fn() })
  await vi.waitFor(() => expect(semMudanca).toHaveBeenCalled())
  // A copy with the same content is enough to count as a change of rights.
  ligarAtor({ ...lerAtorAtual()! })
  const recusada = vi.fn()
  const parar = escutar(ninguemLe, { error: recusada, next: vi.fn() })
  // A plain listener is refused too, which shows that the server has had time to answer; stopping
  // then clears the held refusal.
  await new Promise(recusou => ouvir(ninguemLe, { error: recusou, next: vi.fn() }))
  parar()
  expect(recusada).not.toHaveBeenCalled()
})

test('uma transação repetida conta as leituras de todas as tentativas e as gravações da última', async () => {
  const conta = docDoAmbiente<string>('grupos', 'conta')
  await gravarDocumento(conta, { n: 0 })
  tomarLote()
  let vez = 0
  const ficou = await transacaoMedida(bancoDeDados, async t => {
    const n = (await t.get(conta)).data<{ n: number }>()!.n
    // Outra pessoa muda o documento no meio das duas primeiras tentativas.
    if (++vez < 3) await servidor.armazem.gravar({ id: `disputa-${vez}`, escritas: [mudar(vez * 10)] })
    t.set(conta, { n: n + 1 }).update(conta, { visto: true })
    t.delete(docDoAmbiente('grupos', 'a'))
    return n + 1
  })
  // The attempts read 0, 10 and 20, so the last one returns 21.
  expect(ficou).toBe(21)
  // Three reads, but only the last attempt's set, update and delete.
  expect(tomarLote()).toMatchObject({ leituras: 3, gravacoes: 2, exclusoes: 1 })
})
/**
 * Can stand below its uses because the tests run after the module has loaded.
 */
const mudar = (n: number) =>
  ({ op: 'gravar', caminho: `orgs/${AMBIENTE_DE_TESTE}/grupos/conta`, dados: { n } }) as const
