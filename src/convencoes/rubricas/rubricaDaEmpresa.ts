import type { Mes } from '@/data/calendario/dias'

export interface DadosDaRubrica {
  codRubr: string
  ideTabRubr: string
  dscRubr?: string
  natRubr?: string
  /** "1" vencimento, "2" desconto, "3" e "4" informativas. */
  tpRubr?: string
  codIncCP?: string
  codIncIRRF?: string
  codIncFGTS?: string
  /** A verba do sistema que sai no contracheque com esta rubrica. */
  verba?: string | null
}

/** Uma linha de tipo "rubrica" em `esocial_tabelas`. */
export interface RubricaDaEmpresa {
  id: string
  tipo: string
  empresaId: string
  codigo: string
  iniValid: Mes
  fimValid?: Mes | null
  dados: DadosDaRubrica
  verbaDesde?: string
  periodosDaVerba?: { verba: string; desde?: string; ate: string }[]
  desativada?: { em: string; por: string; motivo: string }
}

export const rubricaValeNaCompetencia = (
  { iniValid, fimValid }: Pick<RubricaDaEmpresa, 'iniValid' | 'fimValid'>,
  competencia: Mes,
): boolean => iniValid <= competencia && (!fimValid || fimValid >= competencia)
