import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import type { ContaFinanceira } from './tipos'

interface Props extends Omit<PropsDaSelecao, 'onChange' | 'children'> {
  contas: readonly ContaFinanceira[]
  onChange: (contaId: string) => void
  /** O que se lê enquanto nenhuma foi escolhida. */
  vazio?: string
}

export const SeletorDeConta = comoCampo(({ contas, onChange, vazio = 'Escolha a conta', ...resto }: Props) => (
  <Selecao {...resto} aoEscolher={onChange}>
    <option value="">{vazio}</option>
    {contas.map(({ id, apelido }) => (
      <option key={id} value={id}>
        {apelido}
      </option>
    ))}
  </Selecao>
))
