import { ESCALA_ESPECIAL } from './familiaDaEscala'

export type GrupoDeEscalas = 'semana' | 'ciclo' | 'plantao'

/** Os nomes de jornada que as telas oferecem; um nome antigo, fora daqui, continua valendo na lotação que o tem. */
export const CATALOGO_DE_ESCALAS: readonly { tipo: string; grupo: GrupoDeEscalas }[] = [
  { tipo: '5x2', grupo: 'semana' },
  { tipo: '6x1', grupo: 'semana' },
  { tipo: '44h semanais', grupo: 'semana' },
  { tipo: ESCALA_ESPECIAL, grupo: 'semana' },
  { tipo: '4x2', grupo: 'ciclo' },
  { tipo: '4x3', grupo: 'ciclo' },
  { tipo: '5x1', grupo: 'ciclo' },
  { tipo: '6x2', grupo: 'ciclo' },
  { tipo: 'Ciclo 2-2-3-2-2-3', grupo: 'ciclo' },
  { tipo: '12x36', grupo: 'plantao' },
  { tipo: '24x48', grupo: 'plantao' },
  { tipo: '24x72', grupo: 'plantao' },
]
