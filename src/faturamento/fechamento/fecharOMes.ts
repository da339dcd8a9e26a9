/*
 * Decides which billing months can be closed or reopened and what stands in the way.
 * impedimentosDoMes gathers the pendencies of the months that would be locked, and podeFecharOMes
 * weighs them against the written justification. An unfinished month stops the closing outright,
 * while the other pendencies can be accepted in writing. The functions are plain calculations over
 * the lists they receive, with today's date passed in, so the same input gives the same answer
 * wherever they run.
 */
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { NADA_POR_ACERTAR, type NoitesPorAcertar } from '@/eventos/livros/noitesPorAcertar'
import type { PedidoDeAprovacaoDoFaturamento } from '../aprovar/tipos'
import {
  ativoNaVigencia,
  contratoAteOEncerramento,
  type EncerramentoDeContrato,
  situacaoDoContrato,
} from '../contratos/contratoSituacao'
import { type MotivoDePulo, planejarFaturamentoRecorrente } from '../contratos/faturamentoRecorrente'
import { cobradaNoutroSistema, contratosCobradosAqui } from '../emitir/inicioDoFaturamento'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { faltaEmitir } from '../fatura/situacaoDaFatura'
import type { Medicao } from '../medir/tipos'
import { faturasSemNota } from '../notas/alertasDasNotas'
import { notaEmAndamento, numeroDaNota } from '../notas/situacaoDaNota'
import type { Contrato, Fatura, NotaFiscalServico } from '../tipos'
import type { ControleDoFaturamento } from './controle'

export const MINIMO_JUSTIFICATIVA_DO_FECHAMENTO = 15
export const MINIMO_MOTIVO_DA_REABERTURA = 15
const MAXIMO_DE_EXEMPLOS = 3

/**
 * A 'bloqueia' cannot be overridden by any text; a 'justifica' gives way to a long enough
 * justification.
 */
export interface Impedimento {
  tipo: 'bloqueia' | 'justifica'
  titulo: string
  exemplos: string[]
}

interface MesAFechar {
  mes: Mes
  fechadoAte: Mes
  hoje: Dia
  /** Bastam as dos meses abertos; o mesmo vale para as medições e as notas. */
  faturas: readonly Fatura[]
  medicoes: readonly Medicao[]
  notas: readonly NotaFiscalServico[]
  empresas: readonly Empresa[]
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  pedidos: readonly PedidoDeAprovacaoDoFaturamento[]
  /** Diz desde que mês cada empresa fatura por aqui. */
  cfgFat: ControleDoFaturamento | null
  /** As dos meses que se trancam: `mesesDasNoites`. */
  noites?: NoitesPorAcertar
}

const MESES_OFERECIDOS = 24

/**
 * Walks back from the newest month and puts each one in front, so the result runs oldest first:
 * ultimo 2026-10 with fechadoAte 2026-07 gives 2026-08, 2026-09, 2026-10. Months compare correctly
 * as text because the year comes first. While nothing was closed fechadoAte is empty and any month
 * is greater than it, so the cap of 24 is what ends the loop.
 */
function mesesAbertosAte(ultimo: Mes, fechadoAte: Mes): Mes[] {
  const meses: Mes[] = []
  for (let mes = ultimo; mes > fechadoAte && meses.length < MESES_OFERECIDOS; mes = mesAnterior(mes)) meses.unshift(mes)
  return meses
}

/** Os que já terminaram e continuam abertos, do mais antigo ao mais novo. */
export function mesesParaFechar(fechadoAte: Mes, hoje: Dia): Mes[] {
  // The current month is left out: on 2026-11-30 the newest month offered is 2026-10.
  return mesesAbertosAte(mesAnterior(hoje.slice(0, 7)), fechadoAte)
}

/** No primeiro fechamento, só o próprio mês, como nos contratos. */
export const mesesDasNoites = (mes: Mes, fechadoAte: Mes): { de: Mes; ate: Mes } => ({
  de: fechadoAte ? proximaCompetencia(fechadoAte) : mes,
  ate: mes,
})

