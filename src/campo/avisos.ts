/*
 * Declares the notices that field work can send, as constant data, and adds their exact type to
 * the shared notice registry. Each entry says who receives it and by which channel, and most also
 * name the screen that holds the details.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * Spread first in the three client notices, so a field written in the entry itself would win over
 * the shared one.
 */
const AO_CLIENTE = { destinatario: 'O cliente', area: 'operacoes', canais: ['email'] } as const

/**
 * `as const` keeps each id as a literal type, while `satisfies` checks the shape without widening
 * it.
 */
export const avisos = [
  {
    id: 'operacoes.checklist-critico',
    nome: 'Item crítico em checklist',
    descricao: 'Um item crítico que falhou, na hora em que o checklist chega.',
    destinatario: 'Administradores e Operacional que cuidam do posto',
    area: 'operacoes',
    canais: ['email'],
    destinos: { onde: 'todos os Administradores e o Operacional' },
    detalhes: { tela: 'tarefas', rotulo: 'Checklists' },
  },
  {
    ...AO_CLIENTE,
    id: 'operacoes.relatorio-checklist',
    nome: 'Relatório do checklist',
    descricao: 'O link do relatório de um checklist feito no posto do cliente.',
    detalhes: { tela: 'tarefas', rotulo: 'Checklists' },
  },
  {
    ...AO_CLIENTE,
    id: 'operacoes.relatorio-visita',
    nome: 'Relatório da visita',
    descricao: 'O relatório da visita do supervisor ao posto do cliente, com o link para o abrir.',
    detalhes: { tela: 'visitas', rotulo: 'Visitas / Rotas' },
  },
  {
    ...AO_CLIENTE,
    id: 'operacoes.codigo-do-relatorio',
    nome: 'Código para abrir um relatório',
    descricao: 'Os números que provam o e-mail de quem abre o relatório de um checklist ou de uma visita.',
    provaOEndereco: true,
    noLimiteDoDia: 'fora',
    obrigatorio: true,
  },
  {
    id: 'operacoes.rota-decidida',
    nome: 'Encerramento de rota decidido',
    descricao: 'A resposta da base a quem pediu para encerrar uma rota de visitas que não ficou completa.',
    destinatario: 'O supervisor da rota',
    area: 'operacoes',
    canais: ['email'],
    detalhes: { tela: 'visitas', rotulo: 'Visitas / Rotas' },
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  // Interface merging adds the `campo` key beside whatever other modules declare; the type follows
  // the array, so a new notice needs no second edit.
  interface AvisosDasSalas {
    campo: typeof avisos
  }
}
