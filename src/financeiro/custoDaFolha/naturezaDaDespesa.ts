import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'

export interface NaturezaDaDespesa {
  /** A provisão da folha nunca sai do banco. */
  dinheiro: boolean
  /** A projeção que já conta esta saída; vazio quando nenhuma. */
  projetadaPor: 'folha' | ''
}

export const naturezaDaDespesa = (despesa: Pick<Despesa, 'categoriaId' | 'origem'>): NaturezaDaDespesa => ({
  dinheiro: !ehProvisaoDaFolha(despesa),
  projetadaPor: despesa.origem === ORIGEM_DA_PONTE ? 'folha' : '',
})
