import type { PedidoPeloLink, Prestador, TipoDePix } from '@/cadastro/prestador'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'

interface Troca {
  /** Nula: não fala da chave. */
  pix: { tipo: TipoDePix; chave: string; titular: string } | null
  /** Vazio: não fala do telefone. */
  telefone: string
  /** O rosto de quem pede agora. */
  foto: string | null | undefined
}

type Pedido = Omit<PedidoPeloLink, 'em'>

/**
 * O que fica à espera de decisão; nulo quando nada fica. Quem volta a pedir o que já tem desfaz um pedido anterior, que
 * pode nem ter sido dela. O que se pediu noutra entrada guarda o rosto de quem o pediu: com o desta, a chave de um
 * estranho seria aprovada pela foto da própria pessoa.
 */
export function pedidoDeTroca(ficha: Prestador, { pix, telefone, foto }: Troca): Pedido | null {
  const antes = ficha.alteracaoPendente
  const { pixTipo, pixChave, pixTitular, chaveDeEntao } = pix
    ? { pixTipo: pix.tipo, pixChave: pix.chave, pixTitular: pix.titular, chaveDeEntao: ficha.pixChave }
    : (antes ?? {})
  const mesmaChave =
    pix && normalizarChaveDaRemessa(pix.chave, pix.tipo) === normalizarChaveDaRemessa(ficha.pixChave, ficha.pixTipo)
  const daChave = !mesmaChave &&
    pixChave && { pixTipo, pixChave, pixTitular: pixTitular ?? '', chaveDeEntao: chaveDeEntao ?? '' }
  const novo = telefone || antes?.telefone
  const doTelefone = novo && semMascaraDeTelefone(novo) !== semMascaraDeTelefone(ficha.telefone) && { telefone: novo }
  if (!daChave && !doTelefone) return null
  const deAntes = antes?.fotoDoTelefoneUrl === undefined ? antes?.fotoUrl : antes.fotoDoTelefoneUrl
  const fotoDoTelefone = (telefone ? foto : deAntes) ?? null
  const fotoUrl = daChave ? ((pix ? foto : antes?.fotoUrl) ?? null) : fotoDoTelefone
  return {
    ...daChave,
    ...doTelefone,
    ...(fotoUrl && { fotoUrl }),
    ...(doTelefone && fotoDoTelefone !== fotoUrl && { fotoDoTelefoneUrl: fotoDoTelefone }),
  }
}
