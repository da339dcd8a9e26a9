import { addItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import { normalizarCorpo } from '@/data/papel/corpo'
import { normalizarTextos, type TextosDoTipoDePapel } from '@/data/papel/textosDosPapeis'
import type { Autor } from '../tipos'

const TEXTOS = 'textos_documentos'

export interface MudancaDosTextos {
  textos?: unknown
  corpo?: unknown
}

/** Sem o `corpo` que ficou como é de fábrica; o que a mudança não traz continua como está guardado. */
export function textosAGravar(
  papel: string,
  guardado: TextosDoTipoDePapel | undefined,
  { textos = guardado?.textos, corpo = guardado?.corpo }: MudancaDosTextos,
) {
  const mexido = normalizarCorpo(papel, corpo)
  return { textos: normalizarTextos(papel, textos), ...(mexido && { corpo: mexido }) }
}

export async function salvarTextosDoPapel(
  papel: string,
  guardado: TextosDoTipoDePapel | undefined,
  mudanca: MudancaDosTextos,
  { uid, nome }: Pick<Autor, 'uid' | 'nome'>,
): Promise<void> {
  const campos = textosAGravar(papel, guardado, mudanca)
  const registro = { ...campos, atualizadoPorNome: nome, atualizadoPorUid: uid }
  // Inteiro: juntado ao que havia, o texto que voltou ao padrão continuaria guardado.
  const gravacoes = await Promise.allSettled([
    gravarEmLote([{ name: TEXTOS, id: papel, data: registro, substituir: true }]),
    addItem(`${TEXTOS}_historico`, { relatorio: papel, ...campos, porUid: uid, porNome: nome }),
  ])
  for (const gravacao of gravacoes) if (gravacao.status === 'rejected') throw gravacao.reason
}
