/*
 * Divides each person's monthly transport load among card systems and totals the result per
 * system, with the operator's fee. The route's charges are grouped by system when they add up to
 * the daily value; otherwise the whole amount is one part with a null system. That loose part then
 * goes to the person's only active card or is left out with a reason. The summary runs the same
 * division for each person with a load, so its lines agree with the per-person orders.
 */
import type { Funcionario, ValeTransporteDaFicha } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { IntegracaoVt, TarifaVt, TaxaDatada } from '../tipos'
import { cartoesAtivos, diaDaCompetencia, MODOS_DE_TRANSPORTE, nomeDoSistema } from './cartoes'
import { cobrancasDaRota, sistemasAceitosDosTrechos, somaDasCobrancas } from './cobrancas'
import { type Integracoes, integracoesDaPessoa, lerIntegracoes, type PessoaComCartoes } from './integracoes'
import { type CompraPorSistema, type TaxaDaOperadora, taxaDaOperadora } from './taxaDaOperadora'
import { registrosDe } from './valeTransporte'

export interface ParteDoVt {
  sistema: string | null
  valorDiaCentavos: number
  carregarCentavos: number
}

interface ValorDoMes {
  valorDiaCentavos: number
  dias: number
}

interface RotaDaPessoa {
  vt: ValeTransporteDaFicha | null | undefined
  tabela: readonly TarifaVt[]
  integracoes?: Integracoes
}

/**
 * Number turns the test into 0 or 1, so a null system sorts after the others and two named systems
 * tie.
 */
const semSistemaPorUltimo = (a: { sistema: string | null }, b: { sistema: string | null }): number =>
  Number(a.sistema === null) - Number(b.sistema === null)

/**
 * The Set counts two cards of one system as one, which matters where a single active system
 * decides the destination.
 */
const sistemasAtivos = (vt: RotaDaPessoa['vt']): string[] => [
  ...new Set(cartoesAtivos(vt?.cartoes).map(({ sistema }) => sistema)),
]

/**
 * The reasons go from general to particular: no route, a route that does not match the value, and
 * only then the legs one by one. A leg that has a principal system gives no reason.
 */
function porQueSemCartao({ vt, tabela, integracoes }: RotaDaPessoa, decomposto: boolean): string[] {
  const trechos = registrosDe(vt?.trechos)
  if (!trechos.length) return ['o valor vem do perfil de benefício (sem rota)']
  if (!decomposto) return ['o valor-dia não fecha com a rota traçada — confira as tarifas dos trechos']
  const aceitos = sistemasAceitosDosTrechos(trechos, registrosDe(tabela), new Set(), lerIntegracoes(integracoes).dia)
  const motivos = trechos.flatMap(({ id, descricao, modo }) => {
    // Relies on the result having an entry for the id of each leg passed in; without one, the
    // destructuring would throw.
    const { principal, porque } = aceitos.get(id)!
    return principal ? [] : `${descricao || MODOS_DE_TRANSPORTE[modo] || 'trecho'}: ${porque}`
  })
  // Legs with the same description and cause would repeat the same sentence.
  return [...new Set(motivos)]
}

/** Só se divide pela rota o valor que fecha com ela, centavo por centavo. */
function partesPorSistema(pedido: ValorDoMes & RotaDaPessoa) {
  const valorDia = inteiroPositivo(pedido.valorDiaCentavos)
  const dias = inteiroPositivo(pedido.dias)
  const { cobrancas, avisos } = cobrancasDaRota(pedido.vt?.trechos, pedido.tabela, pedido.integracoes)
  // Both sides must match to the centavo: 940 + 1710 closes with 2650 but not with 2700. A daily
  // value of 0 does not count as decomposed, even when the charges also add up to 0.
  const decomposto = valorDia > 0 && somaDasCobrancas(cobrancas) === valorDia
  const porSistema = decomposto
    ? [
        ...agruparPor(
          cobrancas.filter(({ valorCentavos }) => valorCentavos > 0),
          ({ sistema }) => sistema,
        ),
      ].map(([sistema, dele]) => ({ sistema, valorDiaCentavos: somaDasCobrancas(dele) }))
    : [{ sistema: null, valorDiaCentavos: valorDia }]
  // Each part is multiplied by the days here, after grouping. With zero days the loads are 0 and
  // no part remains.
  const partes = porSistema
    .map((parte): ParteDoVt => ({ ...parte, carregarCentavos: parte.valorDiaCentavos * dias }))
    .filter(({ carregarCentavos }) => carregarCentavos > 0)
    .sort(semSistemaPorUltimo)
  const ativos = sistemasAtivos(pedido.vt)
  // faltaCartao lists the systems the route needs and the person has no active card for. The
  // reasons are worked out only if some part has no system.
  return {
    partes,
    decomposto,
    faltaCartao: partes.flatMap(({ sistema }) => (sistema && !ativos.includes(sistema) ? sistema : [])),
    semCartaoPorque: partes.some(({ sistema }) => !sistema) ? porQueSemCartao(pedido, decomposto) : [],
    avisos,
  }
}

