/*
 * Declares the messages this area sends to the client, with the screen each one points to, and
 * registers their type with the shared notice module. The list is kept literal by "as const" and
 * checked against AvisoDoSistema by "satisfies", so ids stay exact strings.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { CHAVE_DA_REGUA_NO_WHATSAPP } from './cobrar/regua'

/**
 * Spread first in the entries, so a later field wins: the automatic reminder replaces canais with
 * e-mail and WhatsApp.
 */
const AO_CLIENTE = { destinatario: 'O cliente', area: 'faturamento', canais: ['email'] } as const

/**
 * The exemplos fill the placeholders of corpo in order: {{1}} is 'Edifício Aurora', {{2}} 'fatura
 * 1234', {{3}} 'R$ 1.500,00' and {{4}} '10/03/2026'.
 */
export const avisos = [
  {
    ...AO_CLIENTE,
    id: 'financeiro.fatura-cliente',
    nome: 'Fatura',
    descricao: 'A fatura, ou a cobrança que junta várias, que alguém manda ao cliente.',
    detalhes: { tela: 'faturas', rotulo: 'Contas a Receber' },
  },
  {
    ...AO_CLIENTE,
    id: 'financeiro.cobranca-regua',
    nome: 'Cobrança automática',
    descricao: 'Os lembretes da régua, antes e depois do vencimento.',
    detalhes: { tela: 'faturas', rotulo: 'Contas a Receber' },
    interruptor: { doc: 'dp', campo: 'cobrancaAutomatica.ativo', desligadoSemEle: true },
    canais: ['email', 'whatsapp'],
    chaveWhatsapp: CHAVE_DA_REGUA_NO_WHATSAPP,
    modeloWhatsapp: {
      nome: 'cobranca_fatura',
      categoria: 'UTILITY',
      corpo:
        'Olá, {{1}}. A {{2}}, no valor de {{3}}, tem vencimento em {{4}}. Se o pagamento já foi feito, desconsidere esta mensagem.',
      exemplos: ['Edifício Aurora', 'fatura 1234', 'R$ 1.500,00', '10/03/2026'],
    },
  },
  {
    ...AO_CLIENTE,
    id: 'financeiro.medicao',
    nome: 'Medição para atesto',
    descricao: 'O link em que o cliente confere os turnos e atesta a medição.',
    detalhes: { tela: 'medicoes', rotulo: 'Medições' },
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Interface merging, with no effect at run time.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    faturamento: typeof avisos
  }
}
