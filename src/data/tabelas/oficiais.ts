import textoDosBancos from './bancos.csv?raw'
import textoDosMunicipios from './municipios.csv?raw'

const linhas = (texto: string): string[][] =>
  texto
    .trimEnd()
    .split('\n')
    .slice(1)
    .map(linha => linha.split(';'))

/** IBGE, dezembro de 2025. */
export const municipios = linhas(textoDosMunicipios).map(([codigo = '', nome, uf]) => ({
  codigo,
  texto: `${nome} — ${uf}`,
}))

/** Banco Central, agosto de 2026: os que têm código de compensação. */
export const bancos = linhas(textoDosBancos).map(([codigo = '', nome]) => ({ codigo, texto: `${codigo} — ${nome}` }))
