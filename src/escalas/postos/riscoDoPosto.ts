/*
 * Works out which risk additionals a posto carries on a given day and what one person receives
 * from them. The stored risk is narrowed to one version by day, history first and current values
 * after; that version is weighed against the person's own record to give values, origins and
 * notices. Archiving feeds the history that the lookup reads, so day ranges must stay inclusive at
 * both ends.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import type { RiscoDoPosto, ValoresDoRisco, VersaoDoRisco } from '../tipos'

/** O risco guardado, com o nome do posto para os avisos. */
export type RiscoComNome = Partial<RiscoDoPosto> & { nome?: string }

export interface RiscoEmVigor extends Partial<VersaoDoRisco> {
  nome?: string
  /** Vem do histórico, e não do laudo de hoje. */
  arquivada: boolean
}

export const riscoComNome = (
  postoId: string | null | undefined,
  risco: RiscoComNome | null | undefined,
  nome?: string | null,
): RiscoComNome | null => (postoId && risco ? { ...risco, nome: nome || risco.nome } : null)

export function riscoDoPostoNaCompetencia(risco: RiscoComNome | null | undefined, dia: Dia): RiscoEmVigor | null {
  if (!risco) return null
  const { insalubridadePct, adicionalPericulosidade, laudo, vigenteDe, nome } = risco
  // Copied first because sort changes the array in place. With the latest start first, overlapping
  // versions resolve to the newest, and a missing bound counts as open because the day itself
  // replaces it. A version from 2026-01-01 to 2026-03-09 answers for 2026-03-09, but not for
  // 2026-03-10.
  const arquivada = [...(risco.historico ?? [])]
    .sort((a, b) => (b.vigenteDe ?? '').localeCompare(a.vigenteDe ?? ''))
    .find(versao => (versao.vigenteDe || dia) <= dia && dia <= (versao.vigenteAte || dia))
  if (arquivada) return { ...arquivada, nome, arquivada: true }
  // With no archived version for the day, a current risk that starts later gives null; one with no
  // start counts as in force.
  if (vigenteDe && vigenteDe > dia) return null
  return { insalubridadePct, adicionalPericulosidade, laudo, vigenteDe, nome, arquivada: false }
}

/** Os dias em que o posto passou a outra versão, no meio do mês. */
export function viradasDoRisco(risco: RiscoComNome | null | undefined, mes: Mes): Dia[] {
  const comecos = [risco, ...(risco?.historico ?? [])].flatMap(versao => versao?.vigenteDe || [])
  // A start on the first is no mid-month turn: for 2026-03, 2026-03-01 is dropped and 2026-03-10
  // stays. The Set joins versions that start on the same day.
  return [...new Set(comecos)].filter(dia => dia.startsWith(mes) && dia > `${mes}-01`).sort()
}

/** O risco a gravar quando outro passa a valer em `desde`: o de agora vai para o histórico, até a véspera. */
export function arquivarRiscoDoPosto(
  guardado: Partial<RiscoDoPosto> | null | undefined,
  novos: ValoresDoRisco,
  desde: Dia,
): Omit<RiscoDoPosto, 'id'> {
  const { insalubridadePct, adicionalPericulosidade, laudo, vigenteDe, historico = [] } = guardado ?? {}
  const versao: VersaoDoRisco = {
    insalubridadePct: insalubridadePct || 0,
    adicionalPericulosidade: adicionalPericulosidade === true,
    laudo: laudo ?? { numero: '', responsavel: '', agentes: '', emitidoEm: '', validoAte: '' },
    vigenteDe: vigenteDe ?? null,
    vigenteAte: somarDias(desde, -1),
  }
  // A record with no percentage, no periculosidade and no laudo number is not archived, so a first
  // registration adds nothing to the history.
  const diziaAlgo = insalubridadePct || adicionalPericulosidade || laudo?.numero
  return { ...novos, vigenteDe: desde, historico: diziaAlgo ? [...historico, versao] : historico }
}

export type OrigemDoRisco = 'pessoa' | 'posto' | 'nenhum'

export interface RiscoEfetivo {
  insalubridadePct: number
  temPericulosidade: boolean
  origemInsalubridade: OrigemDoRisco
  origemPericulosidade: OrigemDoRisco
  avisos: string[]
}

/**
 * Falsy values do not count: a zero or false in the person's record gives way to the posto instead
 * of denying it.
 */
const origemDe = (daPessoa: unknown, doPosto: unknown): OrigemDoRisco =>
  daPessoa ? 'pessoa' : doPosto ? 'posto' : 'nenhum'

const oPosto = ({ nome }: RiscoEmVigor): string => (nome ? `o posto ${nome}` : 'o posto')

/** Um laudo vencido nunca suspende o pagamento. */
function avisosDoLaudo(risco: RiscoEmVigor, dia: Dia): string[] {
  const { numero, validoAte } = risco.laudo ?? {}
  const posto = oPosto(risco)
  const avisos: string[] = []
  if (risco.arquivada)
    avisos.push(
      `Este valor vem do laudo que valia nesta competência em ${posto}, e não do laudo atual. A folha de um mês fechado mostra o que valia naquele mês.`,
    )
  // A laudo still holds on its last day, since expiry needs validoAte to be before the day.
  if (!validoAte)
    avisos.push(
      `${comInicialMaiuscula(posto)} concede adicional sem laudo com validade cadastrada. É o documento que sustenta o pagamento (Súmula 448, I do TST).`,
    )
  else if (validoAte < dia)
    avisos.push(
      `O laudo${numero ? ` ${numero}` : ''} de ${posto} venceu em ${diaBr(validoAte)}. A folha continua pagando — quem encerra um adicional é o laudo novo, não o calendário —, mas a renovação é o que sustenta o pagamento numa fiscalização.`,
    )
  return avisos
}

/** O que a ficha diz vale mais que o que o posto diz. */
export function riscoEfetivoDaPessoa(
  ficha: Pick<Funcionario, 'insalubridadePct' | 'adicionalPericulosidade'>,
  risco: RiscoEmVigor | null | undefined,
  dia: Dia,
): RiscoEfetivo {
  // Non-numeric or negative values become 0. The two percentages are not added: 20 in the record
  // and 40 at the posto give 20, with a notice about the difference.
  const daPessoa = Math.max(0, Number(ficha.insalubridadePct) || 0)
  const doPosto = Math.max(0, Number(risco?.insalubridadePct) || 0)
  const origemInsalubridade = origemDe(daPessoa, doPosto)
  const origemPericulosidade = origemDe(ficha.adicionalPericulosidade, risco?.adicionalPericulosidade)
  const avisos: string[] = []
  if (risco && daPessoa && doPosto && daPessoa !== doPosto)
    avisos.push(
      `A ficha desta pessoa diz ${daPessoa}% de insalubridade e ${oPosto(risco)} diz ${doPosto}%. Valendo o da ficha — o individual sobrepõe o do ambiente. Se o laudo mudou, corrija a ficha.`,
    )
  // Laudo notices are added only when the posto supplies at least one of the additionals.
  if (risco && [origemInsalubridade, origemPericulosidade].includes('posto')) avisos.push(...avisosDoLaudo(risco, dia))
  return {
    insalubridadePct: daPessoa || doPosto,
    temPericulosidade: origemPericulosidade !== 'nenhum',
    origemInsalubridade,
    origemPericulosidade,
    avisos,
  }
}
