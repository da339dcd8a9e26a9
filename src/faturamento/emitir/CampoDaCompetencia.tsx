import type { ComponentProps } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { deslocarCompetencia, MESES_DA_JANELA } from './aFaturar'

/** Os meses que o "a faturar" enxerga, do atual para trás. */
export const CampoDaCompetencia = comoCampo((props: Omit<ComponentProps<typeof CampoMes>, 'de' | 'ate'>) => (
  <CampoMes de={deslocarCompetencia(hoje(), -MESES_DA_JANELA)} ate={hoje().slice(0, 7)} {...props} />
))
