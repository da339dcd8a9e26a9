/*
 * Describes this area's notices and registers their type in the shared AvisosDasSalas interface
 * through module augmentation.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * as const keeps the ids as literals, while satisfies still checks the shape.
 */
export const avisos = [
  {
    id: 'dp.carta-apresentacao',
    nome: 'Carta de apresentação',
    descricao: 'A carta de quem vai trabalhar no posto, em PDF, para o DP / RH do cliente.',
    destinatario: 'O cliente',
    area: 'pessoas',
    canais: ['email'],
    detalhes: { tela: 'cartas-apresentacao', rotulo: 'Cartas de apresentação' },
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    documentos: typeof avisos
  }
}
