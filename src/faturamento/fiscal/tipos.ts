/** Onde o ISS é devido: no lugar do serviço, no município de quem emite ou no de quem contrata. */
export type IncidenciaDoIss = 'execucao' | 'prestador' | 'tomador'

export interface ServicoFiscal {
  id: string
  nome: string
  /** "7.10", sem zero à esquerda. */
  itemLc116?: string
  /** Seis dígitos: item, subitem e desdobro. */
  cTribNac?: string
  /** Nove dígitos. */
  nbs?: string
  descricaoPadrao?: string
  incidencia?: IncidenciaDoIss
  cIndOp?: string
  cClassTrib?: string
  /** Código do IBGE → os três dígitos que aquele município dá ao serviço. */
  cTribMunPorMunicipio?: Record<string, string>
  aConfirmar?: boolean
  /** Sem códigos: o contador é quem completa. */
  sugestao?: boolean
  ativo?: boolean
  observacao?: string
  /** Uma chave da Tabela 06 da EFD-Reinf; sem ela, decide o item da LC 116. */
  tipoServicoReinf?: string
}

export interface MunicipioFiscal {
  ibge: string
  nome: string
  uf: string
  issPct: number | null
  /** Só os itens da LC 116 cuja alíquota difere de `issPct`. */
  issPorItem?: Record<string, number>
  /** Até quando se cancela sem análise fiscal; nulo quando não se sabe. */
  prazoCancelamentoDias?: number | null
  aConfirmar?: boolean
  foraDaFaixaConfirmada?: boolean
}

export interface ConfigDoIbsCbs {
  ligado: boolean
  cbsPct: number
  ibsUfPct: number
  ibsMunPct: number
  cbsPct2027?: number
  cstPadrao: string
  cClassTribPadrao: string
  cIndOpPadrao: string
  aConfirmar: boolean
  fonte: string
}

export interface RegimeDaNota {
  id: 'presumido' | 'real' | 'simples' | 'simples-iv' | 'mei'
  rotulo: string
  /** Como a nota nacional o chama: 1 fora do Simples, 2 MEI, 3 Simples. */
  opSimpNac: 1 | 2 | 3
}

/** Só vale enquanto `assinatura` for a do item: mudou o conteúdo, confirma-se de novo. */
export interface ConfirmacaoFiscal {
  por: string
  porUid: string
  em: string
  assinatura: string
  foraDaFaixa: boolean
}

/** O documento `config/servicos_fiscais`, depois de `lerServicosFiscais`. */
export interface ServicosFiscais {
  versao: number
  servicos: ServicoFiscal[]
  municipios: MunicipioFiscal[]
  ibscbs: ConfigDoIbsCbs
  regimes: RegimeDaNota[]
  confirmacoes: Record<string, ConfirmacaoFiscal>
  /** O que a leitura corrigiu, e que só fica gravado quando alguém salva. */
  correcoesDaBase?: string[]
  baseFiscalAplicada?: number
}

/** O mesmo documento, como está guardado. */
export interface ServicosFiscaisGuardados extends Partial<Omit<ServicosFiscais, 'regimes' | 'correcoesDaBase'>> {
  alteracoes?: { por: string; porUid: string; em: string; resumo: string }[]
  atualizadoPorUid?: string
  atualizadoPorNome?: string
}
