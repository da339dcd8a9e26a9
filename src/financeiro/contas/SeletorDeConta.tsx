/*
 * Adapts the generic select to a list of accounts, showing each one's nickname and handing back
 * the id chosen.
 */
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import type { ContaFinanceira } from './tipos'

interface Props extends Omit<PropsDaSelecao, 'onChange' | 'children'> {
  contas: readonly ContaFinanceira[]
  aoMudar: (contaId: string) => void
  /** O que se lê enquanto nenhuma foi escolhida. */
  vazio?: string
}

/**
 * The rest props come after semOpcoes, so a caller can replace that text, but not the options
 * built here.
 */
export const SeletorDeConta = comoCampo(({ contas, aoMudar, vazio = 'Escolha a conta', ...resto }: Props) => (
  <Selecao
    semOpcoes={SEM_CADASTRO.conta}
    {...resto}
    aoEscolher={aoMudar}
    vazio={vazio}
    opcoes={contas.map(({ id, apelido }) => ({ id, nome: apelido }))}
  />
))
