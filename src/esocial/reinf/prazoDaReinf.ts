import { valorDaBase } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehMes, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import { type CalendarioDeDiasUteis, proximoDiaUtil } from '@/data/calendario/diasUteis'

const inteiroPositivo = (valor: unknown): valor is number => Number.isInteger(valor) && Number(valor) >= 1

export function prazoDaReinf(
  mes: Mes,
  calendario?: CalendarioDeDiasUteis,
  baseLegal?: BaseParaCalculo,
): { data: Dia; dia: number; adiado: boolean } | null {
  const { dia, mesesDepois, diaNaoUtil } = valorDaBase('agenda.efd_reinf.entrega', baseLegal)
  if (!ehMes(mes) || !inteiroPositivo(dia) || dia > 28 || !inteiroPositivo(mesesDepois)) return null
  const nominal = somarDias(somarMeses(`${mes}-01`, mesesDepois), dia - 1)
  const data = diaNaoUtil === 'prorroga' ? proximoDiaUtil(nominal, calendario) : nominal
  return { data, dia, adiado: data !== nominal }
}
