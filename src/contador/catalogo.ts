/*
 * Holds the title, one-line description and menu group of the accountant's screens, and derives
 * from that table the type of valid screen keys, a runtime check and the address builder. A screen
 * added to the table is thereby accepted by all three. The order of the entries matters, since the
 * menu follows it.
 */
import { BASE_LEGAL_DO_DE_PARA } from './valores/dePara'

export interface TelaDoCatalogo {
  titulo: string
  frase: string
  /** A seção do menu da área. */
  grupo: string
  /**
   * Optional link to the legal source of a screen; in this table the chart of accounts is the one
   * that has it.
   */
  baseLegal?: { url: string; texto: string }
}

/**
 * Screens belong to the same section by sharing this exact string, so a section is renamed here in
 * one place.
 */
const DIA_A_DIA = 'Dia a dia'
const VALORES = 'Valores'
const O_MES = 'O mês'
const APOIO = 'Apoio'

/** As telas da área do contador, na ordem do menu. */
export const catalogoDasTelas = {
  painel: { grupo: DIA_A_DIA, titulo: 'Painel', frase: 'O que pede a sua atenção nesta empresa.' },
  'primeiros-passos': {
    grupo: DIA_A_DIA,
    titulo: 'Primeiros passos',
    frase: 'O caminho até a empresa ficar com os valores conferidos por você.',
  },
  solicitacoes: { grupo: DIA_A_DIA, titulo: 'Solicitações', frase: 'Os pedidos de ajuste da equipe do cliente.' },
  publicacoes: {
    grupo: DIA_A_DIA,
    titulo: 'Publicações e impacto',
    frase: 'Os rascunhos, o que cada publicação muda e as divergências.',
  },
  atualizacoes: {
    grupo: DIA_A_DIA,
    titulo: 'Atualizações da legislação',
    frase: 'As mudanças da lei que esperam a sua decisão.',
  },
  'linha-de-base': {
    grupo: VALORES,
    titulo: 'Linha de base',
    frase: 'Confira o que o sistema já usa e mande ao administrador aprovar.',
  },
  empresas: { grupo: VALORES, titulo: 'Empresa', frase: 'O regime, o CNAE e as inscrições da empresa.' },
  tributos: { grupo: VALORES, titulo: 'Tributos', frase: 'As alíquotas que entram nas notas e nas propostas.' },
  retencoes: { grupo: VALORES, titulo: 'Retenções', frase: 'O que o tomador retém das notas desta empresa.' },
  servicos: { grupo: VALORES, titulo: 'Serviços', frase: 'O que vale só para um tipo de serviço.' },
  folha: { grupo: VALORES, titulo: 'Folha', frase: 'O enquadramento que decide os encargos da folha.' },
  contratos: { grupo: VALORES, titulo: 'Contratos', frase: 'As exceções que valem só para um contrato.' },
  contas: {
    grupo: VALORES,
    titulo: 'Plano de contas',
    frase: 'A conta contábil de cada categoria do financeiro.',
    baseLegal: { url: 'http://sped.rfb.gov.br/', texto: BASE_LEGAL_DO_DE_PARA },
  },
  agenda: { grupo: O_MES, titulo: 'Agenda', frase: 'As obrigações da empresa e os prazos de cada uma.' },
  fechamento: { grupo: O_MES, titulo: 'Fechamento do mês', frase: 'O que falta para fechar a competência.' },
  exportacoes: { grupo: O_MES, titulo: 'Exportações', frase: 'Os lotes de lançamentos para o sistema do escritório.' },
  consultas: { grupo: O_MES, titulo: 'Consultas', frase: 'As faturas, as contas a pagar e a folha de um mês.' },
  historico: { grupo: APOIO, titulo: 'Histórico', frase: 'Quem mudou o quê nesta empresa, e quando.' },
  ajuda: { grupo: APOIO, titulo: 'Ajuda', frase: 'A quem recorrer, e o que quer dizer cada sigla.' },
} satisfies Record<string, TelaDoCatalogo>

/**
 * A union of the literal keys. This works because the table uses `satisfies`; annotating it as
 * Record<string, TelaDoCatalogo> would widen the type to string, and a misspelt screen would
 * compile.
 */
export type ChaveDaTela = keyof typeof catalogoDasTelas

/**
 * Narrows a free string, such as a piece of an address, to a screen key. Object.hasOwn ignores
 * inherited names, so "toString" gives false, where the `in` operator would give true.
 */
export const ehChaveDaTela = (chave: string): chave is ChaveDaTela => Object.hasOwn(catalogoDasTelas, chave)

/** `empresa` vai em todo endereço; os parâmetros vazios ficam de fora. */
export function enderecoDaTela(tela: ChaveDaTela, parametros: Record<string, string | undefined> = {}): string {
  // Both undefined and the empty string are dropped, and URLSearchParams escapes what remains.
  // Callers can therefore pass optional filters without testing them first. This function doesn't
  // add `empresa` by itself; it must come in `parametros`.
  const busca = new URLSearchParams(
    Object.entries(parametros).flatMap(([nome, valor]) => (valor ? [[nome, valor]] : [])),
  )
  // The question mark appears when at least one parameter is left: ('consultas', { empresa: 'a1',
  // aba: '' }) gives /contador/consultas?empresa=a1, and with no parameters the result is
  // /contador/consultas.
  return `/contador/${tela}${busca.size ? `?${busca}` : ''}`
}