/**
 * A contract skipped for one of these reasons still counts as missing its invoice; skips for other
 * reasons are taken as settled and dropped.
 */
const AINDA_POR_FATURAR: readonly MotivoDePulo[] = ['cancelada-antes', 'sem-cliente']

/** No primeiro fechamento, só o próprio mês: os anteriores podem ter sido cobrados em outro sistema. */
function contratosSemFatura({ mes, fechadoAte, hoje, faturas, medicoes, cfgFat, ...dados }: MesAFechar): string[] {
  const encerramentos = agruparPor(dados.encerramentos, ({ contratoId }) => contratoId)
  // Contracts are reshaped for this calculation alone. Marking them as automatic makes the planner
  // consider those billed by hand too, which would otherwise never show up as missing. The order
  // of the spreads matters: the later fields override the contract's own, and a false condition
  // spreads nothing.
  const contratos = dados.contratos.map(contrato => {
    const registros = encerramentos.get(contrato.id) ?? []
    return {
      ...ativoNaVigencia(contratoAteOEncerramento(contrato, registros)),
      // Ninguém o renovou nem encerrou: o serviço talvez continue.
      ...(situacaoDoContrato(contrato, registros, hoje).situacao === 'vencido' && { vigenciaFim: undefined }),
      faturamento: { automatico: true },
      retencoes: undefined,
    }
  })
  const numeros = new Map(contratos.map(({ id, numero }) => [id, numero || id]))
  const meses = fechadoAte ? mesesAbertosAte(mes, fechadoAte) : [mes]
  return meses.flatMap(competencia => {
    const daqui = contratosCobradosAqui(contratos, competencia, cfgFat)
    // Runs the recurring billing plan without saving anything: an invoice the planner would still
    // create is one that is missing. From the plan come just the contract ids, which the map above
    // turns into numbers for the text.
    const { criar, pulados } = planejarFaturamentoRecorrente({ contratos: daqui, faturas, medicoes, competencia, hoje })
    return [...criar, ...pulados.filter(({ motivo }) => AINDA_POR_FATURAR.includes(motivo))].map(
      ({ contratoId }) => `${numeros.get(contratoId!)} em ${mesBr(competencia)}`,
    )
  })
}

