/*
 * Declares the finance questions: starting cash balance, payment approval, petty cash and the
 * billing contacts of each client. The contacts point at the client list answered in another area,
 * so that list needs items before this one can be filled.
 */
import type { PerguntaDaArea } from '../tipos'
import { campo } from './construtores'

/**
 * Money limits are in cents: 10_000_000_000 / 100 = 100 million reais.
 */
const CEM_MILHOES_DE_REAIS = 10_000_000_000

/**
 * The balance may be negative, the petty cash amounts may not. 'identidade' is the client alone,
 * so a second sheet row for the same client is a repeat even with other e-mails.
 */
export const perguntasDoFinanceiro: readonly PerguntaDaArea[] = [
  {
    id: 'saldo',
    titulo: 'Saldo de que parte o fluxo de caixa',
    forma: 'unica',
    campos: [
      campo('valor', 'Saldo do grupo', 'dinheiro', {
        obrigatorio: true,
        entre: [-CEM_MILHOES_DE_REAIS, CEM_MILHOES_DE_REAIS],
        dica: 'A soma das contas. Os dados bancários nunca são pedidos aqui.',
      }),
      campo('dia', 'Em que dia', 'data', { obrigatorio: true }),
    ],
  },
  {
    id: 'pagamentos',
    titulo: 'Aprovação dos pagamentos',
    forma: 'unica',
    campos: [
      campo('outraPessoaAprova', 'Quem lança uma conta precisa que outra pessoa a aprove?', 'simNao', {
        obrigatorio: true,
        largo: true,
      }),
    ],
  },
  {
    id: 'caixinha',
    titulo: 'Caixinha',
    forma: 'unica',
    campos: [
      campo('teto', 'Teto da gaveta', 'dinheiro', { entre: [0, CEM_MILHOES_DE_REAIS], dica: 'Zero: sem teto.' }),
      campo('diferenca', 'Diferença aceita sem aprovação', 'dinheiro', { entre: [0, CEM_MILHOES_DE_REAIS] }),
    ],
  },
  {
    id: 'cobranca',
    titulo: 'Quem recebe as cobranças em cada cliente',
    forma: 'lista',
    item: { maximo: 1_000, tituloDoItem: 'emails', identidade: ['cliente'], opcional: true },
    campos: [
      campo('cliente', 'Cliente', 'itemDaLista', {
        obrigatorio: true,
        lista: 'clientes',
        dica: 'Os clientes são respondidos na área Operação.',
      }),
      campo('emails', 'E-mails do financeiro do cliente', 'emails', {
        obrigatorio: true,
        largo: true,
        naPlanilha: ['E-mail', 'E-mails'],
      }),
    ],
  },
]
