/*
 * Turns the bundled CBO spreadsheets into lists of code and title. Parsing happens once, when the
 * module is first imported, and every list goes through the same reader.
 */
import textoDasFamilias from './cbo/familias.csv?raw'
import textoDosGrandesGrupos from './cbo/grandes-grupos.csv?raw'
import textoDasOcupacoes from './cbo/ocupacoes.csv?raw'
import textoDosSinonimos from './cbo/sinonimos.csv?raw'
import textoDosSubgrupos from './cbo/subgrupos.csv?raw'
import textoDosSubgruposPrincipais from './cbo/subgrupos-principais.csv?raw'

export interface ItemDaCbo {
  codigo: string
  titulo: string
}

/**
 * The trailing newline goes first, or it would become an item with empty fields; the first line
 * holds the headings and is skipped.
 */
const lerTabela = (texto: string): ItemDaCbo[] =>
  texto
    .trimEnd()
    .split('\n')
    .slice(1)
    .map(linha => {
      // Cuts at the first semicolon, so a title containing another one stays whole.
      const corte = linha.indexOf(';')
      return { codigo: linha.slice(0, corte), titulo: linha.slice(corte + 1) }
    })

export const fonte = 'Ministério do Trabalho e Emprego, CBO 2002, arquivos de janeiro de 2025'
export const grandesGrupos = lerTabela(textoDosGrandesGrupos)
export const subgruposPrincipais = lerTabela(textoDosSubgruposPrincipais)
export const subgrupos = lerTabela(textoDosSubgrupos)
export const familias = lerTabela(textoDasFamilias)
export const ocupacoes = lerTabela(textoDasOcupacoes)
/** Outros nomes das ocupações, cada um com o código da sua. */
export const sinonimos = lerTabela(textoDosSinonimos)
