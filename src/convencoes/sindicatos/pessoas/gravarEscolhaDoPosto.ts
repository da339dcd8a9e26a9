import type { ValeDesde } from '@nuvem/comum/anteriores'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { Instrumento } from '../../instrumentos'
import { chaveDoNome } from '../../nomeDeCargo'

/** Um posto escolhe uma só por categoria. A antiga sai primeiro: se a gravação parar no meio, o lugar fica por decidir. */
export async function gravarEscolhaDoPosto(
  postoId: string,
  escolhida: Instrumento,
  instrumentos: readonly Instrumento[],
  valeDesde: ValeDesde,
): Promise<string> {
  const outrosPostos = ({ postosQueEscolheram = [] }: Instrumento) => postosQueEscolheram.filter(id => id !== postoId)
  const antigas = instrumentos.filter(
    ({ categoria, postosQueEscolheram }) =>
      postosQueEscolheram?.includes(postoId) && chaveDoNome(categoria) === chaveDoNome(escolhida.categoria),
  )
  for (const antiga of antigas)
    await gravarEdicao('instrumentos', antiga.id, antiga, { postosQueEscolheram: outrosPostos(antiga), valeDesde })
  const postosQueEscolheram = [...outrosPostos(escolhida), postoId]
  await gravarEdicao('instrumentos', escolhida.id, escolhida, { postosQueEscolheram, valeDesde })
  return 'Escolha do posto gravada.'
}
