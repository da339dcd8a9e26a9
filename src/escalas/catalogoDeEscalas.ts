/** Os nomes de jornada que as telas oferecem; um nome antigo, fora daqui, continua valendo na lotação que o tem. */
export const CATALOGO_DE_ESCALAS = [
  { tipo: '5x2', grupo: 'semana' },
  { tipo: '6x1', grupo: 'semana' },
  { tipo: '44h semanais', grupo: 'semana' },
  { tipo: '12x36', grupo: 'plantao' },
  { tipo: '24x48', grupo: 'plantao' },
  { tipo: '24x72', grupo: 'plantao' },
] as const
