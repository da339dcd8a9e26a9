/*
 * Turns one person's row of the day into what is shown of it: the badge, the delay, the expected
 * and worked stretches, and the texts by which a list is sorted. These are pure functions of the
 * row, and a note in lugar takes precedence over the status label.
 */
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { TrechoDoDia } from '@/data/ui/graficos/lugarNoDia'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { trechoPrevisto } from '../barraDoDia'
import type { DiaDaPessoa, PresencaDaPessoa } from './presencaAoVivo'

/** Na ordem da lista: primeiro quem pede uma providência. */
const SELOS_DA_PRESENCA: Readonly<Record<SituacaoDoDia, { rotulo: string; tom: Tom }>> = {
  falta: { rotulo: 'Faltando', tom: 'grave' },
  atraso: { rotulo: 'Atrasado', tom: 'atencao' },
  neutro: { rotulo: 'Aguardando', tom: 'neutro' },
  presente: { rotulo: 'Bateu ponto', tom: 'ok' },
  extra: { rotulo: 'Plantão extra', tom: 'info' },
  externo: { rotulo: 'Sistema antigo', tom: 'neutro' },
  atestado: { rotulo: 'Falta justificada', tom: 'info' },
  abono: { rotulo: 'Abonado', tom: 'info' },
  folga: { rotulo: 'Folga', tom: 'neutro' },
}
/**
 * The sort by situation uses positions in this list, so moving an entry of SELOS_DA_PRESENCA also
 * reorders the table.
 */
const SITUACOES = Object.keys(SELOS_DA_PRESENCA)

export function seloDaPresenca({ status, lugar }: PresencaDaPessoa): { rotulo: string; tom: Tom } {
  const selo = SELOS_DA_PRESENCA[status]
  if (!lugar?.nota) return selo
  if (lugar.porSaber) return { rotulo: lugar.nota, tom: 'atencao' }
  // An empty place makes the note grave, except under neutro: someone called a while ago, "Chamado
  // às 09:40", keeps the neutral tone.
  return { rotulo: lugar.nota, tom: status !== 'neutro' && lugar.ocupado === false ? 'grave' : selo.tom }
}

export const atrasoQueConta = ({ status, atrasoMin }: DiaDaPessoa): number =>
  status === 'falta' || status === 'atraso' ? atrasoMin : 0

export const faixaPrevista = ({ status, previsto }: DiaDaPessoa): TrechoDoDia | null =>
  status === 'folga' || status === 'atestado' || status === 'abono' ? null : trechoPrevisto(previsto)

export const textoDoPrevisto = ({ previsto: { horaEntrada = '', horaSaida } }: DiaDaPessoa): string =>
  horaEntrada && horaSaida ? `${horaEntrada}–${horaSaida}` : horaEntrada

/**
 * An empty end gives a null fimMin, which leaves the stretch open. After a lunch exit with no
 * return, just the morning comes back.
 */
export function trechosDeHoje({ status, horaEntrada, saidaAlmoco, retornoAlmoco, saida }: DiaDaPessoa): TrechoDoDia[] {
  const trecho = (de: string, ate: string): TrechoDoDia => ({
    inicioMin: minutosDoHorario(de)!,
    fimMin: minutosDoHorario(ate),
    titulo: ate ? `${de} às ${ate}` : `Desde ${de}`,
    tom: status === 'atraso' ? 'atencao' : 'ok',
  })
  if (!horaEntrada) return []
  if (!saidaAlmoco) return [trecho(horaEntrada, saida)]
  return [trecho(horaEntrada, saidaAlmoco), ...(retornoAlmoco ? [trecho(retornoAlmoco, saida)] : [])]
}

const DEPOIS_DE_TODOS = 9_999

/** Cada ordem é um texto, que se compara com os números pelo valor; o nome desempata. */
export const ORDENS_DA_PRESENCA = {
  // Subtracting puts the longest delay first: a falta of 360 min gives "0 9639 caio", ahead of "0
  // 9939 bia" with 60.
  situacao: linha => `${SITUACOES.indexOf(linha.status)} ${DEPOIS_DE_TODOS - atrasoQueConta(linha)} ${linha.nome}`,
  pessoa: ({ nome }) => nome,
  lugar: ({ clienteNome, postoNome, nome }) => `${clienteNome}  ${postoNome}  ${nome}`,
  previsto: linha => `${faixaPrevista(linha)?.inicioMin ?? DEPOIS_DE_TODOS} ${linha.nome}`,
} satisfies Record<string, (linha: PresencaDaPessoa) => string>
