/*
 * Compares each person's face against the whole list received in one message, posting progress
 * along the way and then all the results, in the order received.
 */
import { type PessoaComRosto, type SeparacaoDoRosto, separacaoDoRosto } from './separacaoDosRostos'

export type AvisoDaSeparacao = { comparados: number } | { separados: SeparacaoDoRosto[] }

const AVISA_A_CADA = 100

const avisar = (aviso: AvisoDaSeparacao) => postMessage(aviso)

addEventListener('message', ({ data: pessoas }: MessageEvent<PessoaComRosto[]>) => {
  const separados = pessoas.map((pessoa, i) => {
    // For 250 people this posts 0, 100 and 200, each before that person is compared.
    if (i % AVISA_A_CADA === 0) avisar({ comparados: i })
    return separacaoDoRosto(pessoa, pessoas)
  })
  avisar({ separados })
})
