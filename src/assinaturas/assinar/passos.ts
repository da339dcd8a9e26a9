export const PASSOS = ['Confirmar', 'Ler', 'Assinar'] as const
