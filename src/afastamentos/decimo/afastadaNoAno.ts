import { diasDoMes, mesesEntre, type Periodo } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { PeriodoZerado } from '@/escalas/tipos'
import { diaZerado } from '@/folha/contrato/escalaZeradaSalario'
import { fatosDeAfastamento } from '@/folha/contrato/fatosDeAfastamento'
import { type ContratoNoAno, DIAS_DO_AVO } from './avos'

const doInss = ({ inicio, fim }: PeriodoZerado, { de, ate }: Periodo): string => {
  const desde = inicio < de ? de : inicio
  return fim
    ? `Esteve no INSS de ${diaEMes(desde)} a ${diaBr(fim > ate ? ate : fim)}: o abono desses meses é do INSS. Confira os avos.`
    : `Está no INSS desde ${diaBr(desde)}: o abono desses meses é do INSS. Confira os avos.`
}

/** Dos dias do ano, os que a guia devolve à empresa e os meses que o INSS também paga. */
export function afastadaNoAno(periodos: readonly PeriodoZerado[], { ano, admissao, desligamento }: ContratoNoAno) {
  const fatos = fatosDeAfastamento({ ausencias: [], periodos, ferias: [] })
  const meses = mesesEntre(`${ano}-01`, `${ano}-12`).map(competencia => {
    const mes = { competencia, periodos, fatos, admissao, desligamento }
    return diasDoMes(competencia).map(dia => diaZerado(dia, mes))
  })
  const pagosPeloInss = meses.flatMap(dias => {
    const pagos = dias.filter(dia => dia?.paga === 'inss')
    return dias.length - pagos.length < DIAS_DO_AVO ? pagos.flatMap(dia => dia?.periodo ?? []) : []
  })
  return {
    diasDeMaternidade: meses.flat().filter(dia => dia?.paga === 'maternidade').length,
    noInss: [...agruparPor(pagosPeloInss, ({ id }) => id).values()]
      .map(([periodo]) => doInss(periodo!, { de: `${ano}-01-01`, ate: `${ano}-12-31` }))
      .join(' '),
  }
}
