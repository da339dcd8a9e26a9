import { dataDaSaida, estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import {
  escalaZeradaNoPeriodo,
  incluirPeriodo,
  type PeriodoPedido,
  precisaDecidirSalario,
  validarPeriodo,
} from '../jornada/escalaZerada'
import { diaEmQueFoiEncerrada, lotacaoEmVigor } from '../jornada/lotacao'
import { seNaoTemPosto } from '../jornada/semPosto'
import type { Lotacao, PeriodoZerado } from '../tipos'

const LIMITE_DE_GRAVACOES_AO_ZERAR = 450
export const DIAS_ENTRE_O_POSTO_E_O_AFASTAMENTO = 30

export interface PessoaAZerar {
  funcionarioId: string
  nome?: string | null
  ficha?: Pick<Funcionario, 'status' | 'desligamentoEm' | 'vinculo' | 'tipoJornada'> | null
  lotacoes: readonly Lotacao[]
  /** Os de `escalas_zeradas`, para quem os pode ler. */
  periodos?: readonly PeriodoZerado[] | null
  /** O afastamento é da pessoa: quem não tem posto também adoece, e também tem filhos. */
  afastaSemLotacao?: boolean
}

interface Nomeada {
  funcionarioId: string
  nome: string
}

export interface PessoaQueEntra extends Nomeada {
  periodo: PeriodoZerado
  ops: { lotacaoId: string; escalaZerada: PeriodoZerado[] }[]
}

export interface PessoaPulada extends Nomeada {
  motivo: 'freelancer' | 'desligado-antes' | 'sem-lotacao' | 'ja-zerada'
  texto: string
}

export interface PlanoDeZerar {
  entram: PessoaQueEntra[]
  pulados: PessoaPulada[]
  erro: string | null
}

type Autor = Parameters<typeof incluirPeriodo>[2]

export const idDoPeriodo = (loteId: string, funcionarioId: string): string => `${loteId}_${funcionarioId}`

/** A pessoa diz o dia em que volta; guarda-se o último sem escala. */
export const fimPelaVolta = (volta: string): string | null => (ehDiaIso(volta) ? somarDias(volta, -1) : volta || null)

const CAMPOS_DO_PERIODO = [
  'id',
  'loteId',
  'inicio',
  'fim',
  'motivo',
  'observacao',
  'salario',
  'mesmaDoenca',
  'porUid',
  'porNome',
  'em',
  'canceladoEm',
]

/** O período como vai na lotação, sem o que só a cópia de `escalas_zeradas` guarda. */
export const periodoDaLotacao = (guardado: PeriodoZerado): PeriodoZerado =>
  Object.fromEntries(Object.entries(guardado).filter(([campo]) => CAMPOS_DO_PERIODO.includes(campo))) as PeriodoZerado

/** Cada período uma vez só; o guardado vale mais que a cópia dele numa lotação. */
export function periodosDaPessoa<P extends PeriodoZerado>(
  lotacoes: readonly Lotacao[],
  guardados?: readonly P[] | null,
): (P | PeriodoZerado)[] {
  const todos = [...lotacoes.filter(lotacaoEmVigor).flatMap(l => l.escalaZerada ?? []), ...(guardados ?? [])]
  return [...new Map(todos.filter(p => typeof p?.id === 'string').map(p => [p.id, p])).values()]
}

function destinoDaPessoa(
  { funcionarioId, nome, ficha, lotacoes, periodos, afastaSemLotacao }: PessoaAZerar,
  pedido: PeriodoPedido,
  autor: Autor,
  hoje: Dia,
): PessoaQueEntra | PessoaPulada {
  const quem = { funcionarioId, nome: nome || 'Colaborador' }
  const pular = (motivo: PessoaPulada['motivo'], texto: string) => ({ ...quem, motivo, texto })
  const ativas = lotacoes.filter(lotacao => lotacao.id && lotacaoEmVigor(lotacao))
  if ([ficha, ...ativas].some(ehFreelancer)) return pular('freelancer', 'freelancer — diária não tem escala para zerar')
  if (ficha && estaDesligada(ficha, pedido.inicio)) {
    const saida = dataDaSaida(ficha)
    const quando = saida ? `desligado em ${diaBr(saida)}, antes do início` : 'a ficha diz Desligado'
    return pular('desligado-antes', `${quando} — depois da saída já não há escala`)
  }
  const soDaPessoa = afastaSemLotacao && ficha && !precisaDecidirSalario(pedido.motivo)
  if (!ativas.length && !soDaPessoa)
    return pular('sem-lotacao', `${seNaoTemPosto('sem lotação ativa')} — não há escala para zerar`)

  const atuais = periodosDaPessoa(ativas, periodos).map(periodoDaLotacao)
  const id = idDoPeriodo(pedido.id!, funcionarioId)
  // Também o já cancelado: um pedido repetido com atraso não o traz de volta.
  if (atuais.some(periodo => periodo.id === id)) return pular('ja-zerada', 'este lote já foi gravado para esta pessoa')
  const { erro, lista } = incluirPeriodo(atuais, { ...pedido, id, loteId: pedido.id! }, autor, hoje)
  if (!lista) return pular('ja-zerada', erro)
  // Muitas vezes tira-se do posto antes de se lançar o afastamento, ou a prorrogação dele: os dias que lá teve, e o adicional, contam.
  const desde = somarDias(pedido.inicio!, -DIAS_ENTRE_O_POSTO_E_O_AFASTAMENTO)
  const jaAfastada = ({ escalaZerada }: Lotacao) => escalaZeradaNoPeriodo(escalaZerada, desde, pedido.inicio!)
  const deixadas = () => lotacoes.filter(uma => uma.id && (diaEmQueFoiEncerrada(uma) > desde || jaAfastada(uma)))
  const onde = ativas.length ? ativas : deixadas()
  return { ...quem, periodo: lista.at(-1)!, ops: onde.map(({ id }) => ({ lotacaoId: id, escalaZerada: lista })) }
}

/** Só o ensaio: a tela o usa para explicar as recusas, e o servidor o refaz com o que está guardado. */
export function planoDeZerar(
  pessoas: readonly PessoaAZerar[],
  pedido: PeriodoPedido,
  autor: Autor,
  hoje: Dia,
): PlanoDeZerar {
  const erro = validarPeriodo(pedido, hoje)
  if (erro) return { entram: [], pulados: [], erro }
  const unicas = new Map(pessoas.filter(pessoa => pessoa?.funcionarioId).map(pessoa => [pessoa.funcionarioId, pessoa]))
  const destinos = Array.from(unicas.values(), pessoa => destinoDaPessoa(pessoa, pedido, autor, hoje)).sort((a, b) =>
    compararTexto(a.nome, b.nome),
  )
  return { entram: destinos.filter(d => 'ops' in d), pulados: destinos.filter(d => 'texto' in d), erro: null }
}

const lotacoesDoPlano = ({ entram }: PlanoDeZerar): number => entram.reduce((soma, p) => soma + p.ops.length, 0)

const gravacoesDoPlano = (plano: PlanoDeZerar): number => lotacoesDoPlano(plano) + plano.entram.length

/** Nulo quando o plano cabe numa gravação só. */
export function excessoDoPlano(plano: PlanoDeZerar): string | null {
  const gravacoes = gravacoesDoPlano(plano)
  if (gravacoes <= LIMITE_DE_GRAVACOES_AO_ZERAR) return null
  return `São ${gravacoes} gravações (${plano.entram.length} pessoas, ${lotacoesDoPlano(plano)} lotações) — o limite de uma vez é ${LIMITE_DE_GRAVACOES_AO_ZERAR}. Divida pelo filtro (por posto ou cliente).`
}
