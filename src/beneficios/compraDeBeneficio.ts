import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { CalendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { ParametrosDoDp } from '@/folha/parametros'
import { perfilEfetivo } from './perfis'
import { type DiasDoBeneficio, diasDoBeneficio } from './politica/dias'
import { type PoliticaDaPessoa, politicaDaPessoa } from './politica/escolha'
import { type TotalDoVale, valesDeAlimentacao } from './politica/vales'
import type { PerfilDeBeneficio } from './tipos'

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

export interface CompraDoMes {
  politica: PoliticaDaPessoa
  perfil: PerfilDeBeneficio | null
  vr: TotalDoVale
  va: TotalDoVale
  /** De onde saiu o número de dias. */
  dias: Pick<DiasDoBeneficio, 'descontos' | 'explicacaoVR' | 'explicacaoVA'>
  avisos: string[]
}

interface OpcoesDaCompra {
  competencia: Mes
  posto: Posto | null
  escala: Lotacao | null
  calendario: CalendarioDoPosto
  ferias: readonly Ferias[]
  ocorrencias: readonly Ocorrencia[]
}

const minutosDoPlantao = (escala: Lotacao | null): number | null => {
  if (!escala?.tipoJornada && !(escala?.horaEntrada && escala.horaSaida)) return null
  return cargaDaEscala(escala).minutos || null
}

/** O que se compra de alimentação para a pessoa no mês, com a conta por extenso. */
export function calcularCompraDoMes(
  ficha: Funcionario,
  config: ParametrosDoDp,
  { competencia, posto, escala, calendario, ferias, ocorrencias }: OpcoesDaCompra,
): CompraDoMes {
  const perfil = perfilEfetivo(config.perfis, ficha, competencia)
  const politica = politicaDaPessoa({
    config,
    cargo: ficha.cargo,
    posto,
    competencia,
    empresaId: ficha.empresaId ?? '',
  })
  const dias = diasDoBeneficio({
    competencia,
    escala,
    ficha,
    calendario,
    ferias,
    ocorrencias,
    diasMesPerfil: perfil?.diasMes,
    tratamento: politica.tratamento,
    contratoDoPosto: posto?.descontoDoDiaPeloContrato,
  })
  const { vr, va, avisos } = valesDeAlimentacao({
    politica,
    dias,
    minutosPorPlantao: minutosDoPlantao(escala && jornadaNaData(escala, ultimoDiaDoMes(competencia))),
    ficha: {
      admissao: ficha.admissao,
      desligamentoEm: ficha.desligamentoEm,
      salarioBaseCentavos: ficha.salarioCentavos ?? null,
    },
    perfil,
    posto,
  })
  return { politica, perfil, dias, vr, va, avisos: [...new Set([...politica.avisos, ...dias.avisos, ...avisos])] }
}
