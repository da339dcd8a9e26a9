/** O que se diz de um dia de uma pessoa. */
export type SituacaoDoDia =
  'presente' | 'atraso' | 'falta' | 'atestado' | 'abono' | 'folga' | 'extra' | 'externo' | 'neutro'

export const ROTULOS_DAS_SITUACOES: Readonly<Record<SituacaoDoDia, string>> = {
  presente: 'Presente',
  atraso: 'Atraso',
  falta: 'Falta',
  atestado: 'Atestado',
  abono: 'Abono',
  folga: 'Folga',
  extra: 'Extra',
  externo: 'Registro externo',
  neutro: 'Sem apuração',
}
