/*
 * Gives each budget or limit situation the label, tone and colour it is shown with.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import type { SituacaoDoLimite } from '../../limites/tipos'
import type { SituacaoDoOrcamento } from '../compararOrcamento'

/**
 * Works in two calls: the first fixes tone and colour, the second the label. grave('estourou')
 * gives that label with tone 'grave' and the gasto colour.
 */
const aparencia = (tom: Tom, cor: string) => (rotulo: string) => ({ rotulo, tom, cor })
/**
 * Names and builders pair up by position, so both lists must keep the same order.
 */
const [grave, atencao, neutra, boa] = [
  aparencia('grave', PALETA_FINANCEIRA.gasto),
  aparencia('atencao', PALETA_FINANCEIRA.atencao),
  aparencia('neutro', PALETA_FINANCEIRA.neutro),
  aparencia('ok', PALETA_FINANCEIRA.receita),
]

type Aparencia = ReturnType<typeof boa>

export const SITUACOES_DA_CATEGORIA: Record<SituacaoDoOrcamento, Aparencia> = {
  estourado: grave('estourou'),
  'vai-estourar': grave('no ritmo, estoura'),
  'sem-orcamento': neutra('sem teto'),
  atencao: atencao('atenção'),
  dentro: boa('dentro'),
}

/**
 * Here 'vai-estourar' is only a warning, while for categories it is grave; the two tables are not
 * interchangeable.
 */
export const SITUACOES_DO_LIMITE: Record<SituacaoDoLimite, Aparencia> = {
  deficitario: grave('Dá prejuízo'),
  estourado: grave('Estourou'),
  'vai-estourar': atencao('Vai estourar'),
  'sem-teto': neutra('Sem base para o teto'),
  atencao: atencao('Atenção'),
  dentro: boa('Dentro'),
}
