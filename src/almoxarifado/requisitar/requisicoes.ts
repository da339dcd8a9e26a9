/*
 * Holds the rules for showing requests in a list: label and tone by state, lateness, age, order
 * and search. The functions are pure; the current day or time comes in as an argument, so a caller
 * must pass a fresh one for the answer to move on. Whether a request is open is decided by
 * requisicaoAberta, for lateness and for urgency alike.
 */
import type { Dia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { requisicaoAberta } from '../saldos/requisicao'
import type { EstadoDaRequisicao, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'

export const ESTADOS_DA_REQUISICAO: Readonly<Record<EstadoDaRequisicao, { rotulo: string; tom: Tom }>> = {
  aguardando: { rotulo: 'Aguardando aprovação', tom: 'atencao' },
  aprovada: { rotulo: 'Aprovada', tom: 'info' },
  parcial: { rotulo: 'Entregue em parte', tom: 'aCaminho' },
  atendida: { rotulo: 'Entregue', tom: 'ok' },
  recusada: { rotulo: 'Recusada', tom: 'grave' },
  cancelada: { rotulo: 'Cancelada', tom: 'neutro' },
}

type Prazo = Pick<RequisicaoDoAlmoxarifado, 'estado' | 'precisaEm'>

/**
 * ISO days compare correctly as text. The needed day itself is not late yet, and a request without
 * a date never is.
 */
export const estaAtrasada = ({ estado, precisaEm }: Prazo, hoje: Dia): boolean =>
  requisicaoAberta({ estado }) && !!precisaEm && precisaEm < hoje

const MINUTO_MS = 60_000

/** "10 min", "3 h", "2 dias". */
export function tempoDesde(instante: string, agoraMs: number): string {
  // An instant ahead of the given clock counts as 0 min, not as a negative age.
  const minutos = Math.max(0, Math.floor((agoraMs - Date.parse(instante)) / MINUTO_MS))
  if (minutos < 60) return `${minutos} min`
  const horas = Math.floor(minutos / 60)
  // Everything rounds down: 23 h stays in hours, 24 h is 1 day and 49 h is 2 days.
  return horas < 24 ? `${horas} h` : pluralizar(Math.floor(horas / 24), 'dia', 'dias')
}

/** A urgente vem primeiro; depois, a que se precisa antes. */
export const ordemDasRequisicoes = (a: RequisicaoDoAlmoxarifado, b: RequisicaoDoAlmoxarifado): number => {
  // Urgency stops counting once the request is closed, so an old urgent one does not stay on top.
  const urgencia = (uma: RequisicaoDoAlmoxarifado) => Number(uma.prioridade === 'urgente' && requisicaoAberta(uma))
  // This text sorts after the ISO dates in use, which puts requests without a date last.
  const pa = a.precisaEm || '9999'
  const pb = b.precisaEm || '9999'
  return urgencia(b) - urgencia(a) || (pa < pb ? -1 : Number(pa > pb)) || (a.quando < b.quando ? -1 : 1)
}

export const casaComABusca = (
  { numero, destino, linhas, solicitante }: RequisicaoDoAlmoxarifado,
  busca: string,
): boolean => textoCasa(busca, numero, destino.nome, solicitante?.nome, ...linhas.map(({ nome }) => nome))
