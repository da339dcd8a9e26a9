/*
 * Declares the notices the events area can send, each with its recipient, channels and the screen
 * where its details live, and adds their type to the shared AvisosDasSalas interface. The list is
 * plain data with no sending logic. Its const assertion keeps ids and channels as literal types,
 * while satisfies checks each entry against AvisoDoSistema without widening them.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * Entries that list 'whatsapp' among their channels also carry a chaveWhatsapp and a
 * modeloWhatsapp. In a template, exemplos follows the numbering of the placeholders in corpo: the
 * invoice has five of each, so {{4}} is shown as R$ 4.200,00 and {{5}} as 15/03/2027. Adding or
 * reordering a placeholder means changing exemplos in the same way.
 */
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
  {
    id: 'eventos.fatura',
    nome: 'Fatura do evento',
    descricao: 'A cobrança das noites, com o Pix e, para quem pediu, o termo de cada uma.',
    destinatario: 'O contratante dos eventos',
    area: 'eventos',
    canais: ['email', 'whatsapp'],
    obrigatorio: 'email',
    detalhes: { tela: 'eventos-financeiro', rotulo: 'Financeiro dos Eventos' },
    chaveWhatsapp: 'eventos_fatura',
    modeloWhatsapp: {
      nome: 'evento_fatura',
      categoria: 'UTILITY',
      corpo:
        'Olá, {{1}}! {{2}} emitiu a fatura {{3}}, de {{4}}, com vencimento em {{5}}. Veja e pague pelo botão abaixo.',
      exemplos: ['Ana', 'Alfa Eventos', 'EV-2027/0012', 'R$ 4.200,00', '15/03/2027'],
      botao: { texto: 'Abrir a fatura', endereco: '/fatura-evento/', exemplo: 'alfa/123/a1b2c3' },
    },
  },
  {
    id: 'eventos.relatorio',
    nome: 'Relatório da noite',
    descricao: 'O link do relatório que a coordenação fecha no fim do evento.',
    destinatario: 'O contratante dos eventos',
    area: 'eventos',
    canais: ['email', 'whatsapp'],
    detalhes: { tela: 'eventos-campo-relatorio', rotulo: 'Relatório da noite' },
    chaveWhatsapp: 'eventos_relatorio',
    modeloWhatsapp: {
      nome: 'evento_relatorio',
      categoria: 'UTILITY',
      corpo: 'Olá, {{1}}! {{2}} enviou o relatório da noite de {{3}} em {{4}}. Abra pelo botão abaixo.',
      exemplos: ['Ana', 'Alfa Eventos', '15/03/2027', 'Clube Atlântico'],
      botao: { texto: 'Abrir o relatório', endereco: '/relatorio-noite/', exemplo: 'alfa/123/a1b2c3' },
    },
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Declaration merging: it adds a property to an interface owned by another module and produces
 * nothing at run time. The path has to match that module's, or the interface extended would be a
 * different one.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    /**
     * Taken from the constant itself, so a notice added to or removed from the list changes this
     * type with no second edit.
     */
    eventos: typeof avisos
  }
}
