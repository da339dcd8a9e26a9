// Pequeno, e sem depender de nada: toda página o tem desde que abre.

export interface AlcanceDaCentral {
  colecao: string
  /**
   * Null covers the whole collection; an id narrows the reach to that document.
   */
  doc: string | null
  emAberto: { campo: string; valores: readonly string[] } | null
  empresaPor: 'id' | 'padrao_do_ambiente' | 'empresaId'
}

const daConfig = (doc: string): AlcanceDaCentral => ({
  colecao: 'config',
  doc,
  emAberto: null,
  empresaPor: 'padrao_do_ambiente',
})
const enquanto = (colecao: string, status: string): AlcanceDaCentral => ({
  colecao,
  doc: null,
  emAberto: { campo: 'status', valores: [status] },
  empresaPor: 'empresaId',
})

/**
 * The key order matters: alcanceDoRegistro returns the first entry that matches.
 */
export const alcancesDaCentral = {
  empresas: { colecao: 'empresas', doc: null, emAberto: null, empresaPor: 'id' } as AlcanceDaCentral,
  config_dp: daConfig('dp'),
  config_servicos_fiscais: daConfig('servicos_fiscais'),
  contratos: enquanto('contratos', 'Ativo'),
  propostas: enquanto('propostas', 'Rascunho'),
  planilhas_custo: enquanto('planilhas_custo', 'Rascunho'),
}
export type NomeDoAlcance = keyof typeof alcancesDaCentral

export const NOMES_DOS_ALCANCES = Object.keys(alcancesDaCentral) as NomeDoAlcance[]

/**
 * Looks only at collection and document, not at emAberto, so a contract matches whatever its
 * status. ('config', 'dp') gives config_dp, ('config', null) gives undefined, and ('contratos',
 * null) gives contratos.
 */
export const alcanceDoRegistro = (colecao: string, id: string | null): NomeDoAlcance | undefined =>
  NOMES_DOS_ALCANCES.find(nome => {
    const alcance = alcancesDaCentral[nome]
    return alcance.colecao === colecao && (alcance.doc === null || alcance.doc === id)
  })
