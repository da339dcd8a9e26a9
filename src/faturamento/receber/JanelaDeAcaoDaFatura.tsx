/*
 * Gives the invoice windows a common error wording. fraseDoErro comes after the spread, so it
 * overrides one passed by the caller.
 */
import type { ComponentProps } from 'react'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { Fatura } from '../tipos'

export interface PropsDaJanelaDaFatura {
  fatura: Fatura
  aoFechar: () => void
}

export const JanelaDeAcaoDaFatura = (props: ComponentProps<typeof JanelaDeAcao>) => (
  <JanelaDeAcao {...props} fraseDoErro={mensagemDeErroDaFatura} />
)
