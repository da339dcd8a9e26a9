import type { OutroRegistro, Procura } from '../comum/acesso'
import { caminhoDaColecao } from '../comum/caminhos'
import { CAMPO_ID, type Filtro, passaNosFiltros } from '../comum/consulta'
import type { DadosCrus } from '../comum/valores'
import type { Mudanca, MudancasDoAmbiente, Perguntas } from './armazem/porta'

type Conferencia = (ambiente: string, mudanca: Mudanca, outro: OutroRegistro, procurar: Procura) => void

/**
 * As regras perguntam sem esperar. O que ainda não se leu responde nulo e fica anotado; lê-se tudo de uma vez, dentro da
 * transação, e confere-se de novo. Só vale o veredito dado sem nada por ler.
 */
function* conferirAmbiente({ ambiente, mudancas }: MudancasDoAmbiente, conferir: Conferencia): Perguntas<void> {
  const conhecidos = new Map<string, DadosCrus | null>(mudancas.map(m => [`${m.colecao}/${m.id}`, m.depois]))
  const eram = new Map<string, DadosCrus | null>(mudancas.map(m => [`${m.colecao}/${m.id}`, m.antes]))
  const achados = new Map<string, DadosCrus[]>()
  for (let porConferir = mudancas; porConferir.length; ) {
    const porLer = new Map<string, Set<string>>()
    const porProcurar = new Map<string, [colecao: string, filtros: Filtro[]]>()
    porConferir = porConferir.filter(mudanca => {
      let faltou = false
      const outro: OutroRegistro = (colecao, id, quando) => {
        if (typeof id !== 'string' || !id || id.includes('/')) return null
        const chave = `${colecao}/${id}`
        const conhecido = (quando === 'antes' && eram.has(chave) ? eram : conhecidos).get(chave)
        if (conhecido !== undefined) return conhecido
        faltou = true
        porLer.set(colecao, (porLer.get(colecao) ?? new Set<string>()).add(id))
        return null
      }
      const procurar: Procura = <T>(colecao: string, filtros: Filtro[]) => {
        const chave = JSON.stringify([colecao, filtros])
        if (!achados.has(chave)) {
          faltou = true
          porProcurar.set(chave, [colecao, filtros])
        }
        return (achados.get(chave) ?? []) as T[]
      }
      try {
        conferir(ambiente, mudanca, outro, procurar)
      } catch (recusa) {
        if (!faltou) throw recusa
      }
      return faltou
    })
    for (const [colecao, ids] of porLer) {
      const caminho = caminhoDaColecao(ambiente, colecao)
      const lidos = yield { colecao: caminho, filtros: [[CAMPO_ID, 'in', [...ids]]], ordem: [] }
      for (const id of ids) conhecidos.set(`${colecao}/${id}`, null)
      for (const { id, texto } of lidos) conhecidos.set(`${colecao}/${id}`, JSON.parse(texto))
    }
    for (const [chave, [colecao, filtros]] of porProcurar) {
      const lidos = yield { colecao: caminhoDaColecao(ambiente, colecao), filtros, ordem: [] }
      const porId = new Map<string, DadosCrus>(lidos.map(({ id, texto }) => [id, JSON.parse(texto)]))
      for (const { id, depois: dados } of mudancas.filter(mudanca => mudanca.colecao === colecao))
        if (dados && passaNosFiltros(filtros, { id, dados })) porId.set(id, dados)
        else porId.delete(id)
      achados.set(
        chave,
        [...porId].map(([id, dados]) => ({ ...dados, id })),
      )
    }
  }
}

export function* conferirComOutros(commits: MudancasDoAmbiente[], conferir: Conferencia): Perguntas<void> {
  for (const commit of commits) yield* conferirAmbiente(commit, conferir)
}
