/*
 * Generates the demonstration batches out of records that other parts have already put in the
 * acervo, so that totals and names agree with them. One batch gathers the imported punches. Two
 * others cover the same week of presence: one undone, one in force. The days of presence are
 * counted by previaDoLote, the same calculation used for a preview, fed with vacations but no
 * punches, occurrences or adjustments.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Ponto } from '../tipos'
import { previaDoLote } from './presenca/previaDoLote'
import type { LoteDePonto } from './tipos'

const POSTO = 'posto-08'

/**
 * The hour is in UTC and goes in without padding, so it needs two digits: day 2026-03-01 and hour
 * 15 give 2026-03-01T15:00:00.000Z.
 */
const assinado = (dia: Dia, hora: number) => ({
  porUid: '',
  porNome: 'Departamento pessoal',
  em: `${dia}T${hora}:00:00.000Z`,
})

/** As primeiras batidas vieram do relógio antigo. */
function importacao(acervo: Acervo) {
  // Whoever has an imported punch must also be in funcionarios, as the name is read with no
  // fallback. Without any such punch there is no first or last day, and no batch is made.
  const id = 'lote-importacao'
  const fichas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const batidas = acervo<Ponto>('pontos').filter(({ metodo }) => metodo === 'importado')
  const dias = batidas.map(({ data }) => diaNoFuso(data)).sort()
  if (!dias.length) return []
  const lote: LoteDePonto = {
    id,
    tipo: 'importacao',
    inicio: dias[0]!,
    fim: dias.at(-1)!,
    ...assinado(somarDias(dias.at(-1)!, 1), 12),
    motivo: 'Último dia do relógio antigo',
    filtro: 'AFD (Portaria 1510) · relogio-antigo.txt',
    pessoas: [...porPessoa(batidas)].map(([funcionarioId, { length }]) => ({
      funcionarioId,
      dias: 1,
      batidas: length,
      nome: fichas.get(funcionarioId)!.nome,
    })),
    previstos: batidas.length,
    gravados: batidas.length,
  }
  // Besides the batch, each of its punches receives the batch id, which ties one to the other.
  return [documento('pontos_lotes', lote), ...batidas.map(b => documento('pontos', { id: b.id, loteImportacaoId: id }))]
}

/** A semana antes de o relógio chegar a um posto, gravada duas vezes: a primeira, por engano. */
function presenca(hoje: Dia, acervo: Acervo) {
  const loteId = 'lote-presenca'
  // With today at 2026-04-15, the clock arrives on 2026-03-01 and the week before it runs from
  // 2026-02-22 to 2026-02-28, both ends included.
  const comORelogio = `${mesAnterior(hoje.slice(0, 7))}-01`
  const inicio = somarDias(comORelogio, -7)
  const fim = somarDias(comORelogio, -1)
  const postos = acervo<Posto>('postos')
  const escalas = acervo<Lotacao>('escalas').filter(({ postoId }) => postoId === POSTO)
  const funcionarios = acervo<Funcionario>('funcionarios').filter(({ pontoDesde }) => pontoDesde === comORelogio)
  const registros = { pontos: [], ocorrencias: [], ajustes: [], ferias: acervo<never>('ferias') }
  const previa = previaDoLote({ de: inicio, ate: fim, hoje, funcionarios, escalas, postos, ...registros })
  const lote: LoteDePonto = {
    id: loteId,
    tipo: 'externo',
    inicio,
    fim,
    ...assinado(comORelogio, 15),
    motivo: 'Semana marcada no livro de ponto',
    filtro: postos.find(({ id }) => id === POSTO)?.nome ?? '',
    pessoas: previa.pessoas.map(({ funcionarioId, nome, entra }) => ({ funcionarioId, nome, dias: entra })),
    previstos: previa.diasQueEntram,
    gravados: previa.diasQueEntram,
  }
  // The hours tell the story in order: the mistaken batch is recorded at 13, undone at 14, and the
  // good one recorded at 15.
  const desfeito = {
    ...assinado(comORelogio, 14),
    motivo: 'Gravado antes de conferir o livro',
    inteiro: true,
    avisos: [],
  }
  // Only the batch in force leaves its period on the escalas; the undone one repeats its people
  // and totals but marks nothing.
  return [
    documento('pontos_lotes', lote),
    documento('pontos_lotes', { ...lote, id: 'lote-desfeito', ...assinado(comORelogio, 13), desfeito }),
    ...previa.pessoas.map(({ escalaId: id }) =>
      documento('escalas', { id, registroExterno: [{ inicio, fim, loteId }] }),
    ),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['ponto'],
  // Both functions read the acervo, so the part named in depoisDe has to come first.
  gerar: (hoje, acervo) => [...importacao(acervo), ...presenca(hoje, acervo)],
}
