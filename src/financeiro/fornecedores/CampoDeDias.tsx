import type { ComponentProps } from 'react'
import { primeiroInteiro } from '@/data/texto/basico'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'

interface Props extends Omit<ComponentProps<typeof CampoTexto>, 'value' | 'onChange'> {
  value: number | undefined
  onChange: (dias: number | undefined) => void
}

export const CampoDeDias = comoCampo(({ value, onChange, ...resto }: Props) => (
  <CampoTexto
    {...resto}
    inputMode="numeric"
    maxLength={3}
    value={value ?? ''}
    aoMudar={texto => onChange(primeiroInteiro(texto) ? Number(primeiroInteiro(texto)) : undefined)}
  />
))
