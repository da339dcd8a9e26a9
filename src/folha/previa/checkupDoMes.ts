/*
 * Decides whether a month can be closed by running a list of checks over the calculated payroll
 * and joining their findings into one summary. Two inputs are prepared here: the people grouped by
 * posto, for the state of the conference, and the comparison with the closed payrolls of the
 * previous month. Each check receives the same context and month and returns findings with a
 * level, and that level decides whether they block, stay as a reservation or are just a note.
 */
import { proximaTarefa } from '@nuvem/cliente/tarefas'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { mesAnterior } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { DIAS_PARA_ATENCAO, type FaltaEmAberto, faltasEmAberto } from '@/ponto/frequencia/faltas'
import type { MesCalculado } from '../calculo/calcularMes'
import { type ContextoDaFolha, podeEstarNoutraEmpresa } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { memoriaDaConta } from '../fechamento/montarFolhaFechada'
import { type LinhaDaFolhaFechada, soDizOQueSePagou } from '../folhaFechada'
import { checkupDaFolha } from './checkupDaFolha'
import { compararMeses, type LinhaComparada } from './compararMeses'
import { chaveDoPosto, estadosDosPostos, type PostoDoMes, resumoDaConferencia } from './conferenciaDosPostos'
import { dasBatidas } from './conferencias/batidas'
import { doCadastro, doQueFaltaDizer } from './conferencias/cadastro'
import { dasCoberturas } from './conferencias/coberturas'
import { type Conferencias, conferir } from './conferencias/conferencia'
import { daConta } from './conferencias/conta'
import { daConvencao } from './conferencias/convencao'
import { dasFaltas } from './conferencias/faltas'
import { daJornada } from './conferencias/jornada'
import { dosLancamentos, dosPercentuais } from './conferencias/lancamentos'
import { daLotacao } from './conferencias/lotacao'
import { doAdiantamentoReaberto, doSaldoDoDecimo, dosMesesPagos } from './conferencias/mesesPagos'
import { doPagamento } from './conferencias/pagamento'
import { dasTabelas, doQueFoiDigitado } from './conferencias/tabelas'
import { doReajuste } from './reajustePorRegistrar'
import { doAdicionalDeRisco } from './riscoPorPagar'

/**
 * Stands in for the missing `postoId`, so people without a posto still form groups and go through
 * the same conference.
 */
export const ID_SEM_POSTO = 'sem-alocacao'

/**
 * The data of the posto comes from the first person of each group, which exists because a group is
 * only created by someone in it.
 */
export function postosDoMes(pessoas: readonly PessoaDaPrevia[]): PostoDoMes[] {
  const postoDe = ({ postoId, postoNome, empresaId }: PessoaDaPrevia) => ({
    postoId: postoId ?? ID_SEM_POSTO,
    postoNome,
    empresaId,
  })
  return [...agruparPor(pessoas, pessoa => chaveDoPosto(postoDe(pessoa))).values()].map(doPosto => ({
    ...postoDe(doPosto[0]!),
    pessoas: doPosto.map(({ func, r }) => ({
      funcionarioId: func.id,
      nome: func.nome,
      custoCentavos: r.custoTotal,
      liquidoCentavos: r.liquido,
    })),
  }))
}

/**
 * Puts a line of a closed payroll and a person of the current preview in the same shape, so
 * `compararMeses` does not need to know where each came from.
 */
const paraComparar = (
  linha: Pick<LinhaDaFolhaFechada, 'funcionarioId' | 'funcionarioNome' | 'postoNome' | 'r'>,
): LinhaComparada => ({
  funcionarioId: linha.funcionarioId,
  funcionarioNome: linha.funcionarioNome,
  postoNome: linha.postoNome,
  liquido: linha.r.liquido,
  avosPagos: linha.r.avosPagos,
  verbas: () => memoriaDaConta(linha.r),
})

export const estadosDoMes = ({ liberacoes, quadro }: ContextoDaFolha, pessoas: readonly PessoaDaPrevia[]) =>
  estadosDosPostos(postosDoMes(pessoas), liberacoes, id => quadro.get(id)?.nome)

/**
 * Compares only what belongs to the company in view. Payrolls that were reopened are left out, and
 * so are the lines for which `soDizOQueSePagou` holds.
 */
