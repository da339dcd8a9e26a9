import { iguais } from '@nuvem/comum/consulta'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario, TrechoDeVt } from '@/cadastro/tipos'
import { type Dia, type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { naData } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { salarioDaCompetencia } from '@/folha/salario/salarioDaCompetencia'
import { mesDaPessoa, type OpcoesDaCompra } from '../compraDeBeneficio'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import { vtPorMes } from '../pedidos/compraDaPessoa'
import { SEM_POSTO } from '../pedidos/tipos'
import type { DiasDoBeneficio } from '../politica/dias'
import { VALE_DO_TIPO } from '../politica/itens'
import type { TipoDeVale } from '../tipos'
import { registrosDe } from '../transporte/valeTransporte'
import { valeTransporteDoDia } from '../transporte/valeTransporteDoDia'
import { dividirVtPorCartao } from '../transporte/vtPorCartao'
import {
  type DiaDaFrequencia,
  type DiaRealizado,
  diasRealizadosDoBeneficio,
  plantoesRealizados,
} from './diasRealizados'
import { noPosto, somarPorPosto, totalDosPostos } from './somas'
import type { PorPosto, VtDoPedido } from './tipos'

export interface ValeRealizado {
  centavos: number
  vales: number
  porPosto: PorPosto
  descontoCentavos: number
  /** O que a folha do mês já descontou: o dos dias de escala, no posto da lotação. */
  descontoNaFolhaCentavos: number
  explicacao: string[]
}

export interface RealizadoDoMes {
  competencia: Mes
  semPonto: boolean
  dias: DiasDoBeneficio
  vt: {
    porCartao: Map<string, { centavos: number; dias: number; porPosto: PorPosto }>
    frases: string[]
    semCartaoCentavos: number
  }
  vr: ValeRealizado
  va: ValeRealizado
  avisos: string[]
}

type Base = Pick<BaseDoPedido, 'config' | 'baseLegal' | 'postosById'>

export interface MesVivido {
  func: Funcionario
  lugar: OpcoesDaCompra
  semPonto: boolean
  /** Falta a quem não tem escala que se possa apurar. */
  frequencia?: readonly DiaDaFrequencia[]
  postoDoDia: ReadonlyMap<Dia, string>
  /** Aquele em que a pessoa acabou o mês anterior, se mudou de posto. */
  postoDeAntes?: string
  turnosAbertos: ReadonlySet<Dia>
  vtDoPedido: VtDoPedido | null
}

interface Apuracao extends Base, Pick<MesVivido, 'func' | 'lugar' | 'postoDoDia'> {
  /** Com o salário que o pedido viu: o aumento lançado depois não tira do mês o bilhete que tem limite de renda. */
  quemAnda: Funcionario
  /** Com a rota que o pedido comprou, e o posto a que ela leva. */
  naCompra: { postoId: string; quemAnda: Funcionario } | null
  mes: ReturnType<typeof mesDaPessoa>
  dias: DiasDoBeneficio
  realizados: DiaRealizado[]
  postoBase: string
  postoDe: (dia: { data: Dia }) => string
}

export const nomeDoPosto = ({ postosById }: Pick<Base, 'postosById'>, postoId: string): string =>
  postoId === SEM_POSTO ? 'sem posto' : (postosById.get(postoId)?.nome ?? seNaoVeio('postos', 'posto removido'))

/** O que um dia de vale custa pela rota da ficha, em cada cartão. */
function vtDoDia(func: Funcionario, config: Base['config'], competencia: Mes, baseLegal: Base['baseLegal']) {
  const valorDia = valeTransporteDoDia(func, config, competencia, baseLegal).centavos
  const { partes, fora } = dividirVtPorCartao(
    { func, valorDiaCentavos: valorDia, dias: 1, carregarCentavos: valorDia },
    { competencia, tabela: config.tarifasVT ?? [], integracoes: config.integracoesVT ?? [] },
    baseLegal,
  )
  return { partes, valorDia, sem: fora?.valorCentavos ?? 0 }
}

const conducoes = (trechos: readonly TrechoDeVt[] | undefined) =>
  registrosDe(trechos).map(({ tarifaId, tarifaCentavos, viagensDia }) => [tarifaId || tarifaCentavos, viagensDia])

const NOUTRO_CARTAO =
  'A rota deste mês já era outra, que não se paga nos cartões em que se comprou: o transporte ficou como no pedido. Acerte a diferença com a pessoa.'

/** Quem mudou de posto ia ao de antes pela rota com que entrou no mês, se ela se paga nos cartões em que se comprou. */
function comARotaDeAntes(
  quemAnda: Funcionario,
  { func, lugar, postoDeAntes }: MesVivido,
  cartoesDe: (quem: Funcionario) => string[],
): Funcionario {
  const naVespera = naData(func, ultimoDiaDoMes(mesAnterior(lugar.competencia)))
  const trechos = registrosDe(naVespera.valeTransporte?.trechos)
  const { valeTransporte: vale } = quemAnda
  if (!postoDeAntes || !trechos.length) return quemAnda
  if (!iguais(cartoesDe({ ...quemAnda, valeTransporte: { ...vale, trechos } }), cartoesDe(quemAnda))) return quemAnda
  const deAntes = { postoId: postoDeAntes, trechos, resumo: null, em: null }
  return { ...quemAnda, valeTransporte: { ...vale, rotasPorPosto: [...registrosDe(vale?.rotasPorPosto), deAntes] } }
}

/**
 * Com a rota e os cartões do pedido, a não ser que a ficha diga que neste mês a rota já era outra: quem mudou de casa depois da
 * compra pagou a passagem nova. Também a que só subiu, sozinha ou integrada, custou à pessoa o que valia no mês.
 */
function comoNoPedido(vivido: MesVivido, { config, baseLegal }: Base) {
  const { func, vtDoPedido, lugar } = vivido
  if (!vtDoPedido?.ficha) return { func, quemAnda: func, naCompra: null, config, avisos: [] }
  const { ficha, integracoes } = vtDoPedido
  const doMes = mapaPorId(registrosDe(config.tarifasVT))
  const congeladas = registrosDe(vtDoPedido.tabela).map(tarifa => ({
    ...tarifa,
    valorCentavos: doMes.get(tarifa.id)?.valorCentavos || tarifa.valorCentavos,
  }))
  const outras = [...doMes.values()].filter(tarifa => !congeladas.some(({ id }) => id === tarifa.id))
  const integradasDoMes = mapaPorId(registrosDe(config.integracoesVT))
  const integradas = integracoes?.map(integracao => ({
    ...integracao,
    tetoCentavos: integradasDoMes.get(integracao.id)?.tetoCentavos || integracao.tetoCentavos,
  }))
  const doMesVivido = {
    ...config,
    tarifasVT: [...congeladas, ...outras],
    integracoesVT: integradas ?? config.integracoesVT,
  }
  const daFicha = { ...func, salarioCentavos: ficha.salarioCentavos, vigenciasContratuais: [] }
  const doPedido = {
    ...daFicha,
    valeTransporte: { ...func.valeTransporte, trechos: [], cartoes: [], ...ficha.valeTransporte },
  }
  const trechos = conducoes(func.valeTransporte?.trechos)
  const outraRota = trechos.length > 0 && !iguais(trechos, conducoes(doPedido.valeTransporte.trechos))
  const cartoesDe = (quem: Funcionario) =>
    vtDoDia(quem, doMesVivido, lugar.competencia, baseLegal)
      .partes.map(({ sistema }) => sistema)
      .sort()
  // O que se comprou num cartão não passou a sobrar porque a rota nova se paga noutro, em que ninguém o carregou.
  const outrosCartoes = outraRota && !iguais(cartoesDe(daFicha), cartoesDe(doPedido))
  const quemAnda = outraRota && !outrosCartoes ? daFicha : doPedido
  return {
    func: { ...func, valeTransporte: quemAnda.valeTransporte },
    quemAnda: comARotaDeAntes(quemAnda, vivido, cartoesDe),
    naCompra: vtDoPedido.postoId ? { postoId: vtDoPedido.postoId, quemAnda: doPedido } : null,
    config: doMesVivido,
    avisos: outrosCartoes ? [NOUTRO_CARTAO] : [],
  }
}

function vtDoDiaNoPosto(
  { quemAnda: ficha, naCompra, config, baseLegal, lugar: { competencia }, postoBase }: Apuracao,
  postoId: string,
) {
  // Quem mudou de posto no meio do mês foi ao de antes pela rota de então.
  if (postoId !== postoBase && postoId === naCompra?.postoId)
    return { ...vtDoDia(naCompra.quemAnda, config, competencia, baseLegal), estimada: false }
  // Quem passou a trabalhar no posto que cobria vai pela rota de todo dia, a que o pedido comprou.
  const deCobertura = postoId === postoBase ? [] : ficha.valeTransporte?.rotasPorPosto
  const propria = deCobertura?.find(rota => rota.postoId === postoId && rota.trechos?.length)
  const func = propria ? { ...ficha, valeTransporte: { ...ficha.valeTransporte, trechos: propria.trechos } } : ficha
  return { ...vtDoDia(func, config, competencia, baseLegal), estimada: !propria && postoId !== postoBase }
}

function diasDeVtPorPosto({ dias, realizados, postoBase, postoDe }: Apuracao): Map<string, number> {
  // A estimativa e os dias fixados na ficha não têm data: ficam no posto da lotação.
  const semData = dias.origem !== 'escala' || dias.vtPelaFicha
  const porPosto = new Map([[postoBase, semData ? dias.vt : 0]])
  for (const dia of realizados)
    if (dia.vt && (dia.extra || !semData)) porPosto.set(postoDe(dia), (porPosto.get(postoDe(dia)) ?? 0) + 1)
  return porPosto
}

function vtRealizado(apuracao: Apuracao): RealizadoDoMes['vt'] {
  const { mes, dias, realizados, postoBase } = apuracao
  const compra = mes.transporte(dias, null)
  const porMes = vtPorMes({ vt: compra, perfil: mes.perfil })
  const folgas = porMes ? 0 : realizados.filter(({ extra }) => extra).length
  const frases = [`Realizado: ${dias.explicacaoVT}${folgas ? ` (+ ${folgas} folga(s) trabalhada(s))` : ''}.`]
  const vt: RealizadoDoMes['vt'] = { porCartao: new Map(), frases, semCartaoCentavos: 0 }
  const porPosto = porMes ? new Map([[postoBase, Math.sign(compra.carregarCentavos)]]) : diasDeVtPorPosto(apuracao)
  for (const [postoId, quantos] of porPosto) {
    if (!quantos) continue
    const { partes, sem, estimada, valorDia } = vtDoDiaNoPosto(apuracao, postoId)
    const conta = porMes ? 'valor do mês,' : `${quantos} dia(s) ×`
    const ressalva = estimada ? ' (cobertura sem rota própria: estimada pela rota da lotação)' : ''
    frases.push(`${nomeDoPosto(apuracao, postoId)}: ${conta} ${formatarCentavos(valorDia)}${ressalva}.`)
    vt.semCartaoCentavos += sem * quantos
    for (const { sistema, carregarCentavos } of partes) {
      const antes = vt.porCartao.get(sistema)
      const somado = somarPorPosto(antes?.porPosto, noPosto(postoId, carregarCentavos * quantos))
      vt.porCartao.set(sistema, {
        centavos: totalDosPostos(somado),
        dias: (antes?.dias ?? 0) + quantos,
        porPosto: somado,
      })
    }
  }
  return vt
}

function valesRealizados(apuracao: Apuracao, contaPlantoes: boolean) {
  const { func, lugar, mes, dias, realizados, postoBase, postoDoDia, postosById } = apuracao
  const salario = salarioDaCompetencia(func, lugar.competencia, { desligamento: dataDaSaida(func) }).centavos
  const naFolha = mes.alimentacao(dias, salario)
  // Sem batidas, é o posto em que a escala a punha nesse dia, como na folha.
  const postoEm = (dia: Dia) => postoDoDia.get(dia) ?? lugar.postoEm?.(dia)?.id ?? postoBase
  const regraDe = mes.regrasDoDia(dias, dia =>
    lugar.postoEm ? lugar.postoEm(dia, postoDoDia.get(dia)) : postosById.get(postoEm(dia)),
  )
  const plantoes = plantoesRealizados(realizados, mes.minutosPorPlantao)
  const feitos = contaPlantoes ? mes.alimentacao(dias, salario, { plantoes, regraDe }) : naFolha

  /** O que os dias feitos num posto dão por uma regra. O que se paga por mês conta só na lotação. */
  function itensNoPosto(postoId: string, regra: typeof mes.emCasa, plantoesTrabalhados: typeof plantoes) {
    const emCasa = postoId === postoBase && regra === mes.emCasa
    const onde = postoId === postoBase ? 'Na empresa de antes' : `Cobertura em ${nomeDoPosto(apuracao, postoId)}`
    const { itens } = regra.alimentacao(dias, salario, { plantoesTrabalhados })
    return itens
      .filter(({ unidade }) => emCasa || unidade !== 'mes')
      .map(item => ({ ...item, postoId, explicacao: emCasa ? item.explicacao : `${onde} — ${item.explicacao}` }))
  }
  function itensDosPostos() {
    const porPosto = agruparPor(plantoes, ({ data }) => postoEm(data))
    const naBase = agruparPor(porPosto.get(postoBase) ?? [], ({ data }) => regraDe(data))
    const emCasa = itensNoPosto(postoBase, mes.emCasa, naBase.get(mes.emCasa) ?? [])
    const fora = [...porPosto].flatMap(([postoId, nele]) =>
      [...agruparPor(nele, ({ data }) => regraDe(data))].flatMap(([regra, dela]) =>
        postoId === postoBase && regra === mes.emCasa ? [] : itensNoPosto(postoId, regra, dela),
      ),
    )
    return [...emCasa, ...fora]
  }
  const itens = contaPlantoes ? itensDosPostos() : naFolha.itens.map(item => ({ ...item, postoId: postoBase }))

  function vale(tipo: TipoDeVale): ValeRealizado {
    const dele = itens.filter(item => item.tipo === tipo)
    const { brutoCentavos, vales, descontoCentavos } = feitos[VALE_DO_TIPO[tipo]]
    return {
      centavos: brutoCentavos,
      vales,
      porPosto: somarPorPosto(...dele.map(item => noPosto(item.postoId, item.brutoCentavos))),
      descontoCentavos,
      descontoNaFolhaCentavos: naFolha[VALE_DO_TIPO[tipo]].descontoCentavos,
      explicacao: dele.map(({ explicacao }) => explicacao),
    }
  }
  return { vr: vale('VR'), va: vale('VA'), avisos: feitos.avisos }
}

/** A que a pessoa fez jus no mês como ele foi: cada dia vale o do posto em que ela o trabalhou. */
export function realizadoDoMes(base: Base, vivido: MesVivido): RealizadoDoMes {
  const { lugar, semPonto, frequencia, postoDoDia, turnosAbertos } = vivido
  const { func, quemAnda, naCompra, config, avisos: daRota } = comoNoPedido(vivido, base)
  const mes = mesDaPessoa(func, config, lugar, base.baseLegal)
  const dias = mes.contarDias({ modo: 'realizado', frequencia })
  const postoBase = lugar.posto?.id ?? SEM_POSTO
  const apuracao: Apuracao = {
    ...base,
    func,
    quemAnda,
    naCompra,
    config,
    lugar,
    postoDoDia,
    mes,
    dias,
    postoBase,
    realizados: diasRealizadosDoBeneficio(dias, frequencia ?? [], mes.minutosPorPlantao, turnosAbertos),
    postoDe: ({ data }) => postoDoDia.get(data) ?? postoBase,
  }
  const { vr, va, avisos } = valesRealizados(apuracao, dias.origem === 'escala' && !!frequencia)
  const abertos = turnosAbertos.size
    ? [`${turnosAbertos.size} turno(s) sem a batida de saída contaram como plantão inteiro — confira o ponto.`]
    : []
  return {
    competencia: lugar.competencia,
    semPonto,
    dias,
    vr,
    va,
    vt: vtRealizado(apuracao),
    avisos: [...new Set([...dias.avisos, ...daRota, ...avisos, ...abertos])],
  }
}
