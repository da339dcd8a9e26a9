/*
 * Applies the agenda filters to whole lines of the board and finds which people satisfy them. Both
 * passa and pessoas start from filtroDoPosto, which settles client, post and search text and
 * leaves the rest to celulaPassaNoFiltro.
 */
import type { EstadoDaAgenda } from './estadoDaAgenda'
import { celulaPassaNoFiltro, type FiltroDaAgenda, textoContem } from './filtroDaAgenda'
import type { LinhaDoQuadro } from './quadro'

export type Filtros = Pick<
  EstadoDaAgenda,
  'busca' | 'cliente' | 'posto' | 'funcao' | 'jornada' | 'vinculo' | 'situacao'
>

/** A busca acha o posto pelo nome dele ou do cliente; senão, procura entre as pessoas. Cada linha se julga uma vez. */
export function criarFiltroDoQuadro(
  { busca, cliente, posto: postoId, ...daCelula }: Filtros,
  nomeDoCliente: (clienteId: string) => string | undefined,
) {
  // Null means the line is out by client or post. An empty search matches the post name, so no
  // person filter is added.
  function filtroDoPosto({ posto }: LinhaDoQuadro): FiltroDaAgenda | null {
    if ((cliente && posto.clienteId !== cliente) || (postoId && posto.id !== postoId)) return null
    const achou = textoContem(posto.nome, busca) || textoContem(nomeDoCliente(posto.clienteId), busca)
    return achou ? daCelula : { ...daCelula, pessoa: busca }
  }

  // Verdicts are tied to the line object itself, so a changed line must arrive as a new object to
  // be judged again.
  const julgadas = new WeakMap<LinhaDoQuadro, boolean>()
  function passa(linha: LinhaDoQuadro): boolean {
    if (!julgadas.has(linha)) {
      const filtro = filtroDoPosto(linha)
      julgadas.set(linha, !!filtro && linha.celulas.some(celula => celulaPassaNoFiltro(celula, filtro)))
    }
    return julgadas.get(linha)!
  }

  /** As pessoas que, sozinhas na sua célula, passariam no filtro. */
  function pessoas(linhas: readonly LinhaDoQuadro[]): Set<string> {
    const ids = new Set<string>()
    for (const linha of linhas) {
      const filtro = filtroDoPosto(linha) ?? {}
      for (const celula of linha.celulas)
        for (const pessoa of [...celula.pessoas, ...celula.outrasFuncoes])
          if (
            !ids.has(pessoa.funcionarioId) &&
            celulaPassaNoFiltro({ ...celula, pessoas: [pessoa], outrasFuncoes: [] }, filtro)
          )
            ids.add(pessoa.funcionarioId)
    }
    return ids
  }

  return { daCelula, passa, pessoas }
}
