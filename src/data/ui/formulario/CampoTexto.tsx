import type { ChangeEvent, ComponentProps } from 'react'
import { juntarClasses } from '../../texto/basico'
import { manterCursor } from './manterCursor'

interface PropsDoTexto {
  error?: string | boolean | null
  aoMudar?: (texto: string) => void
}

/** O `onChange` do navegador, para quem só quer o texto; vale mais que o de um `ligarAoFormulario`. */
const comOTexto = ({ aoMudar }: PropsDoTexto) =>
  aoMudar && {
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => {
      manterCursor(target)
      aoMudar(target.value)
    },
  }

// Sem se dizer que está certo, o navegador dá por errado o campo `required` em que ainda não se escreveu.
export const CampoTexto = ({
  error,
  aoMudar,
  className,
  type = 'text',
  ...resto
}: ComponentProps<'input'> & PropsDoTexto) => (
  <input
    type={type}
    aria-invalid={!!error}
    className={juntarClasses('campo', className)}
    {...resto}
    {...comOTexto({ aoMudar })}
  />
)

export const CaixaDeTexto = ({
  error,
  aoMudar,
  className,
  rows = 3,
  ...resto
}: ComponentProps<'textarea'> & PropsDoTexto) => (
  <textarea
    rows={rows}
    aria-invalid={!!error}
    className={juntarClasses('campo resize-y', className)}
    {...resto}
    {...comOTexto({ aoMudar })}
  />
)
