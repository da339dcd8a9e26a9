/*
 * Works out the day a month's delivery is due, from the legal base, and tells whether that day
 * went by with the month still open. A null deadline counts as not overdue.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { valorDaBase } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehMes, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import { type CalendarioDeDiasUteis, proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { ConferenciaDaReinf } from './conferencia'

const inteiroPositivo = (valor: unknown): valor is number => Number.isInteger(valor) && Number(valor) >= 1

interface PrazoDaReinf {
  data: Dia
  dia: number
  adiado: boolean
}

export function prazoDaReinf(
  mes: Mes,
  calendario?: CalendarioDeDiasUteis,
  baseLegal?: BaseParaCalculo,
): PrazoDaReinf | null {
  const { dia, mesesDepois, diaNaoUtil } = valorDaBase('agenda.efd_reinf.entrega', baseLegal)
  // A day above 28 would spill out of a short February, so it gives null, as a malformed month
  // does.
  if (!ehMes(mes) || !inteiroPositivo(dia) || dia > 28 || !inteiroPositivo(mesesDepois)) return null
  // The count starts on the 1st, hence dia - 1: for 2026-02, day 15, one month later, 2026-03-01
  // plus 14 days is Sunday 2026-03-15, which proximoDiaUtil moves to the 16th.
  const nominal = somarDias(somarMeses(`${mes}-01`, mesesDepois), dia - 1)
  const data = diaNaoUtil === 'prorroga' ? proximoDiaUtil(nominal, calendario) : nominal
  return { data, dia, adiado: data !== nominal }
}

interface MesNaReceita extends Pick<ConferenciaDaReinf, 'fechadoNaReceita' | 'linhas'> {
  ambiente: AmbienteDoEsocial
}

/** Passou o dia, e o mês que vale na Receita continua aberto. Sem nada a declarar, não há o que entregar. */
export const venceuSemFechar = (
  prazo: PrazoDaReinf | null,
  { ambiente, fechadoNaReceita, linhas }: MesNaReceita,
  hoje: Dia,
): boolean => !!prazo && prazo.data < hoje && ambiente === 'producao' && !fechadoNaReceita && linhas.length > 0
