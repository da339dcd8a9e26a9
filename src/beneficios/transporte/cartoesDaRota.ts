/*
 * Tells on which card a leg of the route is paid, and what is still wanting on the person's cards.
 * cartoesDosTrechos runs the day's charges through cobrancasDaRota and sets the card the code
 * would derive beside the one chosen by hand. pendenciasDosCartoes takes the systems in use from
 * its caller and checks the stored cards against them. The two share no state.
 */
import type { CartaoDeVt, TrechoDeVt } from '@/cadastro/tipos'
import type { TarifaVt } from '../tipos'
import { cartaoDoSistema, nomeDoSistema, sistemaDeCartao, sistemaDoCartao, sistemaDoTrecho } from './cartoes'
import { cobrancasDaRota } from './cobrancas'
import { type Integracoes, lerIntegracoes } from './integracoes'
import { registrosDe } from './valeTransporte'

export interface CartaoDoTrecho {
  /** O que o sistema escolheria sozinho. */
  derivado: string | null
  porqueDerivado: string
  escolhido: string | null
  /** Em que cartões este trecho é pago nesta rota. */
  pagoEm: string[]
}

export function cartoesDosTrechos({
  trechos,
  tabela,
  integracoes,
}: {
  trechos: readonly TrechoDeVt[]
  tabela: readonly TarifaVt[]
  integracoes: Integracoes
}): ReadonlyMap<string, CartaoDoTrecho> {
  const { cobrancas } = cobrancasDaRota(trechos, tabela, integracoes)
  // Legs without an id are left out: cobrancasDaRota bills them under a made-up one such as #0,
  // which has no match here.
  return new Map(
    registrosDe(trechos)
      .filter(({ id }) => id)
      .map(trecho => {
        // The hand-picked card is blanked first, so derivado shows the choice made without it even
        // when the leg has one.
        const { sistema, porque } = sistemaDoTrecho(
          { ...trecho, cartao: null },
          tabela,
          lerIntegracoes(integracoes).dia,
        )
        // A leg may be in an integrated charge and also in a simple one on its extra trips, hence
        // a list and a Set. Charges worth zero or with no system add nothing.
        const pagoEm = cobrancas
          .filter(({ trechoIds, valorCentavos }) => valorCentavos > 0 && trechoIds.includes(trecho.id))
          .flatMap(cobranca => cobranca.sistema ?? [])
        return [
          trecho.id,
          {
            derivado: sistema,
            porqueDerivado: porque,
            escolhido: trecho.cartao || null,
            pagoEm: [...new Set(pagoEm)],
          },
        ]
      }),
  )
}

export interface PendenciaDoCartao {
  sistema: string
  campo: 'ativo' | 'numero' | 'renda'
  texto: string
}

/** O que falta nos cartões da pessoa para os sistemas em que a rota se paga. */
export function pendenciasDosCartoes(
  cartoes: readonly CartaoDeVt[],
  sistemasUsados: readonly string[],
): PendenciaDoCartao[] {
  return sistemasUsados.flatMap((sistema): PendenciaDoCartao[] => {
    const nome = nomeDoSistema(sistema)
    const doSistema = registrosDe(cartoes).filter(cartao => sistemaDoCartao(cartao) === sistema)
    const cartao = cartaoDoSistema(doSistema, sistema)
    // Cards exist but none could be picked, so the check ends here. With no card at all the code
    // goes on and can still report the missing number.
    if (doSistema.length && !cartao)
      return [{ sistema, campo: 'ativo', texto: `o cartão ${nome} está desativado, e uma linha se paga nele` }]
    const pendencias: PendenciaDoCartao[] = []
    if (sistemaDeCartao(sistema)?.identificaPor === 'cartao' && !cartao?.numero)
      pendencias.push({
        sistema,
        campo: 'numero',
        texto: `falta o número do ${nome} (opcional: sem ele, o crédito vai pelo CPF)`,
      })
    if (cartao?.bui && sistemaDeCartao(sistema)?.bui && !((cartao.rendaDeclaradaCentavos ?? 0) > 0))
      pendencias.push({
        sistema,
        campo: 'renda',
        texto: `falta a renda declarada do Bilhete Único Intermunicipal no ${nome}`,
      })
    return pendencias
  })
}
