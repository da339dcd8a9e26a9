import { colecaoDoDocumento, lugarDaColecao } from '../../comum/caminhos'
import { comOutraGravacao } from './outraGravacao'
import type { Armazem, MudancasDoAmbiente, Perguntas } from './porta'

/** Uma regra que vale para toda gravação nestas coleções, venha de uma página ou do código do servidor. */
export interface Guarda {
  colecoes: ReadonlySet<string>
  /** Roda dentro da transação; se lança, nada é gravado. */
  conferir: (commit: MudancasDoAmbiente) => Perguntas<void>
}

export function comGuardas(armazem: Armazem, guardas: readonly Guarda[]): Armazem {
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const chamadas = guardas.filter(({ colecoes }) =>
      gravacao.escritas.some(({ caminho }) => colecoes.has(lugarDaColecao(colecaoDoDocumento(caminho)).colecao)),
    )
    if (!chamadas.length || opcoes?.semGuardas) return armazem.gravar(gravacao, opcoes)
    function* conferir(commits: MudancasDoAmbiente[]): Perguntas<void> {
      yield* opcoes?.conferir?.(commits) ?? []
      for (const guarda of chamadas) for (const commit of commits) yield* guarda.conferir(commit)
    }
    return armazem.gravar(gravacao, { ...opcoes, conferir })
  })
}
