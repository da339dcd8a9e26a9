/*
 * Measures how far a period's events have got, person by person. One event is chosen for each
 * person, the one furthest along, and from that choice come the S-1200 coverage figures.
 * contarEnviosPorPessoa takes a map of the same shape and turns whatever is not yet accepted into
 * pendências with a readable sentence.
 */
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { compararTexto } from '@/data/texto/basico'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '../tipos'

type Evento = EventoEsocial<object>
type Pessoa = { funcionarioId: string; nome: string }

/**
 * The position in this list is the rank: rejeitado is 2, na_fila 3 and aceito 5. Reordering it
 * changes which event represents a person.
 */
const DO_MAIS_ATRASADO: readonly SituacaoDoEventoEsocial[] = [
  'rascunho',
  'aguardando_dependencia',
  'rejeitado',
  'na_fila',
  'enviado',
  'aceito',
]

/**
 * Situations outside the list, such as cancelado, rank -1, the same as having no event.
 */
const posto = (evento?: Evento) => (evento ? DO_MAIS_ATRASADO.indexOf(evento.situacao) : -1)

export function melhorEventoPorPessoa(eventos: readonly Evento[], codigo: string): Map<string, Evento> {
  const melhores = new Map<string, Evento>()
  for (const evento of eventos) {
    const id = evento.referencia?.funcionarioId
    // The comparison is strict, so an event ranked -1 is never chosen and, on a tie, the first one
    // found stays.
    if (id && evento.codigo === codigo && posto(evento) > posto(melhores.get(id))) melhores.set(id, evento)
  }
  return melhores
}

export function coberturaDoS1200<P extends Pessoa>(pessoasPrevistas: readonly P[], eventos: readonly Evento[]) {
  const melhores = melhorEventoPorPessoa(eventos, 'S-1200')
  const pessoas = pessoasPrevistas.toSorted((a, b) => compararTexto(a.nome, b.nome))
  // Someone without a chosen event has an undefined situation, which is why com(undefined) finds
  // the people with no event.
  const com = (...situacoes: (SituacaoDoEventoEsocial | undefined)[]) =>
    pessoas.filter(({ funcionarioId }) => situacoes.includes(melhores.get(funcionarioId)?.situacao))
  const semEvento = com(undefined)
  return {
    previstos: pessoas.length,
    gerados: pessoas.length - semEvento.length,
    enviados: com('enviado', 'aceito').length,
    aceitos: com('aceito').length,
    semEvento,
    recusados: com('rejeitado'),
  }
}

const FRASES: Partial<Record<SituacaoDoEventoEsocial, string>> = {
  rascunho: 'espera aprovação',
  aguardando_dependencia: 'espera outro evento',
  na_fila: 'está na fila',
  enviado: 'espera a resposta do governo',
  rejeitado: 'recusado pelo governo',
}

export function contarEnviosPorPessoa(
  pessoas: readonly Pessoa[],
  eventoDe: ReadonlyMap<string, Evento>,
  codigo: string,
) {
  const pend: PendenciaDoEvento[] = []
  let aCaminho = 0
  for (const { funcionarioId, nome } of pessoas) {
    const { id = null, situacao } = eventoDe.get(funcionarioId) ?? {}
    // Accepted people add no pendência, and that is what lets feitos be the total minus the
    // pendências.
    if (situacao === 'aceito') continue
    // Events on their way count here and still become pendências below: of 10 people with 7
    // accepted, 2 queued and 1 without an event, feitos is 7, aCaminho 2 and pend has 3.
    if (situacao && ['aguardando_dependencia', 'na_fila', 'enviado'].includes(situacao)) aCaminho++
    pend.push({
      chave: `${codigo}.${situacao ?? 'nao_gerado'}`,
      oQueFalta: `${nome}: ${codigo} ${situacao ? (FRASES[situacao] ?? situacao) : 'ainda não gerado'}.`,
      gravidade: 'impede',
      onde: { tela: 'esocial', id },
      funcionarioId,
    })
  }
  return { feitos: pessoas.length - pend.length, total: pessoas.length, pend, aCaminho }
}
