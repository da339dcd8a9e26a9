import type { AvisoDoSistema } from '@/comunicacao/avisar/tipos'

export const avisos: readonly AvisoDoSistema[] = [
  {
    id: 'operacoes.escolta',
    nome: 'Acompanhamento da escolta',
    descricao: 'A passagem da escolta por cada ponto de controle, com o link para a acompanhar no mapa.',
    destinatario: 'Quem acompanha a missão ou, sem ninguém, o cliente',
    area: 'operacoes',
    canais: ['email'],
    detalhes: { tela: 'escoltas', rotulo: 'Escoltas' },
  },
]
