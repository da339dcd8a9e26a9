/*
 * Adapts the generic select to whole suppliers: the chosen id is looked up in `fornecedores` and
 * `aoMudar` receives the record, or undefined when no id matches, while the current `value`
 * decides which inactive supplier stays among the options.
 */
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import type { Fornecedor } from './tipos'

interface Props extends Omit<PropsDaSelecao, 'onChange' | 'children'> {
  fornecedores: readonly Fornecedor[]
  aoMudar: (fornecedor: Fornecedor | undefined) => void
  vazio?: string
}

/** O desativado só aparece se já era o escolhido. */
export const SeletorDeFornecedor = comoCampo(
  ({ fornecedores, aoMudar, vazio = 'Escolha o fornecedor', ...resto }: Props) => (
    <Selecao
      {...resto}
      aoEscolher={valor => aoMudar(fornecedores.find(({ id }) => id === valor))}
      vazio={vazio}
      opcoes={fornecedores.filter(({ id, ativo }) => ativo !== false || id === resto.value)}
    />
  ),
)
