import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import type { PeriodoDoInss } from './acompanhamento'

/** O INSS pode reconhecer como do trabalho o que a empresa lançou como doença comum. */
const ehAfastamentoAcidentario = ({ motivo, inss, especieInss }: PeriodoDoInss): boolean =>
  motivo === 'inss-acidente' || (inss?.especie || especieInss) === 'B91'

/** O afastamento de cujo fim se contam os 12 meses de garantia; nulo enquanto ele não tem fim. */
export function periodoDaGarantiaAcidentaria(
  periodo: PeriodoDoInss,
): { inicio: Dia; fim: Dia; tipo: 'acidente' } | null {
  if (periodo.canceladoEm || !ehAfastamentoAcidentario(periodo)) return null
  const { inicioEfetivo } = periodo
  const inicio = ehDiaIso(inicioEfetivo) && inicioEfetivo <= periodo.inicio ? inicioEfetivo : periodo.inicio
  const alta = periodo.inss?.altaEm || periodo.altaInss
  const fim = alta && alta >= inicio ? alta : periodo.fim
  return ehDiaIso(inicio) && ehDiaIso(fim) && fim >= inicio ? { inicio, fim, tipo: 'acidente' } : null
}
