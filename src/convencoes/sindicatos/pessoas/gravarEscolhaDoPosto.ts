import { updateItem } from '@/data/gravacao/itens'
import type { Instrumento } from '../../instrumentos'
import { chaveDoNome } from '../../nomeDeCargo'

/** Um posto escolhe uma só por categoria. A antiga sai primeiro: se a gravação parar no meio, o lugar fica por decidir. */
export async function gravarEscolhaDoPosto(
  postoId: string,
  escolhida: Instrumento,
  instrumentos: readonly Instrumento[],
): Promise<string> {
  const outrosPostos = ({ postosQueEscolheram = [] }: Instrumento) => postosQueEscolheram.filter(id => id !== postoId)
  const antigas = instrumentos.filter(
    ({ categoria, postosQueEscolheram }) =>
      postosQueEscolheram?.includes(postoId) && chaveDoNome(categoria) === chaveDoNome(escolhida.categoria),
  )
  for (const antiga of antigas)
    await updateItem('instrumentos', antiga.id, { postosQueEscolheram: outrosPostos(antiga) })
  await updateItem('instrumentos', escolhida.id, { postosQueEscolheram: [...outrosPostos(escolhida), postoId] })
  return 'Escolha do posto gravada.'
}
