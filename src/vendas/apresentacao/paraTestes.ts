import { CAMPOS_DE_SUBSTITUICAO } from '../propostas/campos'
import { textosDaProposta } from '../propostas/textosDaProposta'
import { montarContextoDoDeck, type OpcoesDoContexto } from './contexto'
import { lerDeck } from './deck'
import type { ContextoDoDeck, DadosDaProposta, SlideDoDeck } from './tipos'

/** O menor PNG que existe. */
export const FOTO_DE_TESTE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg=='

export const valoresDeExemplo: Record<string, string> = Object.fromEntries(
  CAMPOS_DE_SUBSTITUICAO.map(({ chave, exemplo }) => [chave, exemplo]),
)

export const capaDeTeste = (id: string, outros: object = {}): Partial<SlideDoDeck> => ({
  id,
  layout: 'capa',
  variante: 'tipografica',
  espacos: { titulo: { t: 'texto', v: '{{cliente}}' } },
  ...outros,
})

/** Um deck com estes slides, desenhado para a proposta de exemplo; `deck` é o que mais se guarda nele. */
export function contextoDeTeste(
  slides: readonly object[],
  { deck = {}, valores = valoresDeExemplo, ocultos = [], ...opcoes }: OpcoesDoTeste = {},
): ContextoDoDeck {
  return montarContextoDoDeck(lerDeck({ slides, ...deck })!, {
    T: textosDaProposta({}, ocultos, valores),
    dados: { valores } as DadosDaProposta,
    logo: FOTO_DE_TESTE,
    ...opcoes,
  })
}

interface OpcoesDoTeste extends Partial<OpcoesDoContexto> {
  deck?: object
  valores?: Record<string, string>
  ocultos?: string[]
}
