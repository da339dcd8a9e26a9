/*
 * Catalogue of the e-mail notices of the finance area, with who receives each, the screen with the
 * details and the switch that turns it on. The module declaration at the end adds the catalogue's
 * type to the shared interface.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { DOCUMENTO_DOS_ALERTAS } from './alertas/outrosAlertas'

/**
 * `satisfies` checks the shape without widening it, so the ids stay literal in `typeof avisos`; a
 * plain annotation would lose them. `interruptor.campo` is a dotted path inside the document.
 */
export const avisos = [
  {
    id: 'financeiro.reserva-de-caixa',
    nome: 'Caixa abaixo da reserva',
    descricao: 'A projeção dos próximos 30 dias fura a reserva de caixa.',
    destinatario: 'Quem cuida do caixa',
    area: 'financeiro',
    canais: ['email'],
    destinos: { onde: 'Fluxo de caixa' },
    detalhes: { tela: 'tesouraria', rotulo: 'Fluxo de caixa' },
    interruptor: { doc: DOCUMENTO_DOS_ALERTAS, campo: 'reservaDeCaixa.ativo' },
  },
  {
    // Cada pessoa recebe só as contas que alcança: a lista de quem recebe é a do próprio alerta.
    id: 'financeiro.conciliacao-atrasada',
    nome: 'Conciliação bancária atrasada',
    descricao: 'As contas cujo extrato ainda não foi importado.',
    destinatario: 'Quem está marcado nos Alertas do Financeiro',
    area: 'financeiro',
    canais: ['email'],
    detalhes: { tela: 'alertas-financeiro', rotulo: 'Alertas do Financeiro' },
    interruptor: { doc: DOCUMENTO_DOS_ALERTAS, campo: 'conciliacao.ativo' },
  },
  {
    id: 'financeiro.relatorio',
    nome: 'Relatório financeiro',
    descricao: 'O PDF de um relatório que alguém manda por e-mail.',
    destinatario: 'Quem for escolhido ao enviar',
    area: 'financeiro',
    canais: ['email'],
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Merges with the interface declared there. It exists only for the type checker and adds nothing
 * at run time.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    financeiro: typeof avisos
  }
}
