import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contaNoMes, dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso, ehMes, type Mes, mesAnterior, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { type Beneficio, pessoaRecebeBeneficio } from '../compraDeBeneficio'
import {
  BENEFICIOS,
  MINIMO_DO_MOTIVO,
  motivoEscrito,
  pedidoContaNoMes,
  pedidoPaga,
  ROTULOS_DOS_BENEFICIOS,
} from './estados'
import type { AvulsoDoPedido, CabecalhoDoPedido, MotivoDoPedidoAvulso } from './tipos'

export const MOTIVOS_DO_AVULSO: Readonly<Record<MotivoDoPedidoAvulso, string>> = {
  admissao: 'Admissão',
  reajuste: 'Reajuste',
  correcao: 'Correção',
  outro: 'Outro',
}

const ehMotivo = (motivo: unknown): motivo is MotivoDoPedidoAvulso => Object.hasOwn(MOTIVOS_DO_AVULSO, String(motivo))

export function rotuloDoAvulso({ motivo, de, ate, observacao }: AvulsoDoPedido): string {
  const periodo = ehDiaIso(de) && ehDiaIso(ate) ? `, de ${diaBr(de)} a ${diaBr(ate)}` : ''
  return `Pedido avulso — ${MOTIVOS_DO_AVULSO[motivo] ?? 'Avulso'}${periodo}${observacao ? ` (${observacao})` : ''}`
}

export const tipoDoPedido = ({ avulso }: Pick<CabecalhoDoPedido, 'avulso'>) => (avulso ? 'avulso' : 'mensal')

export function nomeDoTipoDoPedido({ avulso, sequencia }: Pick<CabecalhoDoPedido, 'avulso' | 'sequencia'>): string {
  if (avulso) return `Avulso · ${MOTIVOS_DO_AVULSO[avulso.motivo] ?? 'outro motivo'}`
  return sequencia > 1 ? `Mensal · complementar nº ${sequencia}` : 'Mensal'
}

export const periodoAteOFimDoMes = (de: Dia): Periodo | null =>
  ehDiaIso(de) ? { de, ate: ultimoDiaDoMes(de.slice(0, 7)) } : null

const recusa = (motivo: string) => ({ ok: false, motivo }) as const

export function validarPeriodoDoAvulso(de: Dia, ate: Dia) {
  if (!ehDiaIso(de)) return recusa('Escolha a data de início do período (dd/mm/aaaa).')
  if (!ehDiaIso(ate)) return recusa('Escolha a data final do período (dd/mm/aaaa).')
  if (ate < de) return recusa(`A data final (${diaBr(ate)}) é antes da inicial (${diaBr(de)}).`)
  const competencia = de.slice(0, 7)
  if (!ate.startsWith(competencia))
    return recusa(
      `O período tem de caber num mês só (o pedido é por mês de uso, como a operadora cobra): de ${diaBr(de)} a ${diaEMes(ultimoDiaDoMes(competencia))}, e outro pedido para o mês seguinte.`,
    )
  return { ok: true, competencia, de, ate } as const
}

export function validarPedidoAvulso({
  motivo,
  de,
  ate,
  ...resto
}: Periodo & { motivo: string; observacao?: string | null }) {
  if (!ehMotivo(motivo)) return recusa('Escolha o motivo do pedido avulso (admissão, reajuste, correção ou outro).')
  const periodo = validarPeriodoDoAvulso(de, ate)
  if (!periodo.ok) return periodo
  const observacao = resto.observacao?.trim().slice(0, 300) || null
  if (motivo === 'outro' && !motivoEscrito(observacao))
    return recusa(
      `Com o motivo "Outro", escreva o porquê (pelo menos ${MINIMO_DO_MOTIVO} letras): vai para a aprovação e para a trilha.`,
    )
  const avulso: AvulsoDoPedido = { motivo, de, ate, observacao }
  return { ok: true, competencia: periodo.competencia, avulso } as const
}

/** Nulo para quem pode entrar. */
export function motivoForaDoAvulso(ficha: Funcionario, competencia: Mes, beneficio: Beneficio, { de, ate }: Periodo) {
  const pessoa = noContratoDoMes(ficha, competencia)
  if (ehFreelancer(pessoa)) return 'freelancer — benefício de empregado não se compra para diarista'
  if (!contaNoMes(pessoa, competencia)) return 'desligado (ou com saída marcada) antes deste mês'
  if (ehDiaIso(pessoa.admissao) && pessoa.admissao > ate)
    return `admitido em ${diaBr(pessoa.admissao)}, depois do período`
  const saida = dataDaSaida(pessoa)
  if (saida && saida < de) return `saiu em ${diaBr(saida)}, antes do período`
  return pessoaRecebeBeneficio(pessoa, competencia, beneficio)
    ? null
    : `a ficha não marca ${ROTULOS_DOS_BENEFICIOS[beneficio].toLowerCase()}`
}

interface BuscaDeQuemFalta {
  competencia: Mes
  hoje: Dia
  pedidos: readonly CabecalhoDoPedido[]
  funcionarios: readonly Funcionario[]
}

export interface ForaDosPedidos {
  func: Funcionario
  faltam: Beneficio[]
}

const MESES_LEMBRADOS = 12

/**
 * O que já se comprava aqui, para todos, antes do mês. Se depois um mês não tem pedido, foi porque ninguém precisava dele: só o que nunca
 * se comprou aqui pode ter sido comprado por fora.
 */
