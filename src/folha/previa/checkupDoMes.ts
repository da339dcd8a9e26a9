import { proximaTarefa } from '@nuvem/cliente/tarefas'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { mesAnterior } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emFatias } from '@/data/trabalho/emFatias'
import { DIAS_PARA_ATENCAO, type FaltaEmAberto, faltasEmAberto } from '@/ponto/frequencia/faltas'
import type { MesCalculado } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { contratoCobreOMes } from '../calculo/diaSemContrato'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { memoriaDaConta } from '../fechamento/montarFolhaFechada'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { percentuaisDeOutroSalario } from '../lancamentos/rubricaLiberada'
import {
  achadosDasCoberturas,
  achadosDasPessoas,
  achadosDasTabelas,
  achadosDeQuemEntraNoMesPago,
  achadosDeQuemFicouSemOMesAnterior,
  achadosDoAdiantamentoReaberto,
  achadosDoQueFaltaDizer,
  achadosDoSaldoDoDecimo,
  achadosDosMesesAnteriores,
} from './achadosDoMes'
import { agruparBatidasPorPessoa, batidasSemDonoDoMes, type GrupoDeBatidas } from './batidasSemDono'
import { achado, checkupDaFolha, ressalvaEmTexto } from './checkupDaFolha'
import { compararMeses, type LinhaComparada } from './compararMeses'
import { chaveDoPosto, estadosDosPostos, type PostoDoMes, resumoDaConferencia } from './conferenciaDosPostos'
import { achadosDoReajuste } from './reajustePorRegistrar'
import { achadosDoAdicionalDeRisco } from './riscoPorPagar'

export const ID_SEM_POSTO = 'sem-alocacao'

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

export function compararComOMesAnterior(contexto: ContextoDaFolha, { pessoas, deFora }: MesCalculado) {
  const { competencia, empresaId, quadro, empresaDe, fechadasDoMesAnterior } = contexto
  const ehDaEmpresa = (id: string) => !empresaId || empresaDe(quadro.get(id) ?? {}) === empresaId
  const anterior = fechadasDoMesAnterior
    .filter(({ reabertaEm }) => !reabertaEm)
    .flatMap(folha =>
      folha.linhas.filter(({ funcionarioId }) =>
        empresaId && folha.empresaId ? folha.empresaId === empresaId : ehDaEmpresa(funcionarioId),
      ),
    )
  const motivos = new Map(deFora.map(({ func, motivo }) => [func.id, motivo]))
  return compararMeses({
    anterior: anterior.map(paraComparar),
    atual: pessoas.map(({ func, postoNome, r }) =>
      paraComparar({ funcionarioId: func.id, funcionarioNome: func.nome, postoNome, r }),
    ),
    competenciaAnterior: mesAnterior(competencia),
    saidaExplicada(id) {
      const ficha = quadro.get(id)
      const saida = ficha && dataDaSaida(ficha)
      if (saida && saida.slice(0, 7) <= competencia) return `desligado em ${diaBr(saida)}`
      return ficha && !ehDaEmpresa(id) ? 'passou para outra empresa' : (motivos.get(id) ?? null)
    },
  })
}

function batidasDeNinguem(contexto: ContextoDaFolha, { pessoas, saidas }: MesCalculado) {
  const { ponto, quadro, competencia, empresaId, empresaDe } = contexto
  const conferidos = new Set([...pessoas, ...saidas].flatMap(p => (p.soBateuNoContrato ? p.func.id : [])))
  const suspeito = (id: string) => {
    const ficha = quadro.get(id)
    return !conferidos.has(id) && !(ficha && contratoCobreOMes(ficha, competencia))
  }
  return batidasSemDonoDoMes({
    batidas: [...ponto.pontos.keys()]
      .filter(suspeito)
      .flatMap(id => ponto.pontos.get(id)!.filter(batida => !batida.desconsiderada)),
    quadro: [...quadro.values()],
    competencia,
    pertenceAEmpresa: daFicha => !empresaId || empresaDe({ empresaId: daFicha }) === empresaId,
  })
}

