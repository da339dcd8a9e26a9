import type { AvisoDoSistema } from '@/data/salas/aviso'

export const avisos: readonly AvisoDoSistema[] = [
  {
    id: 'pessoas.codigo-do-portal',
    nome: 'Código para criar a senha do portal',
    descricao: 'Os números que provam o e-mail da ficha a quem faz o primeiro acesso ao portal ou esqueceu a senha.',
    destinatario: 'O colaborador',
    area: 'pessoas',
    canais: ['email'],
    obrigatorio: true,
  },
  {
    id: 'pessoas.email-do-portal-mudou',
    nome: 'O e-mail da ficha de quem tem o portal mudou',
    descricao: 'Ao e-mail que a ficha tinha: por ele se criava a senha, e quem não pediu a mudança fica sabendo.',
    destinatario: 'O colaborador',
    area: 'pessoas',
    canais: ['email'],
    obrigatorio: true,
  },
  {
    id: 'pessoas.pedido-do-portal-vencido',
    nome: 'Pedido do portal sem resposta',
    descricao: 'O pedido de um colaborador que passou do prazo, uma vez só, nos dias úteis às 8h.',
    destinatario: 'Os administradores, onde se escolheu quem decide; senão, quem responde aos pedidos',
    area: 'pessoas',
    canais: ['email'],
    detalhes: { tela: 'portal-pedidos', rotulo: 'Pedidos do portal' },
  },
]
