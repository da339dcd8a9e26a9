import type { AvisoDoSistema } from '@/comunicacao/avisar/tipos'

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
]
