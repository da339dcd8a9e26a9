import { cartoesDeDp } from '../cartoes/dp/catalogo'
import { cartoesDeEventos } from '../cartoes/eventos/catalogo'
import { cartoesDeFinanceiro } from '../cartoes/financeiro/catalogo'
import { cartoesDeFrota } from '../cartoes/frota/catalogo'
import { cartoesDeOperacao } from '../cartoes/operacao/catalogo'
import { cartoesDePatrimonio } from '../cartoes/patrimonio/catalogo'
import { cartoesDePlataforma } from '../cartoes/plataforma/catalogo'
import { cartoesDePonto } from '../cartoes/ponto/catalogo'
import { cartoesDeRondas } from '../cartoes/rondas/catalogo'
import type { CartaoDoPainel } from './cartao'

/** Tudo o que um painel pode mostrar, na ordem em que aparece a quem ainda não arrumou o seu. */
export const catalogoDoPainel: readonly CartaoDoPainel[] = [
  ...cartoesDeOperacao,
  ...cartoesDePonto,
  ...cartoesDeRondas,
  ...cartoesDeDp,
  ...cartoesDeFinanceiro,
  ...cartoesDeEventos,
  ...cartoesDePatrimonio,
  ...cartoesDePlataforma,
  ...cartoesDeFrota,
]

/** O que desenha cada cartão, baixado quando ele aparece pela primeira vez. */
export const cartoesPorId: ReadonlyMap<string, CartaoDoPainel['cartao']> = new Map(
  catalogoDoPainel.map(({ id, cartao }) => [id, cartao]),
)
