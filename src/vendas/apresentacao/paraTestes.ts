/*
 * Builds sample data for tests with the real pricing, text and deck-reading functions, so a change
 * in those shows up in the tests that use it. dadosDeTeste prices the items and joins them to a
 * fixed document; contextoDeTeste adds slides and texts to that and returns the context for
 * drawing. The dates are constants, so the sample does not depend on the day the tests run.
 */
import { PRECIFICACAO_PADRAO } from '../precos/parametros'
import { precificarPostos } from '../precos/precificacaoAutomatica'
import type { ItemDaProposta } from '../precos/tipos'
import { CAMPOS_DE_SUBSTITUICAO } from '../propostas/campos'
import { textosDaProposta } from '../propostas/textosDaProposta'
import type { DadosDoDocumento } from '../propostas/tipos'
import { montarContextoDoDeck, type OpcoesDoContexto } from './contexto'
import { lerDeck } from './deck'
import type { ContextoDoDeck, DadosDaProposta, SlideDoDeck } from './tipos'

/** O menor PNG que existe. */
export const FOTO_DE_TESTE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg=='

export const valoresDeExemplo: Record<string, string> = Object.fromEntries(
  CAMPOS_DE_SUBSTITUICAO.map(({ chave, exemplo }) => [chave, exemplo]),
)

/**
 * The turno text is derived from the two hours: '07:00' and '19:00' give '07:00 às 19:00'.
 */
const porHorario = (cargo: string, horaInicio: string, horaFim: string): ItemDaProposta => ({
  cargo,
  quantidade: 1,
  modo: 'posto',
  jornada: '12x36',
  horaInicio,
  horaFim,
  turno: `${horaInicio} às ${horaFim}`,
})

const documento: DadosDoDocumento = {
  numero: '2026/0041',
  clienteNome: 'Condomínio Jardim das Acácias',
  validadeDias: 60,
  emitidaEm: '2026-09-23',
  descontoCentavos: 120_000,
  supervisor: { nome: 'Marcos Teixeira', telefone: '(21) 99999-0000' },
  convencao: { nome: 'CCT Vigilantes RJ 2026', sindicato: 'Sindicato dos Vigilantes', dataBase: '1º de março' },
  indicadores: {
    de: '2026-06',
    ate: '2026-08-31',
    pontualidade: { pct: 98.4, base: 12_480, pessoas: 214, soPeloRosto: true },
    rondas: { pct: 96.1, base: 8_310 },
    cobertura: { pct: 100, base: 6_402, postos: 71 },
  },
}

/** A proposta de exemplo com estes postos, precificada de verdade. */
export function dadosDeTeste(
  itens: readonly ItemDaProposta[] = [
    porHorario('Vigilante', '07:00', '07:00'),
    porHorario('Porteiro', '07:00', '19:00'),
    { cargo: 'Supervisor', quantidade: 1, modo: 'pessoas', jornada: '5x2', turno: '08:00 às 17:00' },
  ],
  d: Partial<DadosDoDocumento> = {},
): DadosDaProposta {
  // The Set leaves one entry per role name even when several items share it, each with a base
  // salary of 200_000 centavos, or R$ 2.000,00.
  const cargos = [...new Set(itens.map(({ cargo }) => cargo))].map(nome => ({ nome, salarioBaseCentavos: 200_000 }))
  // The merge with d is shallow: passing indicadores replaces the whole block, so a test that
  // changes one indicator must supply the others it needs.
  return {
    d: { ...documento, ...d },
    r: precificarPostos(itens, cargos, { ...PRECIFICACAO_PADRAO, diaDaProposta: '2026-09-23' }),
    marca: { cor: null, logoDataUrl: '' },
    valores: valoresDeExemplo,
  }
}

/**
 * The extras are spread last and can replace any field, including id; a new espacos drops the
 * sample title.
 */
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
  // The order of the spreads decides who wins: a slides key inside deck replaces the slides
  // argument, and opcoes can replace T, dados or logo. The same valores feed the texts and the
  // data so that both agree. The non-null assertion means the slides given must form a deck that
  // lerDeck accepts.
  return montarContextoDoDeck(lerDeck({ slides, ...deck })!, {
    T: textosDaProposta({}, ocultos, valores),
    dados: { ...dadosDeTeste(), valores },
    logo: FOTO_DE_TESTE,
    ...opcoes,
  })
}

interface OpcoesDoTeste extends Partial<OpcoesDoContexto> {
  deck?: object
  valores?: Record<string, string>
  ocultos?: string[]
}
