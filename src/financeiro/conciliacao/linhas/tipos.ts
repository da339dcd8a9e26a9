import type { Dia, Mes } from '@/data/calendario/dias'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import type { Candidato } from '../casar/agendaDeTitulos'
import type { BaixaAConfirmar } from '../casar/baixasDaLinha'
import type { TituloParaCombinar } from '../casar/combinacoes'
import type { Recado } from '../casar/jaNosLivros'
import type { LinhaDoExtrato } from '../casar/tipos'
import type { SugestaoDeCategoria } from '../extratos/categorizacaoAuto'
import type { DocumentoDoMemo } from './memo'

export type SituacaoNaTela = 'conciliada' | 'ignorada' | 'exata' | 'sugestoes' | 'sem'

export interface FuncionarioDaLinha {
  id: string
  nome: string
  /** De quem mudou de nome, todos: uma conta a pagar dela pode trazer qualquer um. Nenhuma tela os mostra. */
  nomes?: readonly string[]
  /** Só quando o banco o escreve. */
  cpfDigitos?: string
  /** Quem tinha o mesmo a receber, e de quem o texto cortado diz o mesmo. */
  ou?: readonly FuncionarioDaLinha[]
}

export interface Razao {
  texto: string
  forte: boolean
}

export interface ParteDaFolha {
  titulo: TituloParaCombinar
  competencia: Mes
  texto: string
  saldoDepoisCentavos: number
  distanciaDias: number
  razoes: Razao[]
}

/** O que a linha diz por si, sem olhar título nenhum. */
export interface LinhaLida {
  fitid: string
  /** Só a de uma conciliação salva tem lote. */
  transacao: LinhaDoExtrato & { loteId?: string }
  data: Dia
  valorCentavos: number
  memo: string
  favorecido: string
  documento: DocumentoDoMemo | null
  documentoDigitos: string | null
  funcionario: FuncionarioDaLinha | null
}

export interface LinhaNaTela extends LinhaLida {
  candidatos: readonly Candidato[]
  sugestaoUnica: Candidato | null
  /** Baixas lançadas à mão, que a linha só precisa confirmar. */
  aConfirmar: readonly BaixaAConfirmar[]
  /** Do mesmo valor, mas de outro que não quem a linha nomeia: propõem-se no fim. */
  aConfirmarDeOutros: readonly BaixaAConfirmar[]
  folha: readonly ParteDaFolha[]
  contaCitada: ContaFinanceira | null
  transferencia: Transferencia | null
  recados: readonly Recado[]
  categoriaSugerida: (SugestaoDeCategoria & { nome: string }) | null
  categoriaSugeridaId: string | null
  alerta: LinhaDoExtrato['alerta'] | null
  situacao: SituacaoNaTela
  motivoDaEscolha: 'parecidos' | 'folha' | 'transferencia' | null
  feitoTexto: string | null
  sugestaoTexto: string
}

/**
 * O que se fez nesta tela num arquivo sem conciliação salva: vale antes de os títulos chegarem. Vai pela chave de prova,
 * pois a linha muda de identificador ao ser ignorada.
 */
export type ResolvidasAqui = ReadonlyMap<string, 'conciliada' | 'ignorada' | 'pendente'>

export const estaFeita = ({ situacao }: LinhaNaTela): boolean => situacao === 'conciliada' || situacao === 'ignorada'

export const descricaoDaLinha = ({ memo, transacao }: LinhaLida): string => memo || transacao.tipo