function batidasQueChegaramTarde({ pessoas }: MesCalculado) {
  const comTardias = pessoas.filter(({ batidasTardias }) => batidasTardias.length)
  const nomes = new Map(comTardias.map(({ func }) => [func.id, func.nome]))
  return agruparBatidasPorPessoa(
    comTardias.flatMap(({ batidasTardias }) => batidasTardias),
    id => nomes.get(id)!,
    () => ({}),
  )
}

const emTexto = ({ nome, quantas, primeiroDia, ultimoDia }: GrupoDeBatidas) =>
  `${nome}: ${quantas} de ${diaEMes(primeiroDia)} a ${diaEMes(ultimoDia)}`

/**
 * Se o mês pode fechar, e com que ressalvas. O mesmo na página e no servidor: com milhares de pessoas, entre uma conferência
 * e outra a vez é de quem espera.
 */
export async function checkupDoMes(contexto: ContextoDaFolha, mes: MesCalculado) {
  const conferencia = resumoDaConferencia(estadosDoMes(contexto, mes.pessoas))
  await proximaTarefa()
  const comparacao = compararComOMesAnterior(contexto, mes)
  await proximaTarefa()
  const { semCadastro, semContrato, depoisDoDesligamento } = batidasDeNinguem(contexto, mes)
  const nomes = (lista: 'foraDaRegua' | 'sumiramSemExplicacao') =>
    comparacao.comparavel ? comparacao[lista].map(({ funcionarioNome }) => funcionarioNome) : []
  await proximaTarefa()
  const conferencias = [
    achadosDasPessoas,
    achadosDoQueFaltaDizer,
    achadosDasTabelas,
    achadosDosMesesAnteriores,
    achadosDeQuemFicouSemOMesAnterior,
    achadosDeQuemEntraNoMesPago,
    achadosDasCoberturas,
    achadosDoAdicionalDeRisco,
    achadosDoAdiantamentoReaberto,
    achadosDoSaldoDoDecimo,
    achadosDoReajuste,
  ]
  const achados = await emFatias(conferencias, conferir => conferir(contexto, mes))
  await proximaTarefa()
  const veredito = checkupDaFolha([
    ...achados.flat(),
    ...achado(
      'ressalva',
      'percentual-de-outro-salario',
      percentuaisDeOutroSalario([...mes.pessoas, ...mes.saidas]),
      'lançamento é um percentual do salário de antes: encerre-o e lance de novo',
      'lançamentos são um percentual do salário de antes: encerre-os e lance de novo',
    ),
    ...achado(
      'ressalva',
      'batidas-sem-dono',
      semCadastro.map(emTexto),
      'pessoa sem ficha bateu o ponto no mês',
      'pessoas sem ficha bateram o ponto no mês',
    ),
    ...achado(
      'ressalva',
      'batidas-sem-contrato',
      semContrato.map(emTexto),
      'pessoa bateu o ponto antes da admissão, ou com a contratação cancelada, e não recebe esses dias',
      'pessoas bateram o ponto antes da admissão, ou com a contratação cancelada, e não recebem esses dias',
    ),
    ...achado(
      'ressalva',
      'batidas-depois-da-saida',
      depoisDoDesligamento.map(emTexto),
      'pessoa bateu o ponto depois do desligamento',
      'pessoas bateram o ponto depois do desligamento',
    ),
    ...achado(
      'ressalva',
      'batidas-tardias',
      batidasQueChegaramTarde(mes).map(emTexto),
      'pessoa com batida que chegou mais de dois dias depois, ou por quem já não tinha acesso: confira se ela trabalhou',
      'pessoas com batidas que chegaram mais de dois dias depois, ou por quem já não tinha acesso: confira se elas trabalharam',
    ),
    ...achado(
      'ressalva',
      'sumiram',
      nomes('sumiramSemExplicacao'),
      'pessoa do mês anterior sumiu da folha sem explicação',
      'pessoas do mês anterior sumiram da folha sem explicação',
    ),
    ...achado(
      'nota',
      'fora-da-regua',
      nomes('foraDaRegua'),
      'líquido destoa do mês anterior',
      'líquidos destoam do mês anterior',
    ),
    ...ressalvaEmTexto(
      'conferencia',
      conferencia.texto && `${conferencia.texto}.`,
      conferencia.venceram + conferencia.pendentes,
    ),
  ])
  return { ...veredito, conferencia }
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
