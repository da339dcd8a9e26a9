/*
 * Closes a form with its error, when there is one, above the two buttons, and declares the props
 * that such forms receive.
 */
import type { ComponentProps } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { DoisBotoes } from '@/data/ui/janelas/DoisBotoes'
import type { Lotacao } from '../tipos'

export interface PropsDoFormulario {
  lotacao: Lotacao
  /** O dia da agenda em que o formulário foi aberto. */
  dia: Dia
  aoConcluir: () => void
  aoCancelar: () => void
}

/**
 * False, null and an empty string all hide the alert, so a condition can be passed straight in.
 */
type Props = ComponentProps<typeof DoisBotoes> & { erro: string | false | null }

export const PeDoFormulario = ({ erro, ...botoes }: Props) => (
  <>
    {erro && (
      <Aviso gravidade="impede" papel="alert">
        {erro}
      </Aviso>
    )}
    <div className="flex flex-wrap items-center justify-end gap-2">
      <DoisBotoes {...botoes} />
    </div>
  </>
)
