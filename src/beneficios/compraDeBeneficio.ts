import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { contaNoMes, dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import { reguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehMes, type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { avosDoMes, emAvos } from '@/folha/salario/avosDoMes'
import { salarioDaCompetencia } from '@/folha/salario/salarioDaCompetencia'
import { perfilEfetivoDaPessoa } from './perfis/perfis'
import { lerExcecaoDeAusencia, tratarAusencia } from './politica/ausencias'
import type { PlantaoDoVale } from './politica/contagem'
import { type DiasDoBeneficio, diasDoBeneficio, porQueZeroDias } from './politica/dias'
import { type PoliticaDaPessoa, politicaDaPessoa } from './politica/escolha'
import { type PedidoDosVales, VALE_DO_TIPO } from './politica/itens'
import { fichaParaOsDias, type PedidoDosDias } from './politica/tratamentoDoDia'
import { juntarVales, type ValesDeAlimentacao, valesDeAlimentacao } from './politica/vales'
import type { PerfilBeneficio, TipoDeVale } from './tipos'
import { valeTransporteDoDia } from './transporte/valeTransporteDoDia'
import { calcularVtDoMes } from './transporte/vtDoMes'

/** O mês de que se faz o pedido agora: o seguinte. */
export const competenciaDoProximoPedido = (agora = new Date()): Mes => proximaCompetencia(diaNoFuso(agora).slice(0, 7))

export type Beneficio = 'VT' | 'VR' | 'VA'

type FichaComBeneficios = Pick<
  Funcionario,
  'usaVT' | 'usaVR' | 'usaVA' | 'admissao' | 'status' | 'desligamentoEm' | 'vinculo' | 'tipoJornada'
>

const MARCADO: Record<Beneficio, (ficha: FichaComBeneficios) => boolean> = {
  VT: ({ usaVT }) => usaVT === true,
  VR: ({ usaVR }) => usaVR === true,
  // Fichas antigas só dizem se a pessoa recebe refeição.
  VA: ({ usaVA, usaVR }) => usaVA ?? usaVR === true,
}

export const fichaMarca = (ficha: FichaComBeneficios, beneficio: Beneficio): boolean => MARCADO[beneficio](ficha)

export const pessoaRecebeBeneficio = (ficha: FichaComBeneficios, competencia: Mes, beneficio: Beneficio): boolean =>
  !ehFreelancer(ficha) &&
  contaNoMes(ficha, competencia) &&
  (!ficha.admissao || ficha.admissao.slice(0, 7) <= competencia) &&
  fichaMarca(ficha, beneficio)

type VtDoDia = ReturnType<typeof valeTransporteDoDia>

export interface VtDaCompra {
  valorDiaCentavos: number
  origemValor: VtDoDia['origem']
  dias: number
  carregarCentavos: number
  descontoCentavos: number
  empresaCentavos: number
  avisos: string[]
  integracoesNegadas: VtDoDia['integracoesNegadas']
  foraPorque: string | null
}

export interface ValeDaCompra {
  /** O de um vale. */
  valorDiaCentavos: number
  /** Quantos vales. */
  dias: number
  carregarCentavos: number
  coparticipacaoCentavos: number
  foraPorque: string | null
  explicacao: string[]
}

export interface CompraDoMes {
  dias: DiasDoBeneficio
  politica: PoliticaDaPessoa
  perfil: PerfilBeneficio | null
  alimentacao: ValesDeAlimentacao
  vt: VtDaCompra
  vr: ValeDaCompra
  va: ValeDaCompra
}

type DosDias =
  | 'escala'
  | 'semLotacao'
  | 'zeradas'
  | 'calendario'
  | 'ferias'
  | 'ocorrencias'
  | 'efeitos'
  | 'dizMotivosDeSaude'
  | 'hoje'
  | 'periodo'

export interface OpcoesDaCompra extends Pick<PedidoDosDias, 'competencia' | DosDias> {
  posto: Posto | null
  /** O de cada dia, de quem mudou ou está em vários; com `bateuEm`, o em que o ponto a viu, se não é dos que nesse dia a pedem. */
  postoEm?: (dia: Dia, bateuEm?: string) => Posto | undefined
  /** O cadastro dos sindicatos; sem ele, vale a conta de antes da chave. */
  regua?: ReguaSindical | null
}

function minutosDoPlantao(escala: Lotacao | null): number | null {
  if (!escala?.tipoJornada && !(escala?.horaEntrada && escala.horaSaida)) return null
  const { minutos } = cargaDaEscala(escala)
  return minutos > 0 ? minutos : null
}

/** Por que regras se contam os dias da pessoa no mês: a convenção, o contrato do posto e a exceção dela. */
export function camadasDaPessoa(
  ficha: Funcionario,
  config: ParametrosDoDp,
  { competencia, posto, regua }: Pick<OpcoesDaCompra, 'competencia' | 'posto' | 'regua'>,
) {
  const politica = politicaDaPessoa({
    config,
    cargo: ficha.cargo,
    posto,
    competencia,
    empresaId: ficha.empresaId ?? '',
    pelaRegua: reguaDaPessoa({ config, regua, pessoa: ficha, posto }, competencia),
  })
  return {
    politica,
    tratamento: politica.tratamento,
    contratoDoPosto: lerExcecaoDeAusencia(posto?.descontoDoDiaPeloContrato),
    ficha: fichaParaOsDias(ficha),
  }
}

/** O mês como se a pessoa o passasse todo neste posto, e na empresa que a ficha diz. */
function mesNoPosto(ficha: Funcionario, config: ParametrosDoDp, opcoes: OpcoesDaCompra, baseLegal: BaseParaCalculo) {
  const { competencia, posto, escala } = opcoes
  const perfil = perfilEfetivoDaPessoa(config, ficha, competencia)
  const { politica, ...camadas } = camadasDaPessoa(ficha, config, opcoes)

  const contarDias = (como: Pick<PedidoDosDias, 'modo' | 'frequencia'>): DiasDoBeneficio =>
    diasDoBeneficio({
      ...opcoes,
      ...camadas,
      ...como,
      diasMesPerfil: perfil?.diasMes,
      diasMesVT: ficha.valeTransporte?.diasMesOverride,
    })

  /** A empresa escolhe se o teto do desconto se mede no salário cheio ou no dos dias de vínculo. */
  const salarioDoTeto = (salario: number | null, empresaId: string) =>
    salario !== null && config.tetoVtProporcionalPorEmpresa?.[empresaId] === true
      ? emAvos(salario, avosDoMes(competencia, ficha.admissao, camadas.ficha.desligamentoEm).avos)
      : salario

  function transporte(dias: DiasDoBeneficio, salario: number | null, empresaId = ficha.empresaId): VtDaCompra {
    const doDia = valeTransporteDoDia(ficha, config, competencia, baseLegal)
    const doMes = calcularVtDoMes({
      diasPrevistos: dias.vtPrevisto,
      faltas: Math.max(0, dias.vtPrevisto - dias.vt),
      valorDiaCentavos: doDia.centavos,
      unidade: doDia.origem === 'perfil' ? perfil?.vtUnidade : undefined,
      descontoPct: politica.vt?.descontoPct ?? config.vtDescontoPct,
      salarioBaseCentavos: salarioDoTeto(salario, empresaId ?? ''),
      arredondamentoTeto: politica.vt?.arredondamentoTeto,
      regraDoDesconto: politica.vt ? undefined : perfil?.vtDesconto,
    })
    return {
      valorDiaCentavos: doDia.centavos,
      origemValor: doDia.origem,
      dias: doMes.diasPagos,
      carregarCentavos: doMes.custoTotalCentavos,
      descontoCentavos: doMes.descontoFuncionarioCentavos,
      empresaCentavos: doMes.custoEmpresaCentavos,
      avisos: [...doMes.avisos, ...doDia.avisosIntegracao],
      integracoesNegadas: doDia.integracoesNegadas,
      foraPorque: doMes.custoTotalCentavos > 0 ? null : porQueSemTransporte(ficha, doDia.centavos, dias),
    }
  }

  // Quem mudou de escala no mês, ou trabalha em vários postos, tem dias de tamanhos diferentes.
  const doMes = ehMes(competencia) ? escala : null
  const variam = doMes?.jornadasAnteriores?.some(({ ate }) => ate >= `${competencia}-01`)
  const iguais = variam ? null : minutosDoPlantao(doMes)
  const minutosPorPlantao = (dia = ultimoDiaDoMes(competencia)) =>
    doMes && variam ? minutosDoPlantao(jornadaNaData(doMes, dia)) : iguais

  const pedidoDosVales = (
    dias: DiasDoBeneficio,
    salarioBaseCentavos: number | null,
    quais?: Pick<PedidoDosVales, 'plantoesTrabalhados' | 'contaODia'>,
  ): PedidoDosVales => ({
    politica,
    dias,
    perfil,
    posto,
    minutosPorPlantao: variam ? minutosPorPlantao : iguais,
    ficha: { admissao: ficha.admissao, desligamentoEm: camadas.ficha.desligamentoEm, salarioBaseCentavos },
    ...quais,
  })

  return {
    perfil,
    politica,
    contarDias,
    transporte,
    pedidoDosVales,
    alimentacao: (...pedido: Parameters<typeof pedidoDosVales>) => valesDeAlimentacao(pedidoDosVales(...pedido)),
    minutosPorPlantao,
    naFalta: () => tratarAusencia(camadas, 'falta').t,
  }
}

type MesNoPosto = ReturnType<typeof mesNoPosto>
type Itens = ValesDeAlimentacao['itens']

/** Nada, para o vale que não se paga; falso, se é por mês. */
function pagaPorDia(itens: Itens, vale: TipoDeVale): boolean | undefined {
  const dele = itens.filter(({ tipo }) => tipo === vale)
  return dele.length ? dele.some(({ unidade }) => unidade !== 'mes') : undefined
}

/** O que decide os vales de um dia. Dois acordos que num mês inteiro dão o mesmo podem não o dar num plantão curto. */
function queRegra({ politica, posto }: PedidoDosVales): string {
  const { refeitorioDoTomador, valeMesmoComRefeitorio, valeAcimaDaConvencao = [] } = posto ?? {}
  const acordos = politica.usadas.map(({ id }) => id)
  return JSON.stringify([acordos, !!refeitorioDoTomador, !!valeMesmoComRefeitorio, valeAcimaDaConvencao])
}

/** O mês de uma pessoa, pronto para contar os dias no modo que se quiser e dar preço a eles. */
export function mesDaPessoa(
  ficha: Funcionario,
  config: ParametrosDoDp,
  opcoes: OpcoesDaCompra,
  baseLegal: BaseParaCalculo,
) {
  const { posto: postoDeCasa } = opcoes
  const noPosto = (posto: Posto | null, empresaId = ficha.empresaId) =>
    mesNoPosto({ ...ficha, empresaId }, config, { ...opcoes, posto }, baseLegal)
  const emCasa = noPosto(postoDeCasa)

  /**
   * Por que acordo vai a refeição de cada dia: o do posto e da empresa desse dia. Onde não há nenhum, ou não se pagam por dia os mesmos
   * vales que em casa, o dia conta como em casa, a não ser que o posto sirva a refeição. Quem em casa não tem acordo segue o que houver.
   */
  function regrasDoDia(dias: DiasDoBeneficio, postoEm = opcoes.postoEm): (dia: Dia) => MesNoPosto {
    const [noLugar, umaDeCada] = [criarMemoria<MesNoPosto>(), criarMemoria<MesNoPosto>()]
    const itensPor = (regra: MesNoPosto) => regra.alimentacao(dias, null).itens
    const { recuo: semAcordo } = emCasa.politica

    function pagaOsMesmos(deLa: MesNoPosto): boolean {
      if (deLa.politica.recuo && !semAcordo) return false
      const [la, aqui] = [itensPor(deLa), itensPor(emCasa)]
      return (['VR', 'VA'] as const).every(vale => {
        const porDia = pagaPorDia(aqui, vale)
        return (semAcordo && porDia === undefined) || !!porDia === !!pagaPorDia(la, vale)
      })
    }
    function comoEmCasa({ refeitorioDoTomador, valeMesmoComRefeitorio }: Partial<Posto>): MesNoPosto {
      return noPosto(postoDeCasa && { ...postoDeCasa, refeitorioDoTomador, valeMesmoComRefeitorio })
    }
    return dia => {
      const posto = postoEm?.(dia) ?? postoDeCasa
      const empresaId = empresaNoDia(ficha, dia)
      if (posto?.id === postoDeCasa?.id && empresaId === ficha.empresaId) return emCasa
      return noLugar(`${posto?.id}\n${empresaId}`, () => {
        const deLa = noPosto(posto, empresaId)
        const regra = pagaOsMesmos(deLa) ? deLa : comoEmCasa(posto ?? {})
        // Dois lugares com a mesma são um só: os vales deles somam-se antes de se arredondar o desconto.
        umaDeCada(queRegra(emCasa.pedidoDosVales(dias, null)), () => emCasa)
        return umaDeCada(queRegra(regra.pedidoDosVales(dias, null)), () => regra)
      })
    }
  }

  /** Cada dia pelo acordo dele. Quem sabe pelo ponto onde a pessoa esteve traz os plantões, e `regrasDoDia` com esses postos. */
  function alimentacao(
    dias: DiasDoBeneficio,
    salario: number | null,
    feito?: { plantoes: readonly PlantaoDoVale[]; regraDe: ReturnType<typeof regrasDoDia> },
  ): ValesDeAlimentacao {
    const plantoesTrabalhados = feito?.plantoes
    const regraDe = feito?.regraDe ?? regrasDoDia(dias)
    const comVale = plantoesTrabalhados ?? dias.dias.filter(({ escala, vr, va }) => escala && (vr || va))
    const regras = new Set([emCasa, ...comVale.map(({ data }) => (data ? regraDe(data) : emCasa))])
    if (regras.size === 1) return emCasa.alimentacao(dias, salario, { plantoesTrabalhados })
    const partes = Array.from(regras, regra =>
      regra.alimentacao(dias, salario, {
        plantoesTrabalhados,
        contaODia: dia => (dia ? regraDe(dia) : emCasa) === regra,
      }),
    )
    return juntarVales(emCasa.pedidoDosVales(dias, salario), partes)
  }

  return { ...emCasa, emCasa, regrasDoDia, alimentacao }
}

function porQueSemTransporte({ valeTransporte }: Funcionario, valorDoDia: number, dias: DiasDoBeneficio): string {
  if (valorDoDia > 0) return porQueZeroDias(dias, 'vt') ?? 'zero dia de vale-transporte no mês'
  return valeTransporte?.trechos?.length
    ? 'a rota está traçada, mas a tarifa dos trechos não tem valor (Parâmetros DP → tarifas)'
    : 'sem rota traçada e sem valor de VT no perfil de benefício'
}

function valeDaCompra(alimentacao: ValesDeAlimentacao, tipo: TipoDeVale): ValeDaCompra {
  const total = alimentacao[VALE_DO_TIPO[tipo]]
  return {
    valorDiaCentavos: total.valorUnitarioCentavos,
    dias: total.vales,
    carregarCentavos: total.brutoCentavos,
    coparticipacaoCentavos: total.descontoCentavos,
    foraPorque: total.foraPorque,
    explicacao: alimentacao.itens.flatMap(item => (item.tipo === tipo ? item.explicacao : [])),
  }
}

/** O que se compra de transporte e de alimentação para a pessoa no mês, com a conta por extenso. */
export function calcularCompraDoMes(
  ficha: Funcionario,
  config: ParametrosDoDp,
  opcoes: OpcoesDaCompra,
  baseLegal: BaseParaCalculo,
): CompraDoMes {
  const { perfil, politica, ...mes } = mesDaPessoa(ficha, config, opcoes, baseLegal)
  const dias = mes.contarDias({ modo: 'previsto' })
  const salario = salarioDaCompetencia(ficha, opcoes.competencia, { desligamento: dataDaSaida(ficha) }).centavos
  const vt = mes.transporte(dias, salario)
  const alimentacao = mes.alimentacao(dias, salario)
  return {
    dias,
    politica,
    perfil,
    alimentacao,
    vt: { ...vt, avisos: [...vt.avisos, ...politica.avisos] },
    vr: valeDaCompra(alimentacao, 'VR'),
    va: valeDaCompra(alimentacao, 'VA'),
  }
}
