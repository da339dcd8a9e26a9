import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'

/** Pelo motivo de uma carta não ter saído: agora não sairia nenhuma outra da empresa. Quem manda muitas para aqui. */
export const nenhumaSaiAgora = (motivo: string | undefined): boolean => motivo === MOTIVOS_DO_CORREIO['sem-resposta']

/** Pelo motivo de uma carta não ter saído: repetida mais tarde, tal como está, ela ainda pode sair. */
export const podeIrMaisTarde = (motivo: string | undefined): boolean =>
  nenhumaSaiAgora(motivo) || motivo === MOTIVOS_DO_CORREIO.adiada
