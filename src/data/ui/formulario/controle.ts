import { juntarClasses } from '../../texto/basico'

/** O que o rótulo, o asterisco e a frase de um campo dizem ao controle dele, que o repassa inteiro a quem recebe o foco. */
export interface PropsDoControle {
  id?: string
  'aria-describedby'?: string
  'aria-invalid'?: boolean
  'aria-required'?: boolean
}

/** Pela ordem em que se ouvem. */
export const descritoPor = (...ids: Parameters<typeof juntarClasses>): string | undefined =>
  juntarClasses(...ids) || undefined
