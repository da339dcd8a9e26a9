/*
 * Declares the morning e-mail that tells the client about the base points, and exports its id so
 * other code need not repeat the string.
 */
import type { AvisoDoSistema } from '@/comunicacao/avisar/tipos'

export const RESUMO_DAS_RONDAS = 'operacoes.resumo-rondas'

export const avisos: readonly AvisoDoSistema[] = [
  {
    id: RESUMO_DAS_RONDAS,
    nome: 'Resumo da noite das rondas',
    descricao: 'De manhã, quanto a viatura ficou em cada ponto base; só das rondas que o pedem.',
    destinatario: 'O cliente',
    area: 'operacoes',
    canais: ['email'],
    detalhes: { tela: 'rondas', rotulo: 'Rondas' },
  },
]
