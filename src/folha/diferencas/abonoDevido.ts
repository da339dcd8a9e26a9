import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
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
export const abonoDevido = (ficha: Funcionario, { r }: Pick<LinhaDaFolhaFechada, 'r'>, competencia: Mes): number =>
  somaDe(r.ferias?.recibos ?? [], ({ inicio, pagoEm, diasAbono }) => {
    if (!pagoEm || !diasAbono || !inicio.startsWith(competencia)) return 0
    const { aMais } = aumentoPosterior(ficha, inicio, em => em.slice(0, 10) > pagoEm)
    const dias = emAvos(aMais + percentualDe(aMais, r.percentuais.periculosidade), diasAbono)
    return dias + tercoDe(dias)
  })
