import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import type { Mes } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'
import { ehVerbaDaFolha, VERBAS_DA_FOLHA } from '@/folha/verbas'

export const TIPOS_DE_RUBRICA: Readonly<Record<string, string>> = {
  1: 'Vencimento',
  2: 'Desconto',
  3: 'Informativa',
  4: 'Informativa dedutora',
}

export interface DadosDaRubrica {
  codRubr: string
  ideTabRubr: string
  dscRubr?: string
  /** Vazia, a rubrica fica pendente: não vai ao governo. */
  natRubr?: string
  tpRubr?: string
  codIncCP?: string
  codIncIRRF?: string
  codIncFGTS?: string
  observacao?: string | null
  /** A verba do sistema que sai no contracheque com esta rubrica. */
  verba?: string | null
}

export type SituacaoNoGoverno = 'nunca_enviada' | 'enviada' | 'aceita' | 'alterada_depois' | 'rejeitada'

/** Uma linha de tipo "rubrica" em `esocial_tabelas`. Só o servidor a grava. */
export interface RubricaDaEmpresa extends ComPassado {
  id: string
  tipo: string
  empresaId: string
  codigo: string
  iniValid: Mes
  fimValid?: Mes | null
  dados: DadosDaRubrica
  verbaDesde?: string
  periodosDaVerba?: { verba: string; desde?: string; ate: string }[]
  ligadaPeloSistema?: { em: string }
  origemDaLinha?: { tipo: 'padrao' | 'manual' | 'planilha' | 'xml' | 'alterdata'; arquivo?: string }
  /** A natureza sugerida pelo nome, aceita na importação. */
  naturezaDaSugestao?: string
  conferidaEm?: string
  desativada?: { em: string; por: string; motivo: string }
  usoNoSistemaAnterior?: { usada: boolean; arquivo: string }
  noGoverno?: SituacaoNoGoverno
  /** Onde `noGoverno` foi apurada; sem isto, vale em qualquer ambiente. */
  ambiente?: AmbienteDoEsocial
}

export const rubricaValeNaCompetencia = (
  { iniValid, fimValid }: Pick<RubricaDaEmpresa, 'iniValid' | 'fimValid'>,
  competencia: Mes,
): boolean => iniValid <= competencia && (!fimValid || fimValid >= competencia)

/** O que o ensaio aceitou não foi aceito pela produção. */
export const situacaoNoGoverno = (linha: RubricaDaEmpresa, ambiente?: AmbienteDoEsocial): SituacaoNoGoverno =>
  (ambiente && linha.ambiente && linha.ambiente !== ambiente ? null : linha.noGoverno) ?? 'nunca_enviada'

export const estaNoGoverno = (situacao: SituacaoNoGoverno | undefined): boolean =>
  situacao === 'aceita' || situacao === 'alterada_depois'

export const nomeDaVerba = (verba: string): string => (ehVerbaDaFolha(verba) ? VERBAS_DA_FOLHA[verba].rotulo : verba)

export const codigoENome = ({ codigo, dscRubr }: { codigo: string; dscRubr?: string }): string =>
  `${codigo} — ${dscRubr ?? ''}`

export const rotuloDaRubrica = ({ codigo, dados }: RubricaDaEmpresa): string =>
  codigoENome({ codigo, dscRubr: dados.dscRubr })

export const soRubricas = (linhas: readonly RubricaDaEmpresa[]): RubricaDaEmpresa[] =>
  linhas.filter(({ tipo }) => tipo === 'rubrica')

export const rubricaDaVerba = (linhas: readonly RubricaDaEmpresa[], verba: string): RubricaDaEmpresa | undefined =>
  linhas.find(linha => linha.tipo === 'rubrica' && !linha.fimValid && linha.dados.verba === verba)