/** Fechar um mês tranca também os anteriores que estavam abertos: as pendências deles contam. */
export function impedimentosDoMes(dados: MesAFechar): Impedimento[] {
  const { mes, fechadoAte, hoje, faturas, medicoes, pedidos, notas, empresas, noites = NADA_POR_ACERTAR } = dados
  // Compares months as text: on 2026-11-30, 2026-11 is refused and 2026-10 goes on. Returning here
  // skips the other checks, whose results could still change while the month runs.
  if (mes >= hoje.slice(0, 7)) return [{ tipo: 'bloqueia', titulo: `${mesBr(mes)} ainda não terminou`, exemplos: [] }]
  // True for the months this closing would lock, after fechadoAte and up to mes: with 2026-07
  // closed and 2026-09 closing, 2026-08 and 2026-09 count. A missing month never counts. On the
  // first closing fechadoAte is empty, so earlier months count here, unlike in contratosSemFatura.
  const tranca = (competencia?: Mes | null) => !!competencia && competencia > fechadoAte && competencia <= mes
  // An empty list yields an empty array, which vanishes when spread into the result, so a kind
  // with nothing pending leaves no entry. The title counts all the names but the examples stop at
  // three: five invoices read as 5 with three of them listed.
  const pendencia = (nomes: string[], singular: string, plural: string): Impedimento[] =>
    nomes.length
      ? [
          {
            tipo: 'justifica',
            titulo: pluralizar(nomes.length, singular, plural),
            exemplos: nomes.slice(0, MAXIMO_DE_EXEMPLOS),
          },
        ]
      : []
  // O mês que a empresa cobrou noutro sistema não se emite aqui: pedi-lo cobraria o cliente duas vezes.
  const cobraSeAqui = (uma: Fatura | Medicao) => !cobradaNoutroSistema(uma, dados.cfgFat)
  const previstas = faturas.filter(uma => faltaEmitir(uma) && tranca(competenciaDaFatura(uma)) && cobraSeAqui(uma))
  const semFatura = medicoes.filter(uma => uma.status !== 'Faturada' && tranca(uma.competencia) && cobraSeAqui(uma))
  // A importada foi cobrada, com a nota dela, em outro sistema.
  const daqui = faturas.filter(uma => !uma.importacao && tranca(competenciaDaFatura(uma)))
  const semNota = faturasSemNota({ faturas: daqui, notas, empresas, desde: '' })
  const semResposta = notas.filter(uma => notaEmAndamento(uma) && tranca(uma.competencia))
  const pendentes = pedidos.filter(um => um.status === 'pendente' && tranca(um.competencia))
  return [
    ...pendencia(contratosSemFatura(dados), 'mês de contrato sem fatura', 'meses de contrato sem fatura'),
    ...pendencia(
      previstas.map(uma => uma.descricao || uma.id),
      'fatura prevista sem emitir',
      'faturas previstas sem emitir',
    ),
    ...pendencia(
      semFatura.map(uma => uma.clienteNome || uma.id),
      'medição sem fatura',
      'medições sem fatura',
    ),
    ...pendencia(
      semNota.map(uma => uma.numero || uma.id),
      'fatura sem nota fiscal',
      'faturas sem nota fiscal',
    ),
    ...pendencia(
      semResposta.map(numeroDaNota),
      'nota fiscal à espera da prefeitura',
      'notas fiscais à espera da prefeitura',
    ),
    ...pendencia(
      pendentes.map(um => um.descricao),
      'pedido aguardando aprovação',
      'pedidos aguardando aprovação',
    ),
    ...pendencia(noites.abertas, 'noite de evento por encerrar', 'noites de eventos por encerrar'),
    ...pendencia(noites.semFatura, 'noite de evento sem fatura', 'noites de eventos sem fatura'),
    ...pendencia(noites.semDiaria, 'diária de evento a zero', 'diárias de eventos a zero'),
  ]
}

/**
 * Blocks are tested first, so no justification is asked for when it could not help. The text is
 * measured after trimming: '   falta nota   ' counts 10 characters and is refused, since 15 are
 * needed. precisaJustificar stays true once the text suffices, because it tells whether pendencies
 * exist and not whether the text is still lacking.
 */
export function podeFecharOMes(impedimentos: readonly Impedimento[], justificativa: string) {
  const bloqueios = impedimentos.filter(({ tipo }) => tipo === 'bloqueia').map(({ titulo }) => titulo)
  if (bloqueios.length)
    return { pode: false, precisaJustificar: false, motivo: `Ainda não dá: ${bloqueios.join('; ')}.` }
  const precisaJustificar = impedimentos.length > 0
  if (!precisaJustificar || justificativa.trim().length >= MINIMO_JUSTIFICATIVA_DO_FECHAMENTO)
    return { pode: true, precisaJustificar, motivo: null }
  return {
    pode: false,
    precisaJustificar,
    motivo: `Há ${pluralizar(impedimentos.length, 'pendência', 'pendências')} — para fechar assim, escreva por quê (pelo menos ${MINIMO_JUSTIFICATIVA_DO_FECHAMENTO} letras). Fica na trilha do mês.`,
  }
}

/**
 * Returns the reason for refusing, and null means the month may be reopened. The role is tested
 * first, so whoever is not Admin is not sent to write a longer text in vain.
 */
export function motivoParaReabrir(motivo: string, ehAdmin: boolean): string | null {
  if (!ehAdmin) return 'Só o Admin reabre um mês fechado do faturamento.'
  return motivo.trim().length < MINIMO_MOTIVO_DA_REABERTURA
    ? `Escreva o motivo da reabertura (pelo menos ${MINIMO_MOTIVO_DA_REABERTURA} letras) — fica na trilha do mês.`
    : null
}
