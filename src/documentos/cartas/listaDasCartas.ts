/*
 * Filters, searches and sums up the letters for the list screen. The displayed situation is
 * derived in one place, situacaoNaLista, and both the filter and its options use it, so an option
 * offered matches at least one letter in the same array. Names written in the letter come before
 * those looked up by id, so the list agrees with what was printed.
 */
import { compararTexto } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { Sugestao } from '@/data/ui/listas/CampoComLista'
import { filtrarPorValores, type OpcaoDeFiltro, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { postoComCliente } from '@/escalas/jornada/postoComCliente'
import type { CartaDeApresentacao } from '../tipos'
import { motivosDaCarta, numeroDaCarta } from './motivosDaCarta'

/**
 * The order here is the order of the options in the filter.
 */
export const SITUACOES_NA_LISTA = [
  { id: 'emitida', nome: 'Emitida' },
  { id: 'assinatura', nome: 'Enviada para assinar' },
  { id: 'cancelada', nome: 'Cancelada' },
] as const

export type SituacaoNaLista = (typeof SITUACOES_NA_LISTA)[number]['id']

/**
 * Cancellation is tested first: a cancelled letter that still has an envelope shows as
 * 'cancelada', not 'assinatura'.
 */
export const situacaoNaLista = ({ situacao, assinatura }: CartaDeApresentacao): SituacaoNaLista =>
  situacao === 'cancelada' ? 'cancelada' : assinatura?.envelopeId ? 'assinatura' : 'emitida'

export const SEM_FILTROS = { busca: '', postoId: '', clienteId: '', empresaId: '', motivo: '', situacao: '' }
export type FiltrosDasCartas = typeof SEM_FILTROS

export function filtrarCartas(cartas: readonly CartaDeApresentacao[], filtros: FiltrosDasCartas) {
  const filtradas = filtrarPorValores(cartas, [
    { valor: filtros.postoId, de: ({ postoId }) => postoId },
    { valor: filtros.clienteId, de: ({ clienteId }) => clienteId },
    { valor: filtros.empresaId, de: ({ empresaId }) => empresaId },
    { valor: filtros.motivo, de: ({ motivo }) => motivo },
    { valor: filtros.situacao, de: situacaoNaLista },
  ])
  // The search looks at the person's name plus the extra text below. With no search text, the
  // letters keep the order they came in.
  return buscarEOrdenar(filtradas, filtros.busca, ({ pessoa }) => pessoa?.nome ?? '', {
    manterOrdemSemBusca: true,
    // The number goes in twice, padded and plain, so letter 42 carries both '0042' and '42'.
    extraDe: ({ numero, pessoa, destinatario }) =>
      [numeroDaCarta(numero), numero, pessoa?.matricula, pessoa?.funcao, destinatario.posto, destinatario.nome]
        .filter(Boolean)
        .join(' '),
  })
}

type Nomes = Readonly<Record<'posto' | 'cliente' | 'empresa', (id: string) => string | undefined>>

/** As opções de cada filtro, só com o que há nas cartas à vista. */
export function opcoesDosFiltrosDasCartas(
  cartas: readonly CartaDeApresentacao[],
  nomes: Nomes,
): Record<Exclude<keyof FiltrosDasCartas, 'busca'>, OpcaoDeFiltro[]> {
  // Each name falls back by itself: a letter with a post name but no client name still takes the
  // client from the lookup.
  const nomeDoPosto = (id: string, { destinatario, clienteId }: CartaDeApresentacao) =>
    postoComCliente(destinatario.posto || nomes.posto(id) || '', destinatario.nome || nomes.cliente(clienteId))
  // Collected as a set and then used to filter the fixed list, so options keep that list's order
  // rather than the letters'.
  const situacoes = new Set(cartas.map(situacaoNaLista))
  return {
    postoId: opcoesDistintas(cartas, c => c.postoId, nomeDoPosto, 'posto sem nome'),
    clienteId: opcoesDistintas(
      cartas,
      c => c.clienteId,
      (id, { destinatario }) => destinatario.nome || nomes.cliente(id),
      'cliente sem nome',
    ),
    empresaId: opcoesDistintas(
      cartas,
      c => c.empresaId,
      (id, { empresa }) => empresa.nome || nomes.empresa(id),
      'empresa sem nome',
    ),
    motivo: motivosDaCarta
      .filter(({ id }) => cartas.some(({ motivo }) => motivo === id))
      .map(({ id, nome }) => ({ id, nome: id === 'outro' ? 'Outro motivo' : nome })),
    situacao: SITUACOES_NA_LISTA.filter(({ id }) => situacoes.has(id)),
  }
}

/** Uma sugestão por pessoa, em ordem. */
export function pessoasDasCartas(cartas: readonly CartaDeApresentacao[]): Sugestao[] {
  // Keyed by person, so somebody with five letters appears once.
  const pessoas = new Map<string, Sugestao>()
  for (const { funcionarioId, pessoa } of cartas) {
    if (!pessoa?.nome) continue
    // Letters without funcionarioId are grouped by the person's name instead.
    const id = funcionarioId || pessoa.nome
    const detalhe = [pessoa.matricula && `mat. ${pessoa.matricula}`, pessoa.funcao].filter(Boolean).join(' · ')
    // The first letter met for a person supplies the name and detail; later ones do not overwrite
    // them.
    if (!pessoas.has(id)) pessoas.set(id, { id, nome: pessoa.nome, detalhe })
  }
  return [...pessoas.values()].sort((a, b) => compararTexto(a.nome, b.nome))
}
