/*
 * Declares the notice that carries an event invoice to the contractor, by e-mail and WhatsApp. It
 * is plain data, with the message template and its sample values kept together.
 */
import type { AvisoDoSistema } from '@/comunicacao/avisar/tipos'

/**
 * The exemplos follow the order of the placeholders in corpo: {{1}} is 'Ana', {{3}} is
 * 'EV-2027/0012' and {{5}} is '15/03/2027'. Adding or moving a placeholder means changing the list
 * too.
 */
export const avisos: readonly AvisoDoSistema[] = [
  {
    id: 'eventos.fatura',
    nome: 'Fatura do evento',
    descricao: 'A cobrança das noites, com o Pix e, para quem pediu, o termo de cada uma.',
    destinatario: 'O contratante dos eventos',
    area: 'eventos',
    canais: ['email', 'whatsapp'],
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
]
