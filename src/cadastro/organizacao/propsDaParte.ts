import type { ParametrosDaTela } from '../parametros'

/** O que cada parte da organização recebe da página. */
export interface PropsDaParte {
  parametros: ParametrosDaTela
  podeGravar: boolean
}
