const PREFIXO = 'PAT-'
const FORMA = /^PAT-0*(\d{1,9})$/i

/** Os números anteriores aos da casa, trazidos de outra etiquetagem, não contam. */
export const sequenciaDoNumero = (patrimonio: string | undefined): number =>
  Number(FORMA.exec(patrimonio ?? '')?.[1] ?? 0)

export const numeroDoBem = (sequencia: number): string => PREFIXO + String(sequencia).padStart(4, '0')
