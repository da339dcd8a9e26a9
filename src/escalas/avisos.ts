/*
 * Declares the notices this area offers as literal data and adds their type to the shared
 * `AvisosDasSalas` interface.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * `satisfies` checks the shape while `as const` keeps each string as its literal type.
 */
export const avisos = [
  {
    id: 'operacoes.vagas-de-amanha',
    nome: 'Vagas de amanhã',
    descricao: 'Os postos que ficam com vaga aberta no dia seguinte, todo dia às 18:00.',
    destinatario: 'Quem cobre a escala',
    area: 'operacoes',
    canais: ['email'],
    destinos: { onde: 'Agenda da Escala', lista: { doc: 'escalas', campo: 'emailDoResumo' } },
    detalhes: { tela: 'agenda-escala', rotulo: 'Agenda da Escala' },
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    escalas: typeof avisos
  }
}
