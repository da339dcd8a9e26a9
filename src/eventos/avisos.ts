import type { AvisoDoSistema } from '@/comunicacao/avisar/tipos'

export const avisos: readonly AvisoDoSistema[] = [
  {
    id: 'eventos.convite',
    nome: 'Convite de trabalho',
    descricao: 'O convite de um evento, com o link em que a pessoa responde.',
    destinatario: 'Quem está na equipe do evento',
    area: 'eventos',
    canais: ['email'],
    detalhes: { tela: 'eventos-mensagens', rotulo: 'Cargos & Mensagens' },
  },
]
