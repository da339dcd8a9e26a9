/*
 * Works out what one day of the route costs, as a list of charges with a price and a number of
 * times. cobrancasDaRota fills in missing ids, reads the integration rules, maps the legs to the
 * cards they accept, then splits the day into groups of trips made over the same legs. Within a
 * group it takes the integration that saves the most, removes the legs it covers and tries again;
 * what is left is charged as simple fares. Rules refused for want of a shared card gather in one
 * map during the run and become warnings at the end.
 */
import type { TrechoDeVt } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { MODOS_DE_TRANSPORTE, nomeDoSistema, sistemaDoTrecho } from './cartoes'
import { CHEIAS, type Integracoes, lerIntegracoes, nomeDaIntegracao } from './integracoes'
import { ehNumero } from './regraDeDesconto'
import { registrosDe, valorDoTrecho } from './valeTransporte'

interface AceitosDoTrecho {
  principal: string | null
  aceitos: string[]
  porque: string
}

type MapaDosAceitos = ReadonlyMap<string, AceitosDoTrecho>

/** As que não valeram porque os trechos se pagam em cartões diferentes, com esses cartões. */
type Recusadas = Map<IntegracaoVt, Set<string>>

/**
 * valorCentavos is the price of one trip and vezes how often it is paid in the day, so the cost is
 * their product.
 */
export interface CobrancaDaRota {
  tipo: 'trecho' | 'integracao'
  codigo: string
  descricao: string
  valorCentavos: number
  vezes: number
  trechoIds: string[]
  sistema: string | null
}

interface ViagemIntegrada {
  cobertos: TrechoDeVt[]
  custo: number
  economia: number
  regra: IntegracaoVt
  sistema: string | null
}

// Um preço ilegível não pode virar viagem de graça.
const utilizavel = ({ conducoes, tarifaIds, tetoCentavos }: IntegracaoVt): boolean =>
  conducoes >= 2 && Array.isArray(tarifaIds) && tarifaIds.length > 0 && ehNumero(tetoCentavos)

export const sistemasAceitosDosTrechos = (
  trechos: readonly TrechoDeVt[],
  tabela: readonly TarifaVt[],
  programas: ReadonlySet<string>,
  dia: Dia,
): MapaDosAceitos =>
  new Map(
    trechos.map(trecho => {
      const { sistema, tambem, porque } = sistemaDoTrecho(trecho, tabela, dia)
      // A second card tied to a programme counts only if that programme is in the set received,
      // which cobrancasDaRota fills from the usable rules. A leg with no main card gets an empty
      // list, which later reads as no restriction.
      const outros = tambem.filter(({ programa }) => !programa || programas.has(programa)).map(outro => outro.sistema)
      return [trecho.id, { principal: sistema, aceitos: sistema ? [...new Set([sistema, ...outros])] : [], porque }]
    }),
  )

/** Um cartão que todos os trechos aceitem: nulo se nenhum trecho tem cartão, indefinido se não há um em comum. */
function cartaoComum(aceitosDeCada: readonly AceitosDoTrecho[]): string | null | undefined {
  const comCartao = aceitosDeCada.filter(({ aceitos }) => aceitos.length)
  if (!comCartao.length) return null
  const comuns = comCartao[0]!.aceitos.filter(sistema => comCartao.every(({ aceitos }) => aceitos.includes(sistema)))
  const principais = (sistema: string) => comCartao.filter(({ principal }) => principal === sistema).length
  // With legs accepting [A, B], [B] and nothing, the third is ignored and B is the answer. Among
  // several shared cards the one that is main for more legs wins, then the name decides; an empty
  // list yields undefined at [0].
  return comuns.sort((a, b) => principais(b) - principais(a) || compararTexto(nomeDoSistema(a), nomeDoSistema(b)))[0]
}

function melhorIntegracao(
  trechos: readonly TrechoDeVt[],
  tabela: readonly TarifaVt[],
  regras: readonly IntegracaoVt[],
  mapa: MapaDosAceitos,
  recusadas: Recusadas,
): ViagemIntegrada | null {
  const possiveis = regras.flatMap((regra): ViagemIntegrada[] => {
    // Takes the first matching legs in route order, up to conducoes. Two are enough, so a rule for
    // three can also cover two.
    const cobertos = trechos
      .filter(({ id, tarifaId }) => {
        const { aceitos } = mapa.get(id)!
        const noCartao = !regra.sistema || !aceitos.length || aceitos.includes(regra.sistema)
        return tarifaId !== null && regra.tarifaIds.includes(tarifaId) && noCartao
      })
      .slice(0, regra.conducoes)
    const temExigida = !regra.exigeTarifaId || cobertos.some(({ tarifaId }) => tarifaId === regra.exigeTarifaId)
    if (cobertos.length < 2 || !temExigida) return []
    const custo = inteiroPositivo(regra.tetoCentavos)
    // Legs worth 760 and 790 under a ceiling of 855 save 1550 - 855 = 695. A rule that saves
    // nothing is dropped before the card check, so it raises no warning either.
    const economia = cobertos.reduce((soma, trecho) => soma + valorDoTrecho(trecho, tabela), 0) - custo
    if (economia <= 0) return []
    const deCada = cobertos.map(({ id }) => mapa.get(id)!)
    const sistema = regra.sistema || cartaoComum(deCada)
    // Null is a valid result here, for legs with no known card; undefined alone means refusal.
    if (sistema !== undefined) return [{ cobertos, custo, economia, regra, sistema }]
    recusadas.set(regra, new Set(deCada.flatMap(({ principal }) => principal ?? [])))
    return []
  })
  // Equal savings are settled by id, so the order of the rules does not change the charge.
  return possiveis.sort((a, b) => b.economia - a.economia || (a.regra.id < b.regra.id ? -1 : 1))[0] ?? null
}

