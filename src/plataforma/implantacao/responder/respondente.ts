/*
 * Tidies a respondent's name and e-mail and checks them; the checks expect tidied values, since
 * the pattern accepts only a lower-case ending in the address.
 */
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import type { Respondente } from './contrato'

const EMAIL = /^[^\s@]+@[^\s@]+\.[a-z]{2,}$/

export const comoRespondente = ({ nome, email }: Respondente): Respondente => ({
  nome: nome.replace(/\s+/g, ' ').trim(),
  email: email.trim().toLowerCase(),
})

export const errosDoRespondente = ({ nome, email }: Respondente): ErrosPorCampo<keyof Respondente> => ({
  nome: nome.length < 2 && 'Diga o seu nome.',
  email: !EMAIL.test(email) && 'Confira o seu e-mail.',
})