interface PedidoDaPessoa extends ValorDoMes {
  pessoa: PessoaComCartoes
  tabela: readonly TarifaVt[]
  integracoesDoAmbiente: readonly IntegracaoVt[]
  dia: Dia
}

/**
 * What is left in pedido after the destructuring is the table, the daily value and the days, which
 * pass through unchanged.
 */
const partesDoVtDaPessoa = (
  { pessoa, integracoesDoAmbiente, dia, ...pedido }: PedidoDaPessoa,
  baseLegal: BaseParaCalculo,
) =>
  partesPorSistema({
    ...pedido,
    vt: pessoa.valeTransporte,
    integracoes: integracoesDaPessoa(integracoesDoAmbiente, pessoa, dia, baseLegal),
  })

export interface VtDaPessoa extends ValorDoMes {
  func: PessoaComCartoes & Pick<Funcionario, 'id' | 'nome' | 'empresaId'>
  carregarCentavos: number
}

interface TransporteDoMes {
  competencia: Mes
  tabela: readonly TarifaVt[]
  integracoes: readonly IntegracaoVt[]
}

/**
 * Narrows sistema to a string: a part of this type has a card to go to.
 */
export interface ParteNoCartao extends ParteDoVt {
  sistema: string
  /** Um nulo entre eles marca o valor que não tinha cartão. */
  sistemasDoItem: (string | null)[]
  /**
   * Present only when a loose amount was moved to this card.
   */
  nota?: string
}

export interface VtDividido {
  partes: ParteNoCartao[]
  /** O que não entra em pedido nenhum. */
  fora: { valorCentavos: number; motivo: string } | null
}

/**
 * Trusts the split by route only when it adds up to the load shown on the screen. With 2650 × 20 =
 * 53.000 and a typed load of 60.000, the split is discarded and a single part of 60.000 without a
 * system is returned.
 */
function partesDaCarga(
  { func, valorDiaCentavos, dias, carregarCentavos }: VtDaPessoa,
  { competencia, tabela, integracoes }: TransporteDoMes,
  baseLegal: BaseParaCalculo,
): { partes: ParteDoVt[]; semCartaoPorque: string[] } {
  const carga = inteiroPositivo(carregarCentavos)
  const dia = diaDaCompetencia(competencia)
  const pelaRota = partesDoVtDaPessoa(
    { pessoa: func, tabela, integracoesDoAmbiente: integracoes, dia, valorDiaCentavos, dias },
    baseLegal,
  )
  if (pelaRota.partes.reduce((soma, parte) => soma + parte.carregarCentavos, 0) === carga) return pelaRota
  const inteira = { sistema: null, valorDiaCentavos: inteiroPositivo(valorDiaCentavos), carregarCentavos: carga }
  // A load of 0 gives no part at all, so nothing is left over to place.
  return { partes: carga ? [inteira] : [], semCartaoPorque: ['o "A carregar" da tela não é valor-dia × dias'] }
}

/**
 * These two texts are both written into the reason and searched for in it by faltaDeCartao, so the
 * wording has to come from the same constants.
 */
const SEM_CARTAO_ATIVO = 'e a ficha não tem cartão ativo.'
const SEM_SABER_O_CARTAO = 'e não dá para saber em qual carregar sem a rota por trecho.'

/** Em poucas palavras, para juntar quem ficou fora pela mesma razão; nulo se o motivo não é o cartão. */
export function faltaDeCartao(motivo: string): string | null {
  if (motivo.includes(SEM_CARTAO_ATIVO)) return 'sem cartão'
  return motivo.includes(SEM_SABER_O_CARTAO) ? 'sem saber em que cartão carregar' : null
}

/**
 * Joins why the amount has no card with what the person's record offers: no active card, or
 * several to choose from.
 */
function porQueFicaFora(motivos: readonly string[], ativos: readonly string[]): string {
  const cartoes = ativos.length
    ? `a ficha tem ${ativos.map(nomeDoSistema).join(' e ')}, ${SEM_SABER_O_CARTAO}`
    : `${SEM_CARTAO_ATIVO} Cadastre o cartão da pessoa na ficha (ou trace a rota) para o sistema saber a operadora.`
  return `${motivos.join('; ') || 'o sistema não sabe em que cartão carregar'} — ${cartoes}`
}

