import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Regua } from '@/convencoes/regua/registro'
import { reguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { CalendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { ParametrosDoDp } from '@/folha/parametros'
import { perfilEfetivo } from './perfis'
import { aplicarExcecao } from './politica/ausencias'
import { type DiasDoBeneficio, diasDoBeneficio } from './politica/dias'
import { type PoliticaDaPessoa, politicaDaPessoa } from './politica/escolha'
import { type TotalDoVale, valesDeAlimentacao } from './politica/vales'
import type { PerfilBeneficio } from './tipos'
import { valeTransporteDoDia } from './transporte/valeTransporteDoDia'
import { calcularVtDoMes } from './transporte/vtDoMes'

/** O mês de que se faz o pedido agora: o seguinte. */
export const competenciaDoProximoPedido = (): Mes => proximaCompetencia(hoje().slice(0, 7))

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

export interface VtDaCompra {
  valorDiaCentavos: number
  dias: number
  carregarCentavos: number
  descontoCentavos: number
  empresaCentavos: number
  avisos: string[]
}

export interface CompraDoMes {
  politica: PoliticaDaPessoa
  perfil: PerfilBeneficio | null
  vt: VtDaCompra
  vr: TotalDoVale
  va: TotalDoVale
  /** De onde saiu o número de dias. */
  dias: DiasDoBeneficio
  avisos: string[]
}

export interface OpcoesDaCompra {
  competencia: Mes
  posto: Posto | null
  /** O cadastro dos sindicatos; sem ele, vale a conta de antes da chave. */
  regua?: Regua | null
  escala: Lotacao | null
  calendario: CalendarioDoPosto
  ferias: readonly Ferias[]
  ocorrencias: readonly Ocorrencia[]
  /** Só a folha as conhece: a compra é feita antes do mês. */
  faltas?: number
}

const minutosDoPlantao = (escala: Lotacao | null): number | null => {
  if (!escala?.tipoJornada && !(escala?.horaEntrada && escala.horaSaida)) return null
  return cargaDaEscala(escala).minutos || null
}

/** O que se compra de transporte e de alimentação para a pessoa no mês, com a conta por extenso. */
export function calcularCompraDoMes(
  ficha: Funcionario,
  config: ParametrosDoDp,
  { competencia, posto, regua, escala, calendario, ferias, ocorrencias, faltas = 0 }: OpcoesDaCompra,
  baseLegal: BaseParaCalculo,
): CompraDoMes {
  const perfil = perfilEfetivo(config.perfis, ficha, competencia)
  const politica = politicaDaPessoa({
    config,
    cargo: ficha.cargo,
    posto,
    competencia,
    empresaId: ficha.empresaId ?? '',
    pelaRegua: reguaDaPessoa({ config, regua, pessoa: ficha, posto }),
  })
  const dias = diasDoBeneficio({
    competencia,
    escala,
    ficha,
    calendario,
    ferias,
    ocorrencias,
    diasMesPerfil: perfil?.diasMes,
    diasMesVT: ficha.valeTransporte?.diasMesOverride,
    tratamento: politica.tratamento,
    contratoDoPosto: posto?.descontoDoDiaPeloContrato,
  })
  const naFalta = aplicarExcecao(politica.tratamento.falta, 'falta', {
    regra: posto?.descontoDoDiaPeloContrato,
    origem: 'contrato do posto',
  })
  const semAsFaltas = (previstos: number, mantem: boolean) => (mantem ? previstos : Math.max(0, previstos - faltas))
  const doDia = valeTransporteDoDia(ficha, config, competencia, baseLegal)
  const doMes = calcularVtDoMes({
    diasPrevistos: dias.vt,
    faltas: naFalta.vt ? 0 : faltas,
    valorDiaCentavos: doDia.centavos,
    unidade: doDia.temComposicao ? undefined : perfil?.vtUnidade,
    descontoPct: politica.vt?.descontoPct ?? config.vtDescontoPct,
    salarioBaseCentavos: ficha.salarioCentavos ?? null,
    arredondamentoTeto: politica.vt?.arredondamentoTeto,
    regraDoDesconto: politica.vt ? undefined : perfil?.vtDesconto,
  })
  const vt: VtDaCompra = {
    valorDiaCentavos: doDia.centavos,
    dias: doMes.diasPagos,
    carregarCentavos: doMes.custoTotalCentavos,
    descontoCentavos: doMes.descontoFuncionarioCentavos,
    empresaCentavos: doMes.custoEmpresaCentavos,
    avisos: [...doMes.avisos, ...doDia.avisosIntegracao],
  }
  const { vr, va, avisos } = valesDeAlimentacao({
    politica,
    dias: { ...dias, vr: semAsFaltas(dias.vr, naFalta.vr), va: semAsFaltas(dias.va, naFalta.va ?? naFalta.vr) },
    minutosPorPlantao: minutosDoPlantao(escala && jornadaNaData(escala, ultimoDiaDoMes(competencia))),
    ficha: {
      admissao: ficha.admissao,
      desligamentoEm: ficha.desligamentoEm,
      salarioBaseCentavos: ficha.salarioCentavos ?? null,
    },
    perfil,
    posto,
  })
  return { politica, perfil, dias, vt, vr, va, avisos: [...new Set([...politica.avisos, ...dias.avisos, ...avisos])] }
}
