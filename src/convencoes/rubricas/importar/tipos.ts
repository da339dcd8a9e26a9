import type { CamposDaRubrica } from '../tabela/validarRubrica'

/** "Incide", "não incide" ou nenhuma marca, como o sistema anterior disse. */
export type MarcasDeIncidencia = Record<'cp' | 'irrf' | 'fgts', boolean | null>

export interface LinhaDeImportacao {
  origem?: string
  dados: CamposDaRubrica
  avisos?: string[]
  extra?: {
    /** O arquivo não disse o tipo: escolhe-se na prévia. */
    tipoIncerto?: boolean
    marcas?: MarcasDeIncidencia | null
    iniValid?: string | null
    usada?: boolean | null
    ultimaUtilizacao?: string | null
    naturezaDaSugestao?: string | null
    vaiAoEsocial?: boolean | null
  }
}

export type Leitura<T> = ({ ok: true; avisos: string[] } & T) | { ok: false; motivo: string }

export const LIMITE_DO_ARQUIVO = 10 * 1024 * 1024
export const LIMITE_DE_LINHAS = 1_000
