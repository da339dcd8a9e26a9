/*
 * Works out which card system pays for each leg of a commute and which of a person's cards belongs
 * to that system. sistemaDoTrecho takes the card set on the leg or else finds the leg's fare in
 * the table, and sistemaDaTarifa takes the card named on the fare or else searches the dated rules
 * by place and mode. Every result carries its reason in `porque`, and an undecided one has a null
 * `sistema` instead of a guess. On the other side, sistemaDoCartao reduces a registered card to a
 * system id, so the two can be matched.
 */
import type { CartaoDeVt, TrechoDeVt } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { palavras, paraComparar } from '@/data/texto/basico'
import type { LugarDaTarifa, ModoDeTransporte, TarifaVt } from '../tipos'
import { registrosDe } from './valeTransporte'

interface SistemaDeCartao {
  id: CartaoDeVt['operadora']
  nome: string
  /** Em que a operadora reconhece a pessoa. */
  identificaPor: 'cartao' | 'cpf'
  /** O Bilhete Único Intermunicipal corre neste cartão. */
  bui?: true
}

export const SISTEMAS_DE_CARTAO: readonly SistemaDeCartao[] = [
  { id: 'riocard', nome: 'Riocard Mais', identificaPor: 'cartao', bui: true },
  { id: 'jae', nome: 'Jaé', identificaPor: 'cartao' },
  { id: 'outra', nome: 'Outro cartão', identificaPor: 'cpf' },
]

export const sistemaDeCartao = (id: string | null): SistemaDeCartao | undefined =>
  SISTEMAS_DE_CARTAO.find(sistema => sistema.id === id)

/**
 * An id outside the list is shown as it is, since a fare may name a card system of its own; only
 * null gets the fallback phrase.
 */
export const nomeDoSistema = (id: string | null): string => sistemaDeCartao(id)?.nome ?? id ?? 'sem cartão definido'

/** Quem escolheu "outra" e digitou o nome de uma operadora conhecida tem o cartão dela. */
export function sistemaDoCartao({ operadora, operadoraNome }: CartaoDeVt): string {
  // An unknown operator id also falls through to the typed name, and ends as "outra" when nothing
  // matches.
  if (operadora !== 'outra' && sistemaDeCartao(operadora)) return operadora
  const digitado = palavras(operadoraNome)
  return SISTEMAS_DE_CARTAO.find(({ id }) => digitado.includes(id))?.id ?? 'outra'
}

type Cartoes = readonly CartaoDeVt[] | null | undefined

/**
 * `operadora` stays as registered and the resolved id goes into `sistema`, so the two can differ:
 * "outra" on the card, "riocard" as the system.
 */
export const cartoesAtivos = (cartoes: Cartoes): (CartaoDeVt & { sistema: string })[] =>
  registrosDe(cartoes)
    .filter(({ inativo }) => !inativo)
    .map(cartao => ({ ...cartao, sistema: sistemaDoCartao(cartao) }))

/** Só o ativo: crédito mandado a um cartão desativado se perde. */
export const cartaoDoSistema = (cartoes: Cartoes, sistema: string): CartaoDeVt | undefined =>
  registrosDe(cartoes).find(cartao => !cartao.inativo && sistemaDoCartao(cartao) === sistema)

/** O mês inteiro segue as regras de um dia só, ou a divisão por cartão não fecharia com o valor do dia. */
export const diaDaCompetencia = (competencia: Mes): Dia => `${competencia}-01`

export const MODOS_DE_TRANSPORTE: Readonly<Record<ModoDeTransporte, string>> = {
  onibus: 'Ônibus',
  metro: 'Metrô',
  trem: 'Trem',
  barca: 'Barca',
  vlt: 'VLT',
  brt: 'BRT',
}

/** Outro cartão que se aceita na mesma tarifa; com `programa`, só de quem o usa. */
interface TambemAceito {
  sistema: string
  programa?: 'bui'
}

/**
 * Both `desde` and `ate` are inclusive. A missing place field widens the rule but also makes it
 * lose to a more specific one.
 */
export interface RegraDeCartao {
  id: string
  desde: Dia
  ate?: Dia
  uf: string
  /** Ausente, o estado inteiro. */
  municipio?: string
  /** Ausente, vale para as duas. */
  escopo?: 'municipal' | 'intermunicipal'
  modos: readonly ModoDeTransporte[]
  sistema: string
  tambemAceito?: readonly TambemAceito[]
  fonte: string
}

export const MUNICIPIO_DO_RIO: LugarDaTarifa = { uf: 'RJ', municipio: 'Rio de Janeiro', escopo: 'municipal' }
export const ESTADO_DO_RIO: LugarDaTarifa = { uf: 'RJ', escopo: 'intermunicipal' }

/**
 * Metro, train and ferry are absent, so a municipal fare for one of them in Rio matches no rule
 * and comes back without a system.
 */
const DO_MUNICIPIO: readonly ModoDeTransporte[] = ['onibus', 'brt', 'vlt']
/**
 * The day right after the Riocard rule ends. A gap would leave fares with no rule, and an overlap
 * would make two equally specific rules name different cards, which counts as ambiguous.
 */
