/*
 * Converts a statement into CSV headers and rows. Both sides take their extra columns from CAMPOS
 * through camposPedidos, so they must receive the same analyses for row keys to match the headers.
 */
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { comVirgula } from '@/data/texto/numeros'
import { achatarLinhas } from './linhas'
import type { Analises, CelulaDoDemonstrativo as Celula, Demonstrativo } from './tipos'

/**
 * Null becomes an empty field, which keeps "no value" apart from a real zero.
 */
const reais = (centavos: number | null) => (centavos === null ? '' : centavosParaCsv(centavos))

/**
 * One request may open several columns: orcado brings both the budget and the deviation.
 */
const CAMPOS: [pedido: keyof Analises, sufixo: string, valor: (celula: Celula) => string][] = [
  ['av', ' AV%', ({ av }) => comVirgula(av)],
  ['ah', ' AH%', ({ ah }) => comVirgula(ah)],
  ['orcado', ' orcado', ({ orcadoCentavos }) => reais(orcadoCentavos)],
  ['orcado', ' desvio', ({ desvioCentavos }) => reais(desvioCentavos)],
]

const camposPedidos = (analises: Analises) => CAMPOS.filter(([pedido]) => analises[pedido])

export const colunasParaCsv = ({ colunas }: Demonstrativo, analises: Analises): string[] => [
  'Codigo',
  'Conta',
  ...colunas.flatMap(({ rotulo }) => [rotulo, ...camposPedidos(analises).map(([, sufixo]) => rotulo + sufixo)]),
]

/**
 * achatarLinhas runs with its defaults, so closed and zeroed lines are exported too.
 */
export const linhasParaCsv = ({ colunas, linhas }: Demonstrativo, analises: Analises): LinhaDeCsv[] =>
  achatarLinhas(linhas).map(({ codigo, nome, nivel, tipo, celulas }) => {
    const linha: LinhaDeCsv = { Codigo: codigo, Conta: '  '.repeat(nivel) + nome }
    for (const [i, { rotulo }] of colunas.entries()) {
      const celula = celulas[i]!
      // An indicator fills only the main column with its percentage; its analysis columns get no
      // key in the row.
      if (tipo === 'indicador') linha[rotulo] = celula.pct === null ? '' : `${comVirgula(celula.pct)}%`
      else {
        linha[rotulo] = reais(celula.valorCentavos)
        for (const [, sufixo, valor] of camposPedidos(analises)) linha[rotulo + sufixo] = valor(celula)
      }
    }
    return linha
  })
