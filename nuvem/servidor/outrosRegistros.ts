import type { OutroRegistro } from '../comum/acesso'
import { caminhoDaColecao } from '../comum/caminhos'
import { CAMPO_ID } from '../comum/consulta'
import type { DadosCrus } from '../comum/valores'
import type { Mudanca, MudancasDoAmbiente, Perguntas } from './armazem/porta'

type Conferencia = (ambiente: string, mudanca: Mudanca, outro: OutroRegistro) => void

/**
 * As regras perguntam sem esperar. O que ainda não se leu responde nulo e fica anotado; lê-se tudo de uma vez, dentro da
 * transação, e confere-se de novo. Só vale o veredito dado sem nada por ler.
 */
function* conferirAmbiente({ ambiente, mudancas }: MudancasDoAmbiente, conferir: Conferencia): Perguntas<void> {
  const conhecidos = new Map<string, DadosCrus | null>(mudancas.map(m => [`${m.colecao}/${m.id}`, m.depois]))
  for (let porConferir = mudancas; porConferir.length; ) {
    const porLer = new Map<string, Set<string>>()
    porConferir = porConferir.filter(mudanca => {
      let faltou = false
      const outro: OutroRegistro = (colecao, id) => {
        if (typeof id !== 'string' || !id || id.includes('/')) return null
        const conhecido = conhecidos.get(`${colecao}/${id}`)
        if (conhecido !== undefined) return conhecido
        faltou = true
        porLer.set(colecao, (porLer.get(colecao) ?? new Set<string>()).add(id))
        return null
      }
      try {
        conferir(ambiente, mudanca, outro)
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
  }
}

export function* conferirComOutros(commits: MudancasDoAmbiente[], conferir: Conferencia): Perguntas<void> {
  for (const commit of commits) yield* conferirAmbiente(commit, conferir)
}
