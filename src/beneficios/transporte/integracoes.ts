import type { Funcionario, TrechoDoTransporte } from '@/cadastro/tipos'
import { consultarBaseNaData, resultadoUtilizavel } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { MODOS_DE_TRANSPORTE, nomeDoSistema, sistemaDeCartao, sistemaDoTrecho } from './cartoes'
import { valorDoTrecho } from './valeTransporte'

type PessoaComCartoes = Pick<Funcionario, 'valeTransporte' | 'salarioCentavos'>

export interface LimiteDeRenda {
  limiteCentavos: number
  desde: Dia
}

/** Até que renda o Bilhete Único Intermunicipal vale no dia; nulo enquanto a Base não o tem conferido. */
export function limiteDeRendaDoBilheteUnico(dia: Dia, baseLegal: BaseParaCalculo): LimiteDeRenda | null {
  const resposta = consultarBaseNaData('beneficios.bilhete_unico_intermunicipal.limite_de_renda', dia, baseLegal)
  return resultadoUtilizavel(resposta) ? (resposta.valor as LimiteDeRenda) : null
}

export interface IntegracaoNegada {
  id: string
  nome: string
  motivo: 'sem-cadastro' | 'renda-acima'
  frase: string
}

export interface IntegracoesDaPessoa {
  regras: IntegracaoVt[]
  negadas: IntegracaoNegada[]
  avisos: string[]
  dia: Dia
}

const CHEIAS = 'a pessoa paga as tarifas cheias'
const nomeDa = ({ nome }: IntegracaoVt): string => nome || 'Integração'

/** As integrações que a pessoa pode usar no dia: umas pedem cadastro, e a do bilhete único, renda até um limite. */
export function integracoesDaPessoa(
  integracoes: readonly IntegracaoVt[],
  { valeTransporte, salarioCentavos }: PessoaComCartoes,
  dia: Dia,
  baseLegal: BaseParaCalculo,
): IntegracoesDaPessoa {
  const resposta: IntegracoesDaPessoa = { regras: [], negadas: [], avisos: [], dia }
  const habilitados = (valeTransporte?.cartoes ?? []).filter(({ inativo, bui }) => !inativo && bui)
  const limite = limiteDeRendaDoBilheteUnico(dia, baseLegal)
  for (const integracao of integracoes) {
    const bui = integracao.programa === 'bui'
    const negar = (motivo: IntegracaoNegada['motivo'], frase: string) =>
      resposta.negadas.push({ id: integracao.id, nome: nomeDa(integracao), motivo, frase })
    if (!bui && !integracao.exigeCadastro) {
      resposta.regras.push(integracao)
      continue
    }
    const servem = habilitados.filter(({ operadora }) => !bui || sistemaDeCartao(operadora)?.bui)
    if (!servem.length) {
      negar(
        'sem-cadastro',
        bui
          ? `sem cadastro no BUI — nenhum cartão Riocard ativo da ficha está marcado com o Bilhete Único Intermunicipal habilitado; ${CHEIAS}`
          : `sem cadastro — ${nomeDa(integracao)} exige cadastro, e nenhum cartão ativo da ficha está marcado como habilitado`,
      )
      continue
    }
    const renda = Math.max(0, salarioCentavos ?? 0, ...servem.map(cartao => cartao.rendaDeclaradaCentavos ?? 0))
    if (bui && limite && renda > limite.limiteCentavos) {
      negar(
        'renda-acima',
        `renda acima do limite do BUI — ${formatarCentavos(renda)} passa de ${formatarCentavos(limite.limiteCentavos)} (limite vigente desde ${diaBr(limite.desde)}); ${CHEIAS}`,
      )
      continue
    }
    if (bui && limite && !renda && !resposta.avisos.length)
      resposta.avisos.push(
        `BUI: sem salário-base na ficha e sem renda declarada no cartão — vale a habilitação do cartão; confira se a renda cabe em ${formatarCentavos(limite.limiteCentavos)}.`,
      )
    resposta.regras.push(integracao)
  }
  return resposta
}

interface AceitosDoTrecho {
  principal: string | null
  aceitos: string[]
}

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
  cobertos: TrechoDoTransporte[]
  custo: number
  economia: number
  regra: IntegracaoVt
  sistema: string | null
}

const utilizavel = ({ conducoes, tarifaIds }: IntegracaoVt): boolean => conducoes >= 2 && tarifaIds?.length > 0

/** O cartão em que a viagem inteira se paga: um que todos os trechos aceitem. */
function cartaoComum(aceitosDeCada: readonly AceitosDoTrecho[]): string | null | undefined {
  const comCartao = aceitosDeCada.filter(({ aceitos }) => aceitos.length)
  if (!comCartao.length) return null
  const comuns = comCartao[0]!.aceitos.filter(sistema => comCartao.every(({ aceitos }) => aceitos.includes(sistema)))
  const principais = (sistema: string) => comCartao.filter(({ principal }) => principal === sistema).length
  return comuns.sort((a, b) => principais(b) - principais(a) || compararTexto(nomeDoSistema(a), nomeDoSistema(b)))[0]
}

interface MapaDaRota {
  tabela: readonly TarifaVt[]
  aceitos: ReadonlyMap<string, AceitosDoTrecho>
  /** As que não valeram porque os trechos se pagam em cartões diferentes. */
  recusadas: Map<IntegracaoVt, Set<string>>
}

const aceitosDe = ({ aceitos }: MapaDaRota, { id }: TrechoDoTransporte): AceitosDoTrecho =>
  aceitos.get(id) ?? { principal: null, aceitos: [] }