const JAE_NO_MUNICIPIO: Dia = '2025-08-02'

/** Em que cartão se paga cada tarifa, lugar por lugar. */
const REGRAS_DE_CARTAO: readonly RegraDeCartao[] = [
  {
    id: 'rio-municipal-riocard',
    desde: '2010-11-06',
    ate: '2025-08-01',
    ...MUNICIPIO_DO_RIO,
    modos: DO_MUNICIPIO,
    sistema: 'riocard',
    fonte: 'até 01/08/2025 o transporte municipal do Rio se pagava no Riocard',
  },
  {
    id: 'rio-municipal-jae',
    desde: JAE_NO_MUNICIPIO,
    ...MUNICIPIO_DO_RIO,
    modos: DO_MUNICIPIO,
    sistema: 'jae',
    tambemAceito: [{ sistema: 'riocard', programa: 'bui' }],
    fonte: 'o transporte municipal do Rio se paga no Jaé; o Riocard, só para quem usa o Bilhete Único Intermunicipal',
  },
  {
    id: 'rj-riocard',
    desde: '2010-02-01',
    ...ESTADO_DO_RIO,
    modos: ['onibus', 'metro', 'trem', 'barca'],
    sistema: 'riocard',
    fonte: 'o transporte intermunicipal do Rio de Janeiro se paga no Riocard',
  },
]

export interface SistemaDaTarifa {
  sistema: string | null
  tambem: readonly TambemAceito[]
  porque: string
  regraId?: string
}

const semSistema = (porque: string): SistemaDaTarifa => ({ sistema: null, tambem: [], porque })
/**
 * The strict test comes first and also settles two missing values; only then are the names
 * compared in normalized form.
 */
const mesmoNome = (a: string | undefined, b: string | undefined): boolean =>
  a === b || paraComparar(a) === paraComparar(b)
/**
 * City weighs 2 and scope 1, so a rule with only a city (2) beats one with only a scope (1), and
 * one with both (3) beats either.
 */
const especificidade = ({ municipio, escopo }: RegraDeCartao): number => (municipio ? 2 : 0) + (escopo ? 1 : 0)

export function sistemaDaTarifa(
  tarifa: Pick<TarifaVt, 'sistema' | 'abrangencia' | 'modo'> | undefined,
  dia: Dia,
  regras: readonly RegraDeCartao[] = REGRAS_DE_CARTAO,
): SistemaDaTarifa {
  if (!tarifa) return semSistema('trecho sem tarifa da tabela')
  const escolhido = String(tarifa.sistema ?? '').trim()
  // A card named on the fare skips the rules altogether, so the date has no effect and no
  // alternative card is offered.
  if (escolhido) return { sistema: escolhido, tambem: [], porque: 'escolhido na tabela de tarifas' }
  const lugar = tarifa.abrangencia
  if (!lugar) return semSistema('a tarifa não diz onde vale (UF/município) nem o cartão')
  const candidatas = regras.filter(
    regra =>
      regra.desde <= dia &&
      (!regra.ate || dia <= regra.ate) &&
      (!regra.escopo || regra.escopo === lugar.escopo) &&
      regra.modos.includes(tarifa.modo) &&
      mesmoNome(regra.uf, lugar.uf) &&
      (!regra.municipio || mesmoNome(regra.municipio, lugar.municipio)),
  )
  // With no candidates this is -Infinity, the filter below yields nothing and `regra` is
  // undefined, which the next check turns into a reason.
  const maior = Math.max(...candidatas.map(especificidade))
  const [regra, ...outras] = candidatas.filter(candidata => especificidade(candidata) === maior)
  if (!regra) return semSistema(`nenhuma regra de cartão para ${tarifa.modo} em ${lugar.municipio || lugar.uf}`)
  // A tie is a conflict only when the tied rules name different cards. If they agree, the first in
  // list order supplies the alternatives, the reason and the rule id.
  const sistemas = [...new Set([regra, ...outras].map(({ sistema }) => sistema))]
  return sistemas.length > 1
    ? semSistema(`o mapa de cartões é ambíguo aqui (${sistemas.map(nomeDoSistema).join(' ou ')})`)
    : { sistema: regra.sistema, tambem: regra.tambemAceito ?? [], porque: regra.fonte, regraId: regra.id }
}

export function sistemaDoTrecho(
  { cartao, tarifaId, modo }: TrechoDeVt,
  tabela: readonly TarifaVt[],
  dia: Dia,
): SistemaDaTarifa & { escolhidoNaFicha: boolean } {
  if (cartao) return { sistema: cartao, tambem: [], porque: 'escolhido na ficha', escolhidoNaFicha: true }
  // A fare id no longer in the table leaves just the mode, so sistemaDaTarifa answers that the
  // fare does not say where it is valid. A leg with no fare id at all gets its own reason.
  const derivado = tarifaId
    ? sistemaDaTarifa(tabela.find(tarifa => tarifa?.id === tarifaId) ?? { modo }, dia)
    : semSistema('tarifa avulsa (fora da tabela)')
  return { ...derivado, escolhidoNaFicha: false }
}
