/*
 * Builds the cover sheet of the accountant's package as rows of three text columns. The month, the
 * company and the fixed notes on format come first, then one row per file and finally the
 * pendencies. Files and notices must be ready beforehand, because their row counts and texts are
 * copied from here on.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { AvisoDoFechamento } from '../checklistDoFechamento'
import type { LinhaDoPacote } from './linhasDosTitulos'

export interface ArquivoDoPacote {
  nome: string
  titulo: string
  linhas: LinhaDoPacote[]
}

interface Capa {
  competencia: Mes
  fechada: boolean
  empresaNome?: string
  /**
   * Shown as the detail of the company row. Without a company name it also changes that row from
   * the whole group to a part of it.
   */
  recorte?: string
  hoje: Dia
  geradoPor?: string
  arquivos: readonly ArquivoDoPacote[]
  /**
   * When empty, one row saying 'nenhuma' is written, so the section is present either way.
   */
  avisos: readonly AvisoDoFechamento[]
}

/**
 * Gives each row the same three keys, with an empty detail when there is none.
 */
const item = (Item: string, Situacao: string, Detalhe = ''): LinhaDoPacote => ({ Item, Situacao, Detalhe })

export const leiameDoPacote = ({
  competencia,
  fechada,
  empresaNome,
  recorte,
  hoje,
  geradoPor,
  arquivos,
  avisos,
}: Capa) => [
  item(
    'Competencia',
    mesBr(competencia),
    fechada ? 'FECHADA — os numeros nao mudam mais' : 'ABERTA — os numeros ainda podem mudar',
  ),
  item('Empresa', empresaNome || (recorte ? 'uma parte do grupo' : 'todas as empresas do grupo'), recorte),
  item('Gerado em', diaBr(hoje), geradoPor ? `por ${geradoPor}` : ''),
  item(
    'Formato',
    'generico',
    'Nao e layout de importacao de nenhum sistema contabil. Uma coluna por informacao, para o escritorio mapear UMA vez. Valores em reais com virgula decimal; arquivo em UTF-8 com BOM.',
  ),
  item(
    'Regime dos numeros',
    'competencia e caixa, separados',
    'Receitas e despesas estao na competencia do servico; as baixas estao no mes em que o dinheiro andou. A retencao na fonte NAO e despesa: e credito a compensar.',
  ),
  ...arquivos.map(({ nome, titulo, linhas }) => item(`Arquivo ${nome}`, `${linhas.length} linha(s)`, titulo)),
  ...(avisos.length
    ? avisos.map(({ gravidade, texto, acao }) =>
        item(gravidade === 'impeditivo' ? 'PENDENCIA' : 'Atencao', texto, acao),
      )
    : [item('Pendencias', 'nenhuma', 'O checklist do mes passou limpo.')]),
]