/** Uma linha para o pedido de cada operadora. O que não tem cartão vai para o único da pessoa, ou fica fora. */
export function dividirVtPorCartao(pessoa: VtDaPessoa, mes: TransporteDoMes, baseLegal: BaseParaCalculo): VtDividido {
  const { partes: todas, semCartaoPorque } = partesDaCarga(pessoa, mes, baseLegal)
  // Takes the parts that already know their system; the one without is handled next.
  const partes = todas.flatMap(({ sistema, ...valores }): ParteNoCartao[] =>
    sistema ? [{ sistema, ...valores, sistemasDoItem: [sistema] }] : [],
  )
  // One find is enough, since parts are grouped by system and a load that was not split is a
  // single part.
  const solta = todas.find(({ sistema }) => !sistema)
  if (!solta) return { partes, fora: null }

  const ativos = sistemasAtivos(pessoa.func.valeTransporte)
  const [sistema] = ativos
  // With no active system, or more than one, there is no sure destination and the amount stays
  // out.
  if (!sistema || ativos.length > 1)
    return { partes, fora: { valorCentavos: solta.carregarCentavos, motivo: porQueFicaFora(semCartaoPorque, ativos) } }

  // If the route already gave this card a part, both are added into one line. For example, 18.800
  // of the bus and 12.000 of a loose leg make 30.800.
  const dele = partes.find(parte => parte.sistema === sistema)
  const somada: ParteNoCartao = {
    sistema,
    valorDiaCentavos: solta.valorDiaCentavos + (dele?.valorDiaCentavos ?? 0),
    carregarCentavos: solta.carregarCentavos + (dele?.carregarCentavos ?? 0),
    sistemasDoItem: [sistema, null],
    nota: `${pessoa.func.nome}: ${semCartaoPorque[0] ?? 'parte sem cartão definido'} — foi para o ${nomeDoSistema(sistema)} por ser o único cartão ativo da ficha.`,
  }
  // Swaps the part in place, which keeps the order of the others; a card that had no part yet goes
  // to the end.
  return { partes: dele ? partes.map(parte => (parte === dele ? somada : parte)) : [...partes, somada], fora: null }
}

export interface VtDoSistema {
  sistema: string | null
  nome: string
  carregarCentavos: number
  pessoas: number
  taxaCentavos: number
  /**
   * The first fee charged, as a sample of the rate; taxaCentavos is the sum over the companies.
   */
  taxa: TaxaDaOperadora | null
  taxaPorPadrao: boolean
  empresasNoPortal: number
}

interface PedidoDoResumo extends TransporteDoMes {
  pessoas: readonly VtDaPessoa[]
  compraPorEmpresa?: Readonly<Partial<Record<string, { compraPorSistema?: CompraPorSistema | null } | null>>>
  taxas?: readonly TaxaDatada[]
}

const somaDasCargas = (cargas: readonly { centavos: number }[]): number =>
  cargas.reduce((soma, { centavos }) => soma + centavos, 0)

/** A taxa sai do total de cada empresa, que é quem compra. */
export function resumoVtPorSistema(
  { pessoas, compraPorEmpresa, taxas, ...mes }: PedidoDoResumo,
  baseLegal: BaseParaCalculo,
): VtDoSistema[] {
  // People with nothing to load are left out before the division, so they do not count in pessoas
  // either.
  const cargas = pessoas
    .filter(({ carregarCentavos }) => carregarCentavos > 0)
    .flatMap(pessoa => {
      const { partes, fora } = dividirVtPorCartao(pessoa, mes, baseLegal)
      // What was left out becomes a load without a system, and so still shows in the summary.
      const soltas = fora ? [{ sistema: null, carregarCentavos: fora.valorCentavos }] : []
      return [...partes, ...soltas].map(({ sistema, carregarCentavos }) => ({
        sistema,
        centavos: carregarCentavos,
        func: pessoa.func,
      }))
    })
  const dia = diaDaCompetencia(mes.competencia)
  return [...agruparPor(cargas, ({ sistema }) => sistema)]
    .map(([sistema, doSistema]): VtDoSistema => {
      // The fee is asked for once per company, on that company's own total. People without a
      // company share the '' group, and the line without a system has no operator to charge a fee.
      const compras = sistema
        ? [...agruparPor(doSistema, ({ func }) => func.empresaId ?? '')].map(([empresaId, dela]) =>
            taxaDaOperadora(sistema, somaDasCargas(dela), dia, compraPorEmpresa?.[empresaId]?.compraPorSistema, taxas),
          )
        : []
      // Purchases without a fee disappear here, so cobradas[0] is the first company that really
      // pays one.
      const cobradas = compras.flatMap(({ taxa }) => taxa ?? [])
      // People are counted by id, so someone with two loads in the same system would count once.
      return {
        sistema,
        nome: nomeDoSistema(sistema),
        carregarCentavos: somaDasCargas(doSistema),
        pessoas: new Set(doSistema.map(({ func }) => func.id)).size,
        taxaCentavos: somaDasCargas(cobradas),
        taxa: cobradas[0] ?? null,
        taxaPorPadrao: compras.some(({ porPadrao }) => porPadrao),
        empresasNoPortal: compras.filter(({ modo }) => modo === 'portal').length,
      }
    })
    .sort((a, b) => semSistemaPorUltimo(a, b) || compararTexto(a.nome, b.nome))
}
