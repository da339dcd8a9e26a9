/*
 * Records a departure dated before two changes of post, undoes it, and checks that the past is
 * rebuilt for the right days. Each case moves one person across three posts, removes her through
 * one of two routes, singly or in a batch, and calls the undo function that route returned. The
 * same summary is taken before and after the undoing, from the assignments, from the ledger and
 * from the paper of the first post, so that the three sources are seen to agree. The clock matters
 * throughout, because the day of the undoing decides which days stay empty.
 */
import { expect, test } from 'vitest'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import { encerrarLotacao, gravarLotacao, reabrirLotacao } from '@/escalas/lotar/gravarLotacao'
import { aplicarLote, desfazerLote } from '@/escalas/lotar/gravarLote'
import { cadastrosDeTeste } from '@/escalas/lotar/paraTestes'
import { planoDeDesfazerLote } from '@/escalas/lotar/planoDeDesfazer'
import { planoDoLote } from '@/escalas/lotar/planoDoLote'
import type { DadosDosPapeisDaEscala } from '@/escalas/relatorios/dadosDosPapeis'
import { livroDoPosto } from '@/escalas/relatorios/livroDoPosto'
import { mudancasNoPosto } from '@/escalas/relatorios/quadroDoPosto'
import type { Lotacao, MovimentoDoPosto } from '@/escalas/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Da portaria passou à garagem no dia 5, e à doca no dia 9. No dia 12 alguém diz que o último dia dela foi o 4; era outra pessoa. O que as
 * lotações dizem de cada dia lê-se na agenda, no telefone e na medição; o que diz o livro, nos papéis dos postos.
 */

const { em, gravar, ler } = await abrirCasa('2026-10-01', 'RH')
/**
 * The three ids start with different letters, p, g and d, which is what lets one character stand
 * for a post in the expected strings.
 */
const POSTOS = ['portaria', 'garagem', 'doca'].map(id => ({ id, nome: id, clienteId: id, status: 'Ativo' as const }))
for (const { id, ...posto } of POSTOS) await gravar(`postos/${id}`, posto)
const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60, status: 'Ativo' }

const lotacoesDe = async (quem: string) =>
  (await ler<Lotacao>('escalas')).filter(({ funcionarioId }) => funcionarioId === quem)
const cadastrosDe = async (quem: string) => cadastrosDeTeste(await lotacoesDe(quem), {}, POSTOS)

/**
 * Carries out the departure and hands back the matching undo, so the test body can move the clock
 * between the two without knowing which route it took.
 */
type Sair = (quem: string, ultimoDia: Dia) => Promise<() => Promise<unknown>>
const sozinha: Sair = async (quem, ultimoDia) => {
  const [aberta] = await lotacoesDe(quem)
  await encerrarLotacao(aberta!, [aberta!], true, ultimoDia)
  // The undo uses the assignment as it was before the departure, but reads the person's current
  // list again, since closing has changed it. The third post, 'doca', is where she was when
  // removed.
  return async () => reabrirLotacao(aberta!, await lotacoesDe(quem), POSTOS[2])
}
const emLote: Sair = async (quem, ultimoDia) => {
  const mudanca = { encerrar: true, ultimoDia }
  // Restricting the batch to one id keeps the people of the other cases out of it.
  const pedido = { ids: new Set([quem]), mudanca, hoje: hoje(), mesAnteriorAberto: () => true }
  const comCadastros = { ...pedido, cadastros: await cadastrosDe(quem) }
  const feito = await aplicarLote(comCadastros, planoDoLote(comCadastros), '')
  return async () => {
    // A refused batch leaves nothing to undo, so null is passed on. The records and today's date
    // are taken anew at this point, because the undoing may happen days after the batch.
    const lote = feito.recusa === undefined ? feito.lote : null
    const cadastros = await cadastrosDe(quem)
    await desfazerLote({ lote, cadastros, hoje: hoje() }, planoDeDesfazerLote(lote, cadastros, hoje()))
  }
}

