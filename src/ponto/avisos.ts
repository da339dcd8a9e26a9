/*
 * Declares two e-mail notices that share the same recipients and area, and registers their exact
 * types under `ponto`.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

const DA_CENTRAL = {
  destinatario: 'Administradores e Operacional',
  area: 'operacoes',
  canais: ['email'],
  destinos: { onde: 'todos os Administradores e o Operacional' },
} as const

export const avisos = [
  {
    ...DA_CENTRAL,
    id: 'operacoes.relogio-parado',
    nome: 'Relógio de ponto parado',
    descricao: 'O tablet de um posto deixou de mandar batidas.',
  },
  {
    ...DA_CENTRAL,
    id: 'operacoes.bateria-dos-aparelhos',
    nome: 'Aparelhos com a bateria acabando',
    descricao: 'Os aparelhos fora da tomada que chegaram ao nível em que a central é avisada.',
    detalhes: { tela: 'alertas-bateria', rotulo: 'Alertas de Bateria' },
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Declaration merging: the interface gains this key wherever the module's types are used, and
 * nothing is added at run time.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    ponto: typeof avisos
  }
}
