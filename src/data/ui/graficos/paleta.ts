import { CORES_DOS_GRAFICOS, type EstiloDoGrafico } from './estiloDoGrafico'

/** As cores dos gráficos de dinheiro, distintas também para quem não separa o verde do vermelho. */
export const PALETA_FINANCEIRA = {
  receita: '#0f9f6e',
  gasto: '#dc4a3d',
  resultado: '#3a6be6',
  atencao: '#e8a013',
  neutro: '#94a3b8',
  entrada: '#0f9f6e',
  saida: '#dc4a3d',
} as const

/** As cores do ambiente, em tons que se distinguem lado a lado. */
const DAS_SERIES = [
  'var(--color-marca-600)',
  PALETA_FINANCEIRA.neutro,
  'var(--color-marca-900)',
  'var(--color-marca-300)',
  PALETA_FINANCEIRA.atencao,
]

/** Nas cores do ambiente; num painel, nas do estilo dele. */
export function corDaSerie(posicao: number, estilo?: EstiloDoGrafico): string {
  const doPainel = estilo?.cores?.serie?.length ? estilo.cores.serie : CORES_DOS_GRAFICOS.serie
  const serie = estilo ? doPainel : DAS_SERIES
  return serie[posicao % serie.length]!
}
