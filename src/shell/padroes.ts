/**
 * Job titles as a readonly tuple, so each stays a literal type.
 */
export const funcoesDeTrabalho = [
  'Vigilante',
  'ASG',
  'Portaria',
  'Bombeiro Civil',
  'Coordenador',
  'Supervisor',
  'Policial',
  'Outro',
] as const
