import type { Lote } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { ModeloPreenchido } from '../../tipos'

/** O que uma mensagem leva: pode ser um código, ou um link que abre um documento. */
export interface ConteudoNaFila {
  modelo?: ModeloPreenchido
  /** Só chega a quem escreveu há menos de 24 horas; aos outros vai o modelo. */
  texto?: string
}

type ComCofre = Pick<Meios, 'cofre'>
const nomeNoCofre = (itemId: string): string => `wa_fila/${itemId}`

/** Fica no cofre só enquanto a mensagem pode sair. */
export const guardarConteudo = (
  { cofre }: ComCofre,
  ambiente: string,
  itemId: string,
  conteudo: ConteudoNaFila,
  lote: Lote,
): Promise<void> => cofre.guardar(ambiente, nomeNoCofre(itemId), conteudo, lote)

export const lerConteudo = ({ cofre }: ComCofre, ambiente: string, itemId: string): Promise<ConteudoNaFila | null> =>
  cofre.ler<ConteudoNaFila>(ambiente, nomeNoCofre(itemId))

export const esquecerConteudo = ({ cofre }: ComCofre, ambiente: string, itemId: string, lote: Lote): Promise<void> =>
  cofre.apagar(ambiente, nomeNoCofre(itemId), lote)

/** O endereço que a mensagem levava já não abre: quando sair, leva este. */
export async function trocarBotao(meios: ComCofre, ambiente: string, itemId: string, botao: string, lote: Lote) {
  const conteudo = await lerConteudo(meios, ambiente, itemId)
  if (!conteudo?.modelo) return
  await guardarConteudo(meios, ambiente, itemId, { ...conteudo, modelo: { ...conteudo.modelo, botao } }, lote)
}