function melhorIntegracao(
  trechos: readonly TrechoDoTransporte[],
  regras: readonly IntegracaoVt[],
  mapa: MapaDaRota,
): ViagemIntegrada | null {
  const possiveis = regras.flatMap((regra): ViagemIntegrada[] => {
    const cobertos = trechos
      .filter(trecho => {
        const { aceitos } = aceitosDe(mapa, trecho)
        const noCartao = !regra.sistema || !aceitos.length || aceitos.includes(regra.sistema)
        return trecho.tarifaId !== null && regra.tarifaIds.includes(trecho.tarifaId) && noCartao
      })
      .slice(0, regra.conducoes)
    const temExigida = !regra.exigeTarifaId || cobertos.some(({ tarifaId }) => tarifaId === regra.exigeTarifaId)
    if (cobertos.length < 2 || !temExigida) return []
    const cheio = cobertos.reduce((soma, trecho) => soma + valorDoTrecho(trecho, mapa.tabela), 0)
    const custo = Math.max(0, Math.round(regra.tetoCentavos))
    const economia = cheio - custo
    if (economia <= 0) return []
    const deCada = cobertos.map(trecho => aceitosDe(mapa, trecho))
    const sistema = regra.sistema || cartaoComum(deCada)
    if (sistema === undefined) {
      const cartoes = mapa.recusadas.get(regra) ?? new Set()
      for (const { principal } of deCada) if (principal) cartoes.add(principal)
      mapa.recusadas.set(regra, cartoes)
      return []
    }
    return [{ cobertos, custo, economia, regra, sistema }]
  })
  return possiveis.sort((a, b) => b.economia - a.economia || (a.regra.id < b.regra.id ? -1 : 1))[0] ?? null
}

/** O que se paga num dia da rota: passagens simples e viagens integradas, cada uma no seu cartão. */
export function cobrancasDaRota(
  trechos: readonly TrechoDoTransporte[],
  tabela: readonly TarifaVt[],
  { regras, dia }: Pick<IntegracoesDaPessoa, 'regras' | 'dia'>,
): { cobrancas: CobrancaDaRota[]; avisos: string[] } {
  const uteis = regras.filter(utilizavel)
  const comBui = uteis.some(({ programa }) => programa === 'bui')
  const aceitos = new Map(
    trechos.map((trecho): [string, AceitosDoTrecho] => {
      const { sistema, tambem } = sistemaDoTrecho(trecho, tabela, dia)
      const outros = comBui ? tambem.map(outro => outro.sistema) : []
      return [trecho.id, { principal: sistema, aceitos: sistema ? [...new Set([sistema, ...outros])] : [] }]
    }),
  )
  const mapa: MapaDaRota = { tabela, aceitos, recusadas: new Map() }
  const cobrancas = new Map<string, CobrancaDaRota>()
  const cobrar = (chave: string, cobranca: Omit<CobrancaDaRota, 'vezes'>) => {
    const existente = cobrancas.get(chave)
    if (existente) existente.vezes++
    else cobrancas.set(chave, { ...cobranca, vezes: 1 })
  }
  const viagens = Math.max(0, ...trechos.map(({ viagensDia }) => viagensDia))
  for (let viagem = 1; viagem <= viagens; viagem++) {
    let restam = trechos.filter(({ viagensDia }) => viagensDia >= viagem)
    for (let melhor = melhorIntegracao(restam, uteis, mapa); melhor; melhor = melhorIntegracao(restam, uteis, mapa)) {
      const { cobertos, custo, regra, sistema } = melhor
      const trechoIds = cobertos.map(({ id }) => id)
      cobrar(`i:${regra.id}:${trechoIds.join(',')}`, {
        tipo: 'integracao',
        codigo: regra.id,
        descricao: nomeDa(regra),
        valorCentavos: custo,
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
        trechoIds: [trecho.id],
        sistema: aceitosDe(mapa, trecho).principal,
      })
  }
  const usadas = new Set([...cobrancas.values()].map(({ codigo }) => codigo))
  const avisos = [...mapa.recusadas]
    .filter(([{ id }]) => !usadas.has(id))
    .map(
      ([regra, sistemas]) =>
        `${nomeDa(regra)} não vale para esta rota: os trechos se pagam em cartões diferentes (${[...sistemas].map(nomeDoSistema).join(' e ')}), e uma integração só acontece dentro de um cartão — ${CHEIAS}. Se o bilhete integrado é pago num cartão só, diga qual em Parâmetros DP → Integrações.`,
    )
  return { cobrancas: [...cobrancas.values()], avisos }
}

export const custoDiaDaRota = (
  trechos: readonly TrechoDoTransporte[],
  tabela: readonly TarifaVt[],
  integracoes: Pick<IntegracoesDaPessoa, 'regras' | 'dia'>,
): number =>
  cobrancasDaRota(trechos, tabela, integracoes).cobrancas.reduce(
    (soma, { valorCentavos, vezes }) => soma + valorCentavos * vezes,
    0,
  )

export interface CartaoDoTrecho {
  /** O que o sistema escolheria sozinho. */
  derivado: string | null
  porqueDerivado: string
  escolhido: string | null
  /** Em que cartões este trecho é pago nesta rota. */
  pagoEm: string[]
}

export function cartoesDosTrechos(
  trechos: readonly TrechoDoTransporte[],
  tabela: readonly TarifaVt[],
  integracoes: IntegracoesDaPessoa,
): ReadonlyMap<string, CartaoDoTrecho> {
  const { cobrancas } = cobrancasDaRota(trechos, tabela, integracoes)
  return new Map(
    trechos.map(trecho => {
      const { sistema, porque } = sistemaDoTrecho({ ...trecho, cartao: null }, tabela, integracoes.dia)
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