export function compararComOMesAnterior(contexto: ContextoDaFolha, { pessoas, deFora }: MesCalculado) {
  const { competencia, empresaId, quadro, empresaDe, fechadasDoMesAnterior } = contexto
  // With no company chosen, everyone belongs.
  const ehDaEmpresa = (id: string) => !empresaId || empresaDe(quadro.get(id) ?? {}) === empresaId
  // The company of the closed payroll counts more than the person's current one. Someone paid by
  // company A who is now in B stays in A's previous month, and is then explained as having moved
  // instead of vanishing from the comparison. The current company is used only when the payroll
  // has none.
  const anterior = fechadasDoMesAnterior
    .filter(({ reabertaEm }) => !reabertaEm)
    .flatMap(folha =>
      folha.linhas.filter(
        linha =>
          !soDizOQueSePagou(linha) &&
          (empresaId && folha.empresaId ? folha.empresaId === empresaId : ehDaEmpresa(linha.funcionarioId)),
      ),
    )
  const motivos = new Map(deFora.map(({ func, motivo }) => [func.id, motivo]))
  return compararMeses({
    anterior: anterior.map(paraComparar),
    atual: pessoas.map(({ func, postoNome, r }) =>
      paraComparar({ funcionarioId: func.id, funcionarioNome: func.nome, postoNome, r }),
    ),
    competenciaAnterior: mesAnterior(competencia),
    // The first reason that fits wins, and null means unexplained. A leaving date explains the
    // absence only up to the month being compared: for '2026-11', leaving on 2026-11-20 does and
    // on 2026-12-03 does not. A move to another company is stated only when there is a ficha to
    // prove it; otherwise the reason the calculation gave for leaving the person out is used.
    saidaExplicada(id) {
      const ficha = quadro.get(id)
      const saida = ficha && dataDaSaida(ficha)
      if (saida && saida.slice(0, 7) <= competencia) return `desligado em ${diaBr(saida)}`
      if (podeEstarNoutraEmpresa(contexto, id)) return 'não está nas empresas que você vê'
      return ficha && !ehDaEmpresa(id) ? 'passou para outra empresa' : (motivos.get(id) ?? null)
    },
  })
}

/**
 * People who vanished become a reservation, which `checkupDaFolha` passes on to be accepted; a net
 * amount out of the range is only a note and does not enter that list.
 */
const daComparacao: Conferencias = (contexto, mes) => {
  const comparacao = compararComOMesAnterior(contexto, mes)
  // When either month has no lines there is nothing to compare, and no one is reported as missing.
  if (!comparacao.comparavel) return []
  const { sumiramSemExplicacao, foraDaRegua } = comparacao
  return [
    {
      nivel: 'ressalva',
      chave: 'sumiram',
      casos: sumiramSemExplicacao.map(({ funcionarioNome }) => funcionarioNome),
      oQue: [
        'pessoa do mês anterior sumiu da folha sem explicação',
        'pessoas do mês anterior sumiram da folha sem explicação',
      ],
    },
    {
      nivel: 'nota',
      chave: 'fora-da-regua',
      casos: foraDaRegua.map(({ funcionarioNome }) => funcionarioNome),
      oQue: ['líquido destoa do mês anterior', 'líquidos destoam do mês anterior'],
    },
  ]
}

/** Na ordem em que se dizem. */
const ASSUNTOS: readonly Conferencias[] = [
  daConta,
  daJornada,
  doPagamento,
  dasFaltas,
  dosLancamentos,
  daLotacao,
  daConvencao,
  doCadastro,
  doQueFaltaDizer,
  dasTabelas,
  doQueFoiDigitado,
  dosMesesPagos,
  dasCoberturas,
  doAdicionalDeRisco,
  doAdiantamentoReaberto,
  doSaldoDoDecimo,
  doReajuste,
  dosPercentuais,
  dasBatidas,
  daComparacao,
]

/**
 * Se o mês pode fechar, e com que ressalvas. O mesmo na página e no servidor: com milhares de pessoas, entre uma conferência
 * e outra a vez é de quem espera.
 */
export async function checkupDoMes(contexto: ContextoDaFolha, mes: MesCalculado) {
  // Calculated once and used twice: for the finding below and in the returned object, so the text
  // and the counts on both sides agree.
  const conferencia = resumoDaConferencia(estadosDoMes(contexto, mes.pessoas))
  await proximaTarefa()
  // Uses the summary already made instead of its arguments. Its level is 'ressalva', so postos
  // still pending do not by themselves make `pode` false.
  const dosPostos: Conferencias = () => [
    {
      nivel: 'ressalva',
      chave: 'conferencia',
      texto: conferencia.texto && `${conferencia.texto}.`,
      quantos: conferencia.venceram + conferencia.pendentes,
    },
  ]
  // The conference goes last because the order of the list is the order in which the findings are
  // said.
  const achados = await conferir([...ASSUNTOS, dosPostos], contexto, mes)
  return { ...checkupDaFolha(achados), conferencia }
}

export type CheckupDoMes = Awaited<ReturnType<typeof checkupDoMes>>

/** As faltas que esta folha desconta e que ninguém justificou em dias. */
export const faltasAntigas = (pessoas: readonly PessoaDaPrevia[], hoje: string): FaltaEmAberto[] =>
  faltasEmAberto(
    pessoas.map(({ func, apuracao }) => ({
      funcionarioId: func.id,
      funcionarioNome: func.nome,
      dias: apuracao.diasDeFalta.map(data => ({ data, status: 'falta' as const })),
    })),
    hoje,
  ).filter(({ diasEmAberto }) => diasEmAberto > DIAS_PARA_ATENCAO)