const viagensDe = ({ viagensDia }: TrechoDeVt): number => inteiroPositivo(viagensDia)

/** A ida, a volta e as que houver: as viagens feitas dos mesmos trechos vêm juntas. */
function viagensDoDia(trechos: readonly TrechoDeVt[]) {
  // Legs made 2, 2 and 1 times a day give steps 1 and 2: the three legs once together, then the
  // first two once more. Legs with zero trips drop out.
  const degraus = [...new Set(trechos.map(viagensDe))].filter(Boolean).sort((a, b) => a - b)
  return degraus.map((degrau, i) => ({
    daViagem: trechos.filter(trecho => viagensDe(trecho) >= degrau),
    vezes: degrau - (degraus[i - 1] ?? 0),
  }))
}

const avisoDosCartoes = (regra: IntegracaoVt, sistemas: ReadonlySet<string>): string =>
  `${nomeDaIntegracao(regra)} não vale para esta rota: os trechos se pagam em cartões diferentes (${[...sistemas].map(nomeDoSistema).join(' e ')}), e uma integração só acontece dentro de um cartão — ${CHEIAS}. Se o bilhete integrado é pago num cartão só, diga qual em Parâmetros DP → Integrações.`

/** O que se paga num dia da rota: passagens simples e viagens integradas, cada uma no seu cartão. */
export function cobrancasDaRota(
  guardados: readonly TrechoDeVt[] | null | undefined,
  tabelaGuardada: readonly TarifaVt[] | null | undefined,
  integracoes?: Integracoes,
): { cobrancas: CobrancaDaRota[]; avisos: string[] } {
  // Dois trechos sem id seriam cobrados como um só.
  const trechos = registrosDe(guardados).map((trecho, i) => (trecho.id ? trecho : { ...trecho, id: `#${i}` }))
  const tabela = registrosDe(tabelaGuardada)
  const { regras, dia } = lerIntegracoes(integracoes)
  const uteis = regras.filter(utilizavel)
  const mapa = sistemasAceitosDosTrechos(trechos, tabela, new Set(uteis.flatMap(({ programa }) => programa ?? [])), dia)
  const recusadas: Recusadas = new Map()
  const cobrancas = new Map<string, CobrancaDaRota>()
  // The same charge can come back in a later step. The key joins them: a fare charged once in step
  // 1 and once in step 2 ends as one entry with vezes 2.
  const cobrar = (chave: string, cobranca: CobrancaDaRota) =>
    cobrancas.set(chave, { ...cobranca, vezes: cobranca.vezes + (cobrancas.get(chave)?.vezes ?? 0) })

  for (const { daViagem, vezes } of viagensDoDia(trechos)) {
    let restam = daViagem
    const proxima = () => melhorIntegracao(restam, tabela, uteis, mapa, recusadas)
    // The loop ends because a found integration covers at least two legs, and the filter below
    // takes those same objects out of restam.
    for (let melhor = proxima(); melhor; melhor = proxima()) {
      const { cobertos, custo, regra, sistema } = melhor
      const trechoIds = cobertos.map(({ id }) => id)
      cobrar(`i:${regra.id}:${trechoIds.join(',')}`, {
        tipo: 'integracao',
        codigo: regra.id,
        descricao: nomeDaIntegracao(regra),
        valorCentavos: custo,
        vezes,
        trechoIds,
        sistema,
      })
      restam = restam.filter(trecho => !cobertos.includes(trecho))
    }
    for (const trecho of restam)
      cobrar(`t:${trecho.id}`, {
        tipo: 'trecho',
        codigo: trecho.tarifaId ?? '',
        descricao: trecho.descricao || MODOS_DE_TRANSPORTE[trecho.modo] || 'Condução',
        valorCentavos: valorDoTrecho(trecho, tabela),
        vezes,
        trechoIds: [trecho.id],
        sistema: mapa.get(trecho.id)!.principal,
      })
  }
  const lista = [...cobrancas.values()]
  // A rule refused in one step may have been charged in another; the warning would then be false,
  // so it is left out.
  const usada = ({ id }: IntegracaoVt) => lista.some(({ tipo, codigo }) => tipo === 'integracao' && codigo === id)
  const avisos = [...recusadas].flatMap(([regra, sistemas]) => (usada(regra) ? [] : avisoDosCartoes(regra, sistemas)))
  return { cobrancas: lista, avisos }
}

export const somaDasCobrancas = (cobrancas: readonly CobrancaDaRota[]): number =>
  cobrancas.reduce((soma, { valorCentavos, vezes }) => soma + valorCentavos * vezes, 0)

export const custoDiaDaRota = (...rota: Parameters<typeof cobrancasDaRota>): number =>
  somaDasCobrancas(cobrancasDaRota(...rota).cobrancas)
