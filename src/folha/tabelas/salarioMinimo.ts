import type { BaseParaCalculo } from '@/data/base/linhas'
import { tabelaDoMes } from '@/data/base/tabelaDoMes'
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'

const SALARIOS_MINIMOS = 'folha.salario_minimo'
const ANTES_DE_TODAS = '0000-01'

/** 0 quando a Base não tem o do ano: o mínimo de um ano nunca serve para outro. */
export function salarioMinimoDaCompetencia(competencia: Mes, baseLegal: BaseParaCalculo): number {
  const mes = competencia.slice(0, 7)
  if (!ehMes(mes)) return 0
  const { valor, vigenteDe } = tabelaDoMes<number>(SALARIOS_MINIMOS, mes, baseLegal)
  return vigenteDe <= mes && vigenteDe.slice(0, 4) === mes.slice(0, 4) ? valor : 0
}

/** Para estimar o que ainda não se paga: num ano sem o dele, o último publicado. */
export const salarioMinimoEstimado = (competencia: Mes | Dia, baseLegal: BaseParaCalculo): number =>
  tabelaDoMes<number>(SALARIOS_MINIMOS, competencia.slice(0, 7), baseLegal).valor

export function avisoDoSalarioMinimo(competencia: Mes, baseLegal: BaseParaCalculo): string {
  const mes = competencia.slice(0, 7)
  if (!ehMes(mes) || salarioMinimoDaCompetencia(mes, baseLegal)) return ''
  const { vigenteDe } = tabelaDoMes(SALARIOS_MINIMOS, ANTES_DE_TODAS, baseLegal)
  return `O salário mínimo de ${mesBr(mes)} não está na base fiscal conferida (ela começa em ${mesBr(vigenteDe)}): preencha o salário mínimo em Parâmetros DP para esta competência — o sistema não usa o de outro ano.`
}
