import { ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import type { DefinicaoDeFiltro, Filtros } from './filtros'

const MESES_A_ESCOLHER = 36

export const filtroDosMeses = (meses: readonly Mes[]): DefinicaoDeFiltro => ({
  chave: 'competencia',
  rotulo: 'Competência',
  opcoes: [...new Set(meses)]
    .sort()
    .reverse()
    .map(valor => ({ valor, rotulo: competenciaPorExtenso(valor) })),
})

/** Para a tela que é sempre de um mês: sem escolha, o que passou, que é o que o contador está fechando. */
export function filtroDaCompetencia(filtros: Filtros) {
  const esteMes = hoje().slice(0, 7)
  const competencia = ehMes(filtros.competencia) ? filtros.competencia : mesAnterior(esteMes)
  const meses = Array.from({ length: MESES_A_ESCOLHER }, (_, n) => mesAnterior(esteMes, n))
  const definicoes = [{ ...filtroDosMeses([competencia, ...meses]), todas: null }]
  return { competencia, barra: { definicoes, filtros: { ...filtros, competencia }, busca: false } }
}
