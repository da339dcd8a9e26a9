/*
 * Small builders shared by the report catalogue: columns with or without a total, highlights, sums
 * and optional notices.
 */
import type { ColunaDoRelatorio, DestaqueDoRelatorio, TipoDoValor } from '../tipos'

export const coluna = (chave: string, titulo: string, tipo: TipoDoValor = 'texto'): ColunaDoRelatorio => ({
  chave,
  titulo,
  tipo,
  soma: false,
})

export const somada = (chave: string, titulo: string, tipo: TipoDoValor = 'centavos'): ColunaDoRelatorio => ({
  chave,
  titulo,
  tipo,
  soma: true,
})

export const PESSOA = coluna('pessoa', 'Pessoa')
export const COMPETENCIA = coluna('competencia', 'Competência', 'competencia')

/**
 * The supporting text is left out entirely when it is false or empty, so callers can pass a
 * condition && text.
 */
const destaque =
  (tipo: TipoDoValor) =>
  (rotulo: string, valor: number, apoio?: string | false): DestaqueDoRelatorio => ({
    rotulo,
    valor,
    tipo,
    ...(apoio && { apoio }),
  })

export const quantia = destaque('centavos')
export const contagem = destaque('numero')

/**
 * Null, undefined and non-numeric values count as 0, so one incomplete record doesn't turn the sum
 * into NaN.
 */
export const somar = <R extends object>(registros: readonly R[], chave: keyof R): number =>
  registros.reduce((soma, registro) => soma + (Number(registro[chave]) || 0), 0)

export const avisoSe = (condicao: unknown, texto: string): string[] => (condicao ? [texto] : [])
