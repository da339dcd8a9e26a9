import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { percentualDe } from '../calculo/ganhos'
import { emAvos } from '../contrato/avosDoMes'
import { tercoDe } from '../ferias/recibo'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { aumentoPosterior } from './aumentoPosterior'

/**
 * O que um aumento registrado depois de pagas as férias, e que já valia quando elas começaram, deve pelos dias vendidos. Os
 * dias gozados, que são salário, estão na diferença de férias do próprio mês.
 */
export function abonoDevido(ficha: Funcionario, { r }: Pick<LinhaDaFolhaFechada, 'r'>, competencia: Mes): number {
  const comRisco = (salario: number) => salario + percentualDe(salario, r.percentuais.periculosidade)
  return somaDe(r.ferias?.recibos ?? [], ({ inicio, pagoEm, diasAbono, remuneracaoBaseCentavos: paga = 0 }) => {
    if (!pagoEm || !diasAbono || !inicio.startsWith(competencia)) return 0
    const { aMais } = aumentoPosterior(ficha, inicio, ({ em, muda }) => {
      const dia = diaNoFuso(em)
      // Do mesmo dia, só o recibo diz qual veio primeiro.
      return dia === pagoEm ? paga < comRisco(muda.salarioCentavos ?? 0) : dia > pagoEm
    })
    const dias = emAvos(comRisco(aMais), diasAbono)
    return dias + tercoDe(dias)
  })
}
