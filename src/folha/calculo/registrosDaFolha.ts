import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import type { DetalheDaOcorrencia } from '@/afastamentos/tipos'
import { BLOCOS_DE_CONTAS, type Bloco, PEDIDOS } from '@/beneficios/pedidos/blocos'
import type { CabecalhoDoPedido, ContasDoPedido } from '@/beneficios/pedidos/tipos'
import type { EfeitosPorPessoa } from '@/beneficios/politica/tratamentoDoDia'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Instrumento, Sindicato } from '@/convencoes/instrumentos'
import type { Biblioteca } from '@/convencoes/regua/biblioteca'
import {
  type Mes,
  mesAnterior,
  type Periodo,
  proximaCompetencia,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import type { ContratoDosPostos } from '@/escalas/jornada/horarioDoPosto'
import type { EscalaZerada, Lotacao, Posto, RiscoDoPosto, Turno } from '@/escalas/tipos'
import { buscaDasDiarias, type DiariasReunidas } from '@/ponto/frequencia/diariasReunidas'
import type { AdiantamentoFechado, LinhaDoAdiantamento } from '../adiantamento/tipos'
import type { DecimoFechado, LinhaDoDecimoFechado } from '../decimo/decimoFechado'
import { lancamentosDoSaldoDoDecimo } from '../decimo/saldosDoDecimo'
import type { CabecalhoDaComplementar, LinhaDaComplementar } from '../diferencas/tipos'
import type { CabecalhoDaFolha, LinhaDaFolhaFechada } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import type { LiberacaoGravada } from '../previa/conferenciaDosPostos'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import type { ContagensPorPessoa } from '../salario/fatosDeAfastamento'

type ComId<T> = T & { id: string }
type Guardada<Linha> = ComId<LinhaGuardada<Linha>>

/** Um registro de cada lista que a folha de um mês lê, além do ponto. */
export interface RegistroDe {
  config: ComId<Partial<ParametrosDoDp>>
  empresas: Empresa
  funcionarios: Funcionario
  escalas: Lotacao
  postos: Posto
  contratos: ContratoDosPostos
  riscos: RiscoDoPosto
  zeradas: EscalaZerada
  motivos: DetalheDaOcorrencia
  coberturas: Turno
  diarias: DiariasReunidas
  lancamentos: LancamentoDaPrevia
  recorrentes: LancamentoDaPrevia
  adiantamentos: ComId<Omit<AdiantamentoFechado, 'linhas'> & Cabecalho>
  linhasDosAdiantamentos: Guardada<LinhaDoAdiantamento>
  fechadas: CabecalhoDaFolha
  linhasDoMes: Guardada<LinhaDaFolhaFechada>
  linhasDoMesAnterior: Guardada<LinhaDaFolhaFechada>
  pagasComAsDesteMes: Guardada<LinhaDaFolhaFechada>
  decimos: Omit<DecimoFechado, 'linhas'> & Cabecalho
  saldosDoDecimo: Guardada<LinhaDoDecimoFechado>
  cobrancasDoDecimo: Guardada<LinhaDaFolhaFechada>
  linhasDoDecimo: Guardada<LinhaDoDecimoFechado>
  complementares: CabecalhoDaComplementar
  linhasDasComplementares: Guardada<LinhaDaComplementar>
  complementaresDoMes: CabecalhoDaComplementar
  linhasDasComplementaresDoMes: Guardada<LinhaDaComplementar>
  rescisoes: Rescisao
  rescisoesCanceladas: Rescisao
  liberacoes: LiberacaoGravada
  sindicatos: Sindicato
  instrumentos: Instrumento
  pedidosDeVale: CabecalhoDoPedido
  contasDosPedidos: ComId<Bloco & ContasDoPedido>
}

export type RegistrosDaFolha = { readonly [Lista in keyof RegistroDe]: readonly RegistroDe[Lista][] } & {
  /** É da plataforma, e não do ambiente: lê-se à parte. */
  readonly biblioteca: Biblioteca
  /** No lugar de `motivos`, para quem não os lê. */
  readonly efeitosNosVales?: EfeitosPorPessoa
  readonly contagens?: ContagensPorPessoa | undefined
}

type RegistrosDosSaldos = Pick<RegistrosDaFolha, 'fechadas' | 'decimos' | 'saldosDoDecimo' | 'cobrancasDoDecimo'>

/** Um afastamento acabado há menos que isto ainda pode ter gasto os 15 dias da empresa. */
const DIAS_DE_AFASTAMENTOS = 120

/** Quem só se soube depois que tinha saído esteve entretanto nas folhas: o que se lança para o termo vai na primeira aberta. */
const MESES_DE_TERMOS = 3

/** As dos que saíram nesses meses: um acerto paga-se até dez dias depois. */
export const filtrosDasRescisoes = (de: Mes, ate: Mes): Filtro[] => [
  ['situacao', '==', 'confirmada'],
  ['dtDeslig', '>=', `${de}-01`],
  ['dtDeslig', '<=', ultimoDiaDoMes(ate)],
]

/** As dos termos que podem levar uma diferença deste mês, lançada até ao fim do outro. */
export const filtrosDosTermosQueALevam = (mesPago: Mes, ate: Mes): Filtro[] =>
  filtrosDasRescisoes(mesAnterior(mesPago, MESES_DE_TERMOS), ate)

/** As mesmas consultas na página, no servidor e na demonstração. Nenhuma cresce com os meses já fechados. */
export function buscasDaFolha(competencia: Mes): Record<keyof RegistroDe, Busca> {
  const busca = (colecao: string, ...filtros: Filtro[]): Busca => ({ colecao, filtros })
  const doMes: Filtro = ['competencia', '==', competencia]
  const primeiro = `${competencia}-01`
  const doAnterior = `${mesAnterior(competencia)}-01`
  const ultimo = ultimoDiaDoMes(competencia)
  const antes = somarDias(primeiro, -DIAS_DE_AFASTAMENTOS)
  const anoPassado = Number(competencia.slice(0, 4)) - 1
  const dosDoisAnos: Filtro = ['ano', 'in', [anoPassado, anoPassado + 1]]
  // Só a folha de dezembro, que tem a remuneração do 13º, sabe se um aumento posterior lhe deve.
  const doDecimo: Filtro = ['ano', '==', competencia.endsWith('-12') ? anoPassado + 1 : 0]
  const desdeOAnoPassado: Filtro = ['competencia', '>=', `${anoPassado}-01`]
  // Uma folha paga-se no mês dela ou no seguinte.
  const seguinte = proximaCompetencia(competencia)
  const pagasComEla: Filtro[] = [
    ['pagamentoEm', '>=', primeiro],
    ['pagamentoEm', '<=', ultimoDiaDoMes(seguinte)],
  ]
  return {
    // Primeiro: dizem que dias do ponto se leem, e é o que mais demora a vir.
    fechadas: busca('folhas_fechadas'),
    config: busca('config', [CAMPO_ID, '==', 'dp']),
    empresas: busca('empresas'),
    funcionarios: busca('funcionarios'),
    escalas: busca('escalas'),
    postos: busca('postos'),
    contratos: busca('contratos'),
    riscos: busca('postos_risco'),
    zeradas: busca('escalas_zeradas', ['fimBusca', '>=', antes]),
    motivos: busca('ocorrencias_detalhe', ['data', '>=', antes], ['data', '<=', ultimo]),
    // Também as do mês anterior, cujos últimos dias um fechamento antecipado deixa para este.
    coberturas: busca('turnos', ['origem', '==', 'avulso'], ['data', '>=', doAnterior], ['data', '<=', ultimo]),
    diarias: buscaDasDiarias({ de: doAnterior, ate: ultimo }),
    lancamentos: busca('lancamentos_previa', doMes),
    recorrentes: busca('lancamentos_previa', ['recorrente', '==', true]),
    adiantamentos: busca('adiantamentos_fechados', doMes),
    linhasDosAdiantamentos: busca('adiantamentos_fechados_linhas', doMes),
    linhasDoMes: busca('folhas_fechadas_linhas', doMes),
    linhasDoMesAnterior: busca('folhas_fechadas_linhas', ['competencia', '==', mesAnterior(competencia)]),
    pagasComAsDesteMes: busca(
      'folhas_fechadas_linhas',
      ['pagaComAAnterior', '==', true],
      ['competencia', '==', seguinte],
    ),
    decimos: busca('decimos_fechados', dosDoisAnos),
    saldosDoDecimo: busca('decimos_fechados_linhas', ['deixouSaldo', '==', true], dosDoisAnos),
    cobrancasDoDecimo: busca('folhas_fechadas_linhas', ['cobrouDecimo', '==', true], desdeOAnoPassado),
    complementares: busca('folhas_complementares', ...pagasComEla),
    linhasDasComplementares: busca('folhas_complementares_linhas', ...pagasComEla),
    complementaresDoMes: busca('folhas_complementares', doMes),
    linhasDasComplementaresDoMes: busca('folhas_complementares_linhas', doMes),
    // O termo de um mês já fechado leva o que se lançou nos seguintes.
    rescisoes: busca('rescisoes', ...filtrosDasRescisoes(mesAnterior(competencia, MESES_DE_TERMOS), seguinte)),
    // O que elas já pagaram deste mês, a folha torna a pagá-lo a quem afinal não saiu.
    rescisoesCanceladas: busca(
      'rescisoes',
      ['situacao', '==', 'cancelada'],
      ['dtDeslig', '>=', primeiro],
      ['dtDeslig', '<=', ultimo],
    ),
    linhasDoDecimo: busca('decimos_fechados_linhas', doDecimo),
    liberacoes: busca('folha_liberacoes', doMes),
    sindicatos: busca('sindicatos'),
    instrumentos: busca('instrumentos'),
    pedidosDeVale: busca(PEDIDOS, doMes),
    // O id de um pedido começa pelo mês dele.
    contasDosPedidos: busca(BLOCOS_DE_CONTAS, ['pedidoId', '>', competencia], ['pedidoId', '<', `${competencia}~`]),
  }
}

/** O mês, e os dias do anterior que um fechamento antecipado deixou para ele. */
export function periodoDoPonto(competencia: Mes, fechadas: readonly CabecalhoDaFolha[]): Periodo {
  const anterior = mesAnterior(competencia)
  const inicios = fechadas.flatMap(folha =>
    folha.competencia === anterior && folha.apuradoAte ? somarDias(folha.apuradoAte, 1) : [],
  )
  return { de: [`${competencia}-01`, ...inicios].sort()[0]!, ate: ultimoDiaDoMes(competencia) }
}

const versaoDe = (id: string, versao: string | undefined) => `${id} ${versao}`

/** Cada cabeçalho com as que vieram das suas linhas: para quem pediu só algumas. */
export function comAsLinhasLidas<C extends ComId<Partial<Cabecalho>>, Linha>(
  cabecalhos: readonly C[],
  guardadas: readonly Guardada<Linha>[],
): (C & { linhas: Linha[] })[] {
  const porVersao = agruparPor(guardadas, ({ registroId, versao }) => versaoDe(registroId, versao))
  return cabecalhos.map(cabecalho => {
    const suas = porVersao.get(versaoDe(cabecalho.id, cabecalho.linhasGuardadas?.versao)) ?? []
    return { ...cabecalho, linhas: suas.sort((a, b) => (a.id < b.id ? -1 : 1)).map(({ linha }) => linha) }
  })
}

/** Cada cabeçalho com as suas linhas. Lidos à parte, podem ser de gravações diferentes: isso nunca passa por "sem linhas". */
export function comAsLinhas<C extends ComId<Partial<Cabecalho>>, Linha>(
  cabecalhos: readonly C[],
  guardadas: readonly Guardada<Linha>[],
): (C & { linhas: Linha[] })[] {
  const inteiros = comAsLinhasLidas(cabecalhos, guardadas)
  if (inteiros.some(({ linhas, linhasGuardadas }) => linhas.length !== (linhasGuardadas?.total ?? 0)))
    throw new ErroDaNuvem('unavailable', 'A folha mudou enquanto era lida. Tente de novo em instantes.')
  return inteiros
}

/** O desconto do saldo do 13º de cada pessoa no mês. O de quem mudou de empresa segue com ela. */
export const descontosDoDecimo = (lidos: RegistrosDosSaldos, competencia: Mes) =>
  lancamentosDoSaldoDoDecimo(
    comAsLinhasLidas(lidos.decimos, lidos.saldosDoDecimo),
    comAsLinhasLidas(lidos.fechadas, lidos.cobrancasDoDecimo),
    competencia,
  )
