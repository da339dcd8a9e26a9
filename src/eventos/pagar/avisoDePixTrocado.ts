/*
 * Asks for confirmation before paying people whose PIX key changed recently, by the link or on
 * their record. The two routes are gathered separately, because the second also says who changed
 * the key and when, and then go into a single question. The place where one pays chooses the
 * wording, and the answer goes back to the caller, who decides whether to go on.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { DIAS_DO_AVISO_DE_PIX, pixTrocadoHaPouco, pixTrocadoNaFichaHaPouco } from '../alinhar/pixTrocado'
import type { ElegibilidadeDePagamento } from './elegibilidade'

const A_VISTA = 8

/**
 * Ten names give eight bullets, a blank line and "…e mais 2."; with eight or fewer there is no
 * tail.
 */
function emLista(nomes: readonly string[]): string {
  const resto = nomes.length - A_VISTA
  return [...nomes.slice(0, A_VISTA).map(nome => `• ${nome}`), ...(resto > 0 ? ['', `…e mais ${resto}.`] : [])].join(
    '\n',
  )
}

/**
 * Serves the batch, and also the single night when some key was changed on the record.
 */
const CHAVES_TROCADAS = (quantas: number) =>
  quantas === 1 ? 'Chave PIX trocada há pouco' : `${quantas} chaves PIX trocadas há pouco`

/** Como se pergunta ao pagar uma noite, e ao pagar as de muitas num arquivo. */
const PALAVRAS = {
  noite: {
    titulo: (pessoas: number) =>
      pessoas === 1 ? '1 pessoa trocou a chave PIX há pouco' : `${pessoas} pessoas trocaram a chave PIX há pouco`,
    trocaram: () => 'Trocaram',
    ligue: 'ligue para o telefone ANTIGO antes de pagar.',
  },
  lote: {
    titulo: CHAVES_TROCADAS,
    trocaram: (pessoas: number) => (pessoas === 1 ? 'Esta pessoa trocou' : 'Estas pessoas trocaram'),
    ligue: 'ligue para o telefone antigo antes de gerar o arquivo.',
  },
}

/**
 * Asks for just what is read here, so both the night's items and the queue's rows can fit.
 */
type Diaria = Pick<ElegibilidadeDePagamento, 'prestador'> & { presenca: { prestadorNome: string } }

/** Pelo link ou na ficha, a chave trocada há pouco confere-se antes de pagar; sem nenhuma, não se pergunta. */
export async function confirmarChavesTrocadas(
  diarias: readonly Diaria[],
  onde: keyof typeof PALAVRAS,
  confirmar: string,
): Promise<boolean> {
  // Someone with several diárias is named once, and empty names drop out before the count in the
  // title.
  const semRepetir = (nomes: string[]) => [...new Set(nomes.filter(Boolean))]
  const peloLink = semRepetir(
    diarias.flatMap(({ prestador, presenca }) => (pixTrocadoHaPouco(prestador) ? presenca.prestadorNome : [])),
  )
  // Repetition is judged on the whole line, with the moment and the author, so the same change
  // seen in three diárias appears once.
  const naFicha = semRepetir(
    diarias.flatMap(({ prestador }) => {
      const { em, por } = prestador?.pixTrocadoNaFicha ?? {}
      return prestador && pixTrocadoNaFichaHaPouco(prestador)
        ? `${prestador.nome}: ${dataHoraBrAs(em)}, por ${por}`
        : []
    }),
  )
  // True here means there was nothing to ask, and the caller goes on as if it had been confirmed.
  if (!peloLink.length && !naFicha.length) return true
  const { titulo, trocaram, ligue } = PALAVRAS[onde]
  const prazo = `nos últimos ${DIAS_DO_AVISO_DE_PIX} dias`
  // One change by the link and one on the record give "2 chaves PIX trocadas há pouco". A route
  // with nobody yields 0, which the filter removes along with its paragraph.
  return pedirConfirmacao({
    titulo: naFicha.length ? CHAVES_TROCADAS(peloLink.length + naFicha.length) : titulo(peloLink.length),
    tom: 'atencao',
    mensagem: [
      peloLink.length && `${trocaram(peloLink.length)} a chave PIX pelo link ${prazo}:\n${emLista(peloLink)}`,
      naFicha.length && `Alguém da empresa trocou na ficha, ${prazo}, a chave de:\n${emLista(naFicha)}`,
    ]
      .filter(Boolean)
      .join('\n\n'),
    aviso: `Se tiver qualquer dúvida sobre a troca, ${ligue}`,
    confirmar,
    cancelar: 'Voltar e conferir',
  })
}
