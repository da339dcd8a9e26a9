import type { TurnosRecolhidos } from './servidor/recolherTurnos'

/** O que aconteceu aos turnos dos dias zerados. Os postos à mão ficam: só quem escala sabe se ainda valem. */
export const turnosNoAviso = ({ recolhidos, avulsosQueFicaram }: TurnosRecolhidos): string[] => [
  ...(recolhidos ? [`${recolhidos} turno(s) já publicados nesses dias foram retirados.`] : []),
  ...(avulsosQueFicaram
    ? [`${avulsosQueFicaram} turno(s) avulsos ou com presença marcada continuam na Agenda — confira.`]
    : []),
]
