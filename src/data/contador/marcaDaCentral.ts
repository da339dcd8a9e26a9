/*
 * Turns the raw mark of the organisation into a complete one, whatever its state.
 * lerMarcaDaCentral fills each missing or malformed part with false, null or zero, and
 * situacaoDaCentral sums the result up in one of three situations.
 */
import { comoMapa } from '@nuvem/comum/valores'

const MOTIVOS = [
  'ativada',
  'linha-de-base',
  'desligada',
  'religada',
  'trava-religada',
  'religada-com-divergencia',
] as const

/** O campo `centralContador` do registro do ambiente. Só o servidor o grava. */
export interface MarcaDaCentral {
  acesso: boolean
  trava: boolean
  ativadaEm: string | null
  linhaDeBaseEm: string | null
  sequencia: number
  desde: string | null
  motivo: (typeof MOTIVOS)[number] | null
}

const texto = (valor: unknown): string | null => (typeof valor === 'string' && valor) || null

export function lerMarcaDaCentral(crua: unknown): MarcaDaCentral {
  const marca = comoMapa(crua)
  // Must end as a whole number from zero up: 2.9 becomes 2, while -1 or a text that is not a
  // number becomes 0.
  const sequencia = Number(marca.sequencia)
  return {
    acesso: marca.acesso === true,
    trava: marca.trava === true,
    ativadaEm: texto(marca.ativadaEm),
    linhaDeBaseEm: texto(marca.linhaDeBaseEm),
    sequencia: Number.isFinite(sequencia) && sequencia > 0 ? Math.floor(sequencia) : 0,
    desde: texto(marca.desde),
    motivo: MOTIVOS.find(motivo => motivo === marca.motivo) ?? null,
  }
}

export type SituacaoDaCentral = 'ligada' | 'desligada' | 'semCentral'

export function situacaoDaCentral(crua: unknown): SituacaoDaCentral {
  const { acesso, ativadaEm, linhaDeBaseEm } = lerMarcaDaCentral(crua)
  // Without access, either date proves the Central existed here, which separates 'desligada' from
  // 'semCentral'. The trava flag plays no part.
  return acesso ? 'ligada' : ativadaEm || linhaDeBaseEm ? 'desligada' : 'semCentral'
}
