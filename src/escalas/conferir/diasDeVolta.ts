import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { diasAjustadosValidos } from '../jornada/escala'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import type { Lotacao } from '../tipos'
import { conferirTurno } from './conflitoDaNoite'
import { emRemanejo, horarioDaJornada, type LotacaoConferida, type TurnoConferido } from './periodosDeTrabalho'
import { type VeredictoDaLei, veredictoVazio } from './veredicto'

type ComDias = Pick<Lotacao, 'diasAjustados'>

/** Os dias que passam a estar trocados, ou deixam de estar, de hoje em diante. */
export function diasTrocadosAgora(antes: ComDias | undefined, depois: ComDias, hoje: Dia): Dia[] {
  const trocas = (lotacao?: ComDias) => diasAjustadosValidos(lotacao?.diasAjustados).map(d => `${d.data}${d.trabalha}`)
  const eram = trocas(antes)
  const sao = trocas(depois)
  const mudaram = [...sao.filter(t => !eram.includes(t)), ...eram.filter(t => !sao.includes(t))]
  return [...new Set(mudaram.map(troca => troca.slice(0, 10)))].filter(dia => dia >= hoje)
}

/** Destes dias, aqueles em que a pessoa deixa de folgar. */
export const diasDeVolta = (antes: LotacaoConferida, depois: LotacaoConferida, dias: readonly Dia[]): Dia[] =>
  dias.filter(dia => folgaNaData(antes, dia) && !folgaNaData(depois, dia))

/** No dia em que estava de folga a pessoa pode ter ido cobrir outro posto: de volta à escala, ficaria nos dois. */
export function conferirVolta(
  lotacao: LotacaoConferida,
  dataISO: Dia,
  turnos: readonly TurnoConferido[],
): VeredictoDaLei {
  // No dia de um remanejo a lotação não a espera no posto; na reserva técnica não há posto em que ela faça falta.
  const horario = horarioDaJornada(jornadaNaData(lotacao, dataISO))
  if (!lotacao.postoId || emRemanejo(turnos, dataISO, lotacao.postoId, horario)) return veredictoVazio()
  return conferirTurno({ dataISO, horario, postoId: lotacao.postoId, escalas: [], turnos })
}

export const recusaPorCobrirNoutroPosto = (nome: string | undefined, dia: Dia): string =>
  `${nome || 'A pessoa'} já está escalada em outro posto no horário dela de ${diaEMes(dia)} — tire-a de lá antes.`

export function motivoParaNaoVoltar(
  nome: string | undefined,
  depois: LotacaoConferida,
  voltam: readonly Dia[],
  turnos: readonly TurnoConferido[],
): string | null {
  const dia = voltam.find(dia => conferirVolta(depois, dia, turnos).bloqueios.length)
  return dia ? recusaPorCobrirNoutroPosto(nome, dia) : null
}
