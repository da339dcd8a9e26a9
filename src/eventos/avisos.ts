import type { AvisoDoSistema } from '@/data/salas/aviso'

export const avisos = [
  {
    id: 'eventos.convite',
    nome: 'Convite de trabalho',
    descricao: 'O convite de um evento, com o link em que a pessoa responde.',
    destinatario: 'Quem está na equipe do evento',
    area: 'eventos',
    canais: ['email'],
    detalhes: { tela: 'eventos-mensagens', rotulo: 'Cargos & Mensagens' },
  },
  {
    id: 'eventos.cadastro',
    nome: 'Cadastro concluído',
    descricao: 'Diz a quem se cadastrou pelo link que já pode ser escalado.',
    destinatario: 'Quem se cadastrou e deu um e-mail',
    area: 'eventos',
    canais: ['email'],
    detalhes: { tela: 'eventos-mensagens', rotulo: 'Cargos & Mensagens' },
  },
  {
    id: 'eventos.termo',
    nome: 'Termo assinado',
    descricao: 'Confirma à casa o termo que ela assinou, com quantas pessoas conferiu.',
    destinatario: 'O contratante dos eventos',
    area: 'eventos',
    canais: ['email'],
    detalhes: { tela: 'eventos-mensagens', rotulo: 'Cargos & Mensagens' },
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    eventos: typeof avisos
  }
}
