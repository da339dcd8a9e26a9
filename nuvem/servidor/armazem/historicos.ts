import type { HistoricoDeColecao } from '../../comum/acesso'
import { caminhoDaColecao, colecaoDoDocumento, lugarDaColecao, novoId } from '../../comum/caminhos'
import type { Escrita } from '../../comum/escrita'
import { comOutraGravacao } from './outraGravacao'
import type { Armazem } from './porta'

export interface Historico extends HistoricoDeColecao {
  /** A coleção que guarda o que mudou. */
  para: string
}

let ultimo = 0

/** Ids que crescem: duas mudanças no mesmo milésimo de segundo continuam na ordem em que foram feitas. */
function idDaMudanca(agora: number): string {
  ultimo = Math.max(ultimo + 1, agora * 1000)
  return `${ultimo}-${novoId(6)}`
}

/** O mesmo armazém, em que cada mudança das coleções com histórico é contada no commit que a fez: nunca falta uma. */
export function comHistoricos(armazem: Armazem, historicos: readonly Historico[]): Armazem {
  const daColecao = (nome: string) => historicos.filter(({ colecao }) => colecao === nome)
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const conta = gravacao.escritas.some(
      ({ caminho }) => daColecao(lugarDaColecao(colecaoDoDocumento(caminho)).colecao).length > 0,
    )
    if (!conta) return armazem.gravar(gravacao, opcoes)
    return armazem.gravar(gravacao, {
      ...opcoes,
      juntar: (commits, agora) => [
        ...(opcoes?.juntar?.(commits, agora) ?? []),
        ...commits.flatMap(({ ambiente, mudancas }) =>
          mudancas.flatMap(mudanca =>
            daColecao(mudanca.colecao).flatMap(({ para, contar }) =>
              [contar(mudanca, opcoes?.autor ?? null, agora) ?? []].flat().map(
                (dados): Escrita => ({
                  op: 'criar',
                  caminho: `${caminhoDaColecao(ambiente, para)}/${idDaMudanca(agora)}`,
                  dados,
                }),
              ),
            ),
          ),
        ),
      ],
    })
  })
}
