import type { ComponentProps } from 'react'
import { juntarClasses } from '../../texto/basico'

interface ComErro {
  error?: string | boolean | null
}

export const CampoTexto = ({ error, className, type = 'text', ...resto }: ComponentProps<'input'> & ComErro) => (
  <input type={type} aria-invalid={error ? true : undefined} className={juntarClasses('campo', className)} {...resto} />
)

export const CaixaDeTexto = ({ error, className, rows = 3, ...resto }: ComponentProps<'textarea'> & ComErro) => (
  <textarea
    rows={rows}
    aria-invalid={error ? true : undefined}
    className={juntarClasses('campo resize-y', className)}
    {...resto}
  />
)
