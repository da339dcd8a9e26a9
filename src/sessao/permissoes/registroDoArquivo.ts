import type { RegistroExigido } from '@nuvem/comum/arquivos'
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { type Ator, leituraDe } from './ator'
import type { ColecaoConhecida } from './dados'

interface PastaDosRegistros {
  colecao: ColecaoConhecida
  /** A parte do caminho que traz o id do registro: 3 em "orgs/{ambiente}/clientes/{id}/…". */
  parte: number
  /** Uma lista do registro com outros ids cujas pastas também são dele. */
  outrosIds?: string
}

/** Quem só vê alguns registros só mexe nos arquivos deles. */
export const registroDoArquivo =
  ({ colecao, parte, outrosIds }: PastaDosRegistros) =>
  (quem: Ator, caminho: string): RegistroExigido | null => {
    const linhas = leituraDe(colecao).linhas(quem)
    if (!linhas.length) return null
    const partes = caminho.split('/')
    const id = partes.length > parte + 1 ? partes[parte]! : ''
    const doRegistro: Filtro[] = [[CAMPO_ID, '==', id], ...linhas]
    const dosOutros: Filtro[][] = outrosIds ? [[[outrosIds, 'array-contains', id], ...linhas]] : []
    return { colecao, grupos: [doRegistro, ...dosOutros] }
  }
