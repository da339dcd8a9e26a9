/**
 * Holds the table of absence reasons, with the status and group of each, and the lookup by id. The
 * lookup falls back to an entry of the table instead of returning undefined, so the caller can
 * read the status without a check.
 */
export interface MotivoDeAusencia {
  id: string
  rotulo: string
  /** "Falta" desconta; "Atestado" abona. */
  status: 'Falta' | 'Atestado'
  grupo: 'saude' | 'lei' | 'falta' | 'outro'
}

/** O último responde por qualquer motivo que a tabela não tenha. */
export const MOTIVOS_DE_AUSENCIA: readonly MotivoDeAusencia[] = [
  { id: 'atestado', rotulo: 'Atestado médico', status: 'Atestado', grupo: 'saude' },
  { id: 'atestado-odontologico', rotulo: 'Atestado odontológico', status: 'Atestado', grupo: 'saude' },
  { id: 'acidente-trabalho', rotulo: 'Acidente de trabalho', status: 'Atestado', grupo: 'saude' },
  { id: 'licenca', rotulo: 'Licença', status: 'Atestado', grupo: 'lei' },
  { id: 'falta', rotulo: 'Falta sem justificativa', status: 'Falta', grupo: 'falta' },
  { id: 'suspensao', rotulo: 'Suspensão disciplinar', status: 'Falta', grupo: 'falta' },
  { id: 'ferias', rotulo: 'Férias', status: 'Atestado', grupo: 'outro' },
  { id: 'folga', rotulo: 'Folga concedida', status: 'Atestado', grupo: 'outro' },
  { id: 'outro', rotulo: 'Outro motivo (abonado)', status: 'Atestado', grupo: 'outro' },
]

/**
 * A null id, or one not in the table, gives 'outro', whose status is 'Atestado', so it does not
 * discount. A new reason must go before that entry, or it becomes the fallback itself.
 */
export const motivoDaAusencia = (id: string | null | undefined): MotivoDeAusencia =>
  MOTIVOS_DE_AUSENCIA.find(motivo => motivo.id === id) ?? MOTIVOS_DE_AUSENCIA.at(-1)!
