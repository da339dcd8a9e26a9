/*
 * Declares the e-mail notices that this area sends and adds their type to the shared
 * AvisosDasSalas interface, so that the list and the types stay one.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * The const assertion keeps each id as a literal type, while satisfies checks the shape without
 * widening it.
 */
export const avisos = [
  {
    id: 'operacoes.resumo-rondas',
    nome: 'Resumo da noite das rondas',
    descricao: 'De manhã, quanto a viatura ficou em cada ponto base; só das rondas que o pedem.',
    destinatario: 'O cliente',
    area: 'operacoes',
    canais: ['email'],
    detalhes: { tela: 'rondas', rotulo: 'Rondas' },
  },
  {
    id: 'operacoes.escolta',
    nome: 'Acompanhamento da escolta',
    descricao: 'A passagem da escolta por cada ponto de controle, com o link para a acompanhar no mapa.',
    destinatario: 'Quem acompanha a missão ou, sem ninguém, o cliente',
    area: 'operacoes',
    canais: ['email'],
    detalhes: { tela: 'escoltas', rotulo: 'Escoltas' },
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  // Merges with the interface of the same name in that module; the key rondas must not clash with
  // another declaration's.
  interface AvisosDasSalas {
    rondas: typeof avisos
  }
}
