import { type RegraDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import type { Ator } from '@/sessao/permissoes/ator'
import { abreTela } from '../conversas/visibilidade'

export const MAIOR_ANEXO = 10 * UM_MEGA

/** Fora dos ambientes, como os pedidos: cada um envia para a pasta dele, e ler é pela função, que confere o pedido. */
export const pastaDeQuemEnvia = (uid: string): string => `plataforma/suporte/${uid}/`

export const anexosDoSuporte: RegraDeArquivos<Ator> = {
  le: () => false,
  escreve: (quem, caminho) => abreTela(quem, 'suporte') && caminho.startsWith(pastaDeQuemEnvia(quem.uid)),
  maximo: MAIOR_ANEXO,
  soPeloCaminho: true,
  umaVez: true,
  citadosEm: ['suporte_mensagens'],
}