/** A inicial do posto em cada um dos primeiros dias de novembro, pelas lotações e pelo livro; e o que o cliente da portaria lê. */
async function ondeEsteve(quem: string) {
  const escalas = await lotacoesDe(quem)
  const movimentos = (await ler<MovimentoDoPosto>('postos_movimentos')).filter(um => um.funcionarioId === quem)
  const { postoNoDia } = livroDoPosto({ funcionarioId: quem, escalas, movimentos })
  // Writes the first 16 days of November, one character per day, with '-' where the person has no
  // post.
  const escrever = (postoEm: (dia: Dia) => string | null | undefined) =>
    diasDoMes('2026-11')
      .slice(0, 16)
      .map(dia => postoEm(dia)?.[0] ?? '-')
      .join('')
  const novembro = { deISO: '2026-11-01', ateISO: '2026-11-30', postos: POSTOS, funcionarios: [] }
  // The cast allows passing only the fields filled in here; if the paper starts to need another,
  // the compiler will not say so.
  const papel = mudancasNoPosto({ ...novembro, escalas, movimentos } as unknown as DadosDosPapeisDaEscala, 'portaria')
  return [
    escrever(dia => POSTOS.find(({ id }) => lotadosNoDia(escalas, id, dia).length)?.id),
    escrever(postoNoDia),
    papel.map(linha => linha.replace(/ — .*:/, '')).join(),
  ]
}

// Undone on the 15th, 'ppppggggddd---dd' reads: portaria 1 to 4, garagem 5 to 8, doca 9 to 11,
// nobody expected 12 to 14, doca again from the 15th. Undone on the 12th itself, there is no gap.
test.each<[como: string, sair: Sair, volta: Dia, depois: string]>([
  ['sozinha, e logo desfeito', sozinha, '2026-11-12', 'ppppggggdddddddd'],
  ['sozinha, e desfeito três dias depois', sozinha, '2026-11-15', 'ppppggggddd---dd'],
  ['em lote, e logo desfeito', emLote, '2026-11-12', 'ppppggggdddddddd'],
  ['em lote, e desfeito três dias depois', emLote, '2026-11-15', 'ppppggggddd---dd'],
])('tirada %s, volta a todos os postos por que passou, menos nos dias em que ninguém a esperava', async (...vida) => {
  const [como, sair, volta, depois] = vida
  // Turns the case name into a record id of its own, so the four cases can share one database
  // without mixing histories.
  const quem = como.replace(/\W/g, '-')
  em('2026-10-01')
  await gravar(`funcionarios/${quem}`, { nome: quem, status: 'Ativo', admissao: '2025-01-01' })
  await gravar(`escalas/${quem}`, { funcionarioId: quem, postoId: 'portaria', criadoEm: new Date(), ...jornada })
  for (const [postoId, aPartirDe] of [
    ['garagem', '2026-11-05'],
    ['doca', '2026-11-09'],
  ] as const) {
    // Each change is made on the day it takes effect, and the assignment is read again first,
    // because the previous change has altered it.
    em(aPartirDe)
    const [atual] = await lotacoesDe(quem)
    await gravarLotacao(quem, { postoId, postoNome: postoId }, { troca: { atual: atual!, aPartirDe } })
  }
  em('2026-11-12')
  const desfazer = await sair(quem, '2026-11-04')
  // A last day on the 4th must wipe out garagem and doca too, leaving four days of portaria and
  // twelve empty ones. The client's paper dates the exit on the following day, 05/11.
  const saiu = 'pppp------------'
  expect(await ondeEsteve(quem)).toEqual([saiu, saiu, '05/11 saiu do posto'])
  em(volta, '15:00')
  await desfazer()
  // The line in the portaria paper must turn back from an exit into a transfer to garagem, so the
  // undoing also restores where she went.
  expect(await ondeEsteve(quem)).toEqual([depois, depois, '05/11 transferido(a) daqui para garagem'])
})
