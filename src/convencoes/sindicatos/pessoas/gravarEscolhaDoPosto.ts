/*
 * Moves a post to the chosen instrument by gathering every removal and the one addition into a
 * single batch, each stamped with the same valeDesde.
 */
import { tirarDaLista, unirNaLista } from '@nuvem/cliente/banco'
import type { ValeDesde } from '@nuvem/comum/anteriores'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { Instrumento } from '../../instrumentos'

/** Um posto escolhe uma só por categoria: sai da antiga e entra na nova de uma vez, ou em nenhuma. */
export async function gravarEscolhaDoPosto(
  postoId: string,
  escolhida: Instrumento,
  instrumentos: readonly Instrumento[],
  valeDesde: ValeDesde,
): Promise<string> {
  // Categories are compared by the key from chaveDoNome and not by raw text. Instruments of other
  // categories keep the post, since it has one choice for each category.
  const antigas = instrumentos.filter(
    ({ id, categoria, postosQueEscolheram }) =>
      id !== escolhida.id &&
      postosQueEscolheram?.includes(postoId) &&
      chaveDoNome(categoria) === chaveDoNome(escolhida.categoria),
  )
  const mudar = ({ id }: Instrumento, postosQueEscolheram: ReturnType<typeof unirNaLista>) => ({
    name: 'instrumentos',
    id,
    atualizar: true,
    data: { postosQueEscolheram, valeDesde },
  })
  await gravarEmLote([
    ...antigas.map(antiga => mudar(antiga, tirarDaLista(postoId))),
    mudar(escolhida, unirNaLista(postoId)),
  ])
  return 'Escolha do posto gravada.'
}
