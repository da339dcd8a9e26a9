/*
 * Wraps the text field for a number of days, at most three characters long: text without an
 * integer reaches aoMudar as undefined, while a stored 0 is still shown as 0.
 */
import type { ComponentProps } from 'react'
import { primeiroInteiro } from '@/data/texto/basico'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'

interface Props extends Omit<ComponentProps<typeof CampoTexto>, 'value' | 'onChange' | 'aoMudar'> {
  value: number | undefined
  aoMudar: (dias: number | undefined) => void
}

export const CampoDeDias = comoCampo(({ value, aoMudar, ...resto }: Props) => (
  <CampoTexto
    {...resto}
    inputMode="numeric"
    maxLength={3}
    value={value ?? ''}
    aoMudar={texto => aoMudar(primeiroInteiro(texto) ? Number(primeiroInteiro(texto)) : undefined)}
  />
))