export const comprasDeAntes = <T extends CabecalhoDoPedido>(pedidos: readonly T[], mes: Mes): T[] =>
  pedidos.filter(
    ({ competencia, recorte, estado }) =>
      competencia < mes &&
      competencia >= mesAnterior(mes, MESES_LEMBRADOS) &&
      recorte === 'todos' &&
      pedidoPaga({ estado }),
  )

/** Dos que `serve` escolhe, quem recebe benefício no mês e não está em nenhum pedido dele. */
function semPedido(
  { competencia, hoje, pedidos, funcionarios }: BuscaDeQuemFalta,
  serve: (ficha: Funcionario) => boolean,
  ondeNinguemTem: boolean,
): ForaDosPedidos[] {
  if (!ehMes(competencia)) return []
  const doMes = pedidos.filter(pedido => pedido.competencia === competencia && pedidoContaNoMes(pedido))
  const pessoas = new Set(doMes.flatMap(({ beneficio, pessoasIds }) => pessoasIds.map(id => `${beneficio} ${id}`)))
  // O mês que vem pode ainda estar por comprar.
  const deAntes = competencia <= hoje.slice(0, 7) ? comprasDeAntes(pedidos, competencia) : []
  const empresas = new Set([...doMes, ...deAntes].map(({ beneficio, empresaId }) => `${beneficio} ${empresaId}`))
  const falta = (func: Funcionario, beneficio: Beneficio) =>
    pessoaRecebeBeneficio(func, competencia, beneficio) &&
    !pessoas.has(`${beneficio} ${func.id}`) &&
    (ondeNinguemTem || empresas.has(`${beneficio} ${func.empresaId ?? ''}`))
  return funcionarios
    .filter(serve)
    .map(ficha => noContratoDoMes(ficha, competencia))
    .map(func => ({ func, faltam: BENEFICIOS.filter(beneficio => falta(func, beneficio)) }))
    .filter(({ faltam }) => faltam.length)
    .sort((a, b) => compararTexto(a.func.nome, b.func.nome))
}

const entrouHaPouco =
  ({ competencia }: BuscaDeQuemFalta) =>
  ({ admissao }: Funcionario): boolean =>
    ehDiaIso(admissao) && admissao >= `${mesAnterior(competencia)}-01`

/** Quem entrou desde o mês anterior. Fora do mês em curso, só falta a alguém onde os outros já o têm pedido. */
const admitidosSemPedido = (busca: BuscaDeQuemFalta): ForaDosPedidos[] =>
  semPedido(busca, entrouHaPouco(busca), busca.competencia === busca.hoje.slice(0, 7))

/**
 * Os admitidos, e aqueles de quem a conta dos dias ainda tem de dizer se trabalham no mês: quem passou a receber depois da compra, ou
 * voltou de um afastamento. Do mês que acabou, todos: o que só então se soube, só um pedido avulso ainda o paga.
 */
export function quemFicouFora(busca: BuscaDeQuemFalta): Record<'admitidos' | 'comDias', ForaDosPedidos[]> {
  if (busca.competencia < busca.hoje.slice(0, 7)) return { admitidos: [], comDias: semPedido(busca, () => true, false) }
  const antigo = (ficha: Funcionario) => !entrouHaPouco(busca)(ficha)
  return { admitidos: admitidosSemPedido(busca), comDias: semPedido(busca, antigo, false) }
}

export interface PedidoAvulso {
  ids: string[]
  motivo?: MotivoDoPedidoAvulso
  de?: Dia
  ate?: Dia
}

/** O endereço que abre o formulário do pedido avulso já preenchido. */
export function linkDoPedidoAvulso({ ids, motivo, de, ate }: PedidoAvulso): string {
  const parametros = new URLSearchParams({ avulso: '1' })
  if (ids.length) parametros.set('pessoas', ids.join(','))
  if (motivo) parametros.set('motivo', motivo)
  if (ehDiaIso(de)) parametros.set('de', de)
  if (ehDiaIso(ate)) parametros.set('ate', ate)
  return `/app/beneficios-pedidos?${parametros}`
}

const PESSOAS_NO_LINK = 2_000

export function lerLinkDoPedidoAvulso(parametros: Pick<URLSearchParams, 'get'>): Required<PedidoAvulso> | null {
  if (parametros.get('avulso') !== '1') return null
  const motivo = parametros.get('motivo')
  const dia = (nome: string) => [parametros.get(nome)].find(ehDiaIso) ?? ''
  const ids = (parametros.get('pessoas') ?? '').split(',').map(id => id.trim())
  return {
    ids: ids.filter(id => /^[\w-]{1,128}$/.test(id)).slice(0, PESSOAS_NO_LINK),
    motivo: ehMotivo(motivo) ? motivo : 'admissao',
    de: dia('de'),
    ate: dia('ate'),
  }
}

/** Da admissão até o fim do mês. */
export const pedidoAvulsoDaAdmissao = (funcionarioId: string, admissao: Dia): PedidoAvulso => ({
  ids: [funcionarioId],
  motivo: 'admissao',
  de: admissao,
  ate: periodoAteOFimDoMes(admissao)?.ate ?? '',
})

type Admitido = Pick<Funcionario, 'admissao' | 'usaVT' | 'usaVR' | 'usaVA' | 'vinculo' | 'tipoJornada'>

/** Quem entrou neste mês ou no anterior: o pedido do mês pode ter saído sem a pessoa. */
export const admissaoRecenteComBeneficio = (pessoa: Admitido, hoje: Dia): boolean =>
  ehDiaIso(pessoa.admissao) &&
  (pessoa.usaVT || pessoa.usaVR || pessoa.usaVA) === true &&
  !ehFreelancer(pessoa) &&
  pessoa.admissao.slice(0, 7) >= mesAnterior(hoje.slice(0, 7))
