/*
 * Works out which clauses apply to a person once the instrument has been chosen. Several
 * agreements are first merged into one set, and the convention then fills the themes that set
 * leaves open, provided soma is on. The result carries the origin of each theme, which
 * nomeDoCampoPelaRegua later turns into an instrument name.
 */
import type { Clausulas } from '../instrumentos'
import { type Biblioteca, camposDaTabelaDaBiblioteca, daBiblioteca } from './biblioteca'
import { somarOsAcordos } from './enquadrarPessoa'
import { type PorTema, somarAcordoEConvencao } from './somas'
import type { Tema } from './temas'
import type { EnquadramentoNaData } from './tipos'

export interface ClausulasEmVigor {
  instrumentoNome: string
  clausulas: Clausulas
  /** Quando a convenção completa o acordo. */
  soma: {
    /**
     * Holds the side, not the name; nomeDoCampoPelaRegua resolves it.
     */
    origem: PorTema<'acordo' | 'convencao'>
    porque: string[]
    convencaoNome: string
    bibliotecaDaConvencao: string | null
  } | null
  /** Quando vários acordos se somam. */
  acordos:
    | (Omit<ReturnType<typeof somarOsAcordos>, 'clausulas'> & {
        lista: { id: string; nome: string; versaoId: string }[]
      })
    | null
}

/**
 * With fewer than two agreements there is nothing to merge, and the chosen version's clauses pass
 * through untouched.
 */
function dosAcordos({ acordosSomados, versao }: EnquadramentoNaData) {
  if (!acordosSomados || acordosSomados.length < 2) return { clausulas: versao?.clausulas, acordos: null }
  const { clausulas, ...soma } = somarOsAcordos(acordosSomados)
  const lista = acordosSomados.map(({ instrumento: { id, nome }, versao }) => ({ id, nome, versaoId: versao.id }))
  return { clausulas, acordos: { lista, ...soma } }
}

export function clausulasEfetivas(
  enquadramento: EnquadramentoNaData,
  valeASoma: boolean,
  convencoes: Biblioteca = [],
): ClausulasEmVigor | null {
  const { instrumento, versao, convencaoDeBase } = enquadramento
  if (!instrumento || !versao) return null
  const instrumentoNome = instrumento.nome
  const { clausulas, acordos } = dosAcordos(enquadramento)
  // A version without clauses gives null here, whereas under soma it counts as empty and the
  // convention fills it.
  if (!valeASoma || !convencaoDeBase) return clausulas ? { instrumentoNome, clausulas, soma: null, acordos } : null

  const convencaoNome = convencaoDeBase.instrumento.nome
  const daConvencao = convencaoDeBase.versao.clausulas ?? {}
  // Turns the conflict list into a lookup by field, such as reajuste → [x, y].
  const emConflito = Object.fromEntries((acordos?.conflitos ?? []).map(({ campo, nomes }) => [campo, nomes]))
  // Fields covered by the agreement's own library table count as dealt with, so the convention
  // does not override them. The filter below takes out those in dispute between agreements, or one
  // agreement's table would settle the dispute.
  const daTabela = camposDaTabelaDaBiblioteca(daBiblioteca(convencoes, clausulas?.bibliotecaConvencaoId))
  const { clausulas: somadas, ...soma } = somarAcordoEConvencao(
    clausulas ?? {},
    daConvencao,
    { acordo: instrumentoNome, convencao: convencaoNome, variosAcordos: acordos?.lista.map(({ nome }) => nome) },
    daTabela.filter(campo => !emConflito[`adicionais.${campo}`]),
    emConflito,
  )
  // A blank id becomes null.
  const bibliotecaDaConvencao = daConvencao.bibliotecaConvencaoId?.trim() || null
  return { instrumentoNome, clausulas: somadas, acordos, soma: { ...soma, convencaoNome, bibliotecaDaConvencao } }
}

/** O nome do instrumento de que vem um tema. */
export function nomeDoCampoPelaRegua({ instrumentoNome, soma, acordos }: ClausulasEmVigor, tema: Tema): string {
  if (soma?.origem[tema] === 'convencao') return soma.convencaoNome
  // A theme no agreement states directly may come from a library table, so the agreement that
  // supplied the table is named next, and the chosen instrument last.
  const peloTemaOuPelaTabela = acordos?.deQuem[tema] ?? acordos?.deQuem.bibliotecaConvencaoId
  return peloTemaOuPelaTabela?.nome ?? instrumentoNome
}
