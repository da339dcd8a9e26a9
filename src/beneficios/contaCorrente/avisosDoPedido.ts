/*
 * Writes the warnings that go with a benefits order when the conta corrente or the ponto leaves
 * something pending. Each function receives data already calculated and returns the key and the
 * text, some with the list of people, without reading or changing anything. Where nothing is
 * pending the list comes back empty, except for the failed reading of the ponto, which whoever
 * calls has already found. Long texts name only the first few people, and the complete list goes
 * in pessoas.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import type { ModoDaFaltaDoPonto } from '../parametros/faltaDoPonto'
import type { AvisoDoPedido, CabecalhoDoPedido, LinhaDoPedido } from '../pedidos/tipos'
import { avisoDePessoas } from '../pedidos/travasEAvisos'
import type { abatimentosDoPedido } from './abatimentosDoPedido'
import type { ContasAntesDoPedido } from './acertoParaOPedido'
import { nomeDoMes, rotuloDaCompetencia, valorComSinal } from './textos'

/**
 * Takes what ultimaApuracaoDoPedido returns. Both no apuração at all and no month missing after it
 * give no warning.
 */
export function avisoDeFaltaApurar(ultima: { competencia: Mes; faltaApurar: readonly Mes[] } | null): AvisoDoPedido[] {
  if (!ultima?.faltaApurar.length) return []
  const { competencia, faltaApurar: meses } = ultima
  const texto = `Falta apurar ${meses.map(rotuloDaCompetencia).join(', ')} na Conta Corrente de Benefícios: o acerto deste pedido vai só até ${rotuloDaCompetencia(competencia)}, e a diferença ${meses.length > 1 ? 'desses meses' : 'desse mês'} (falta, atestado, dobra) fica esperando — apure e ela entra no próximo pedido.`
  return [{ chave: 'falta-apurar', texto }]
}

/** Do que ficou noutra empresa acerta-se tudo ou nada. */
export const avisoDeOutraPorRefazer = (
  { empresaId }: Pick<CabecalhoDoPedido, 'empresaId'>,
  linhas: readonly LinhaDoPedido[],
  empresasDe: ReadonlyMap<string, readonly ContasAntesDoPedido[]>,
): AvisoDoPedido[] =>
  avisoDePessoas(
    'outra-por-refazer',
    'Sem acerto da conta corrente até se refazer a apuração de outra empresa',
    linhas.flatMap(({ funcionarioId, nome }) => {
      // The order's own company is left out, as its pending apuração is already told by the trava
      // of ultimaApuracaoDoPedido. One company to redo is enough to withhold the person's whole
      // acerto, so only the first is named.
      const outra = empresasDe.get(funcionarioId)?.find(uma => uma.porRefazer && uma.empresaId !== empresaId)
      return outra
        ? [[nome, `${rotuloDaCompetencia(outra.porRefazer!.competencia)} de ${outra.porRefazer!.empresaNome}`]]
        : []
    }),
  ).map(aviso => ({ ...aviso, soSeLe: true }))

/**
 * The part about discounting is added only in 'pedido' mode; in the other mode the order would not
 * discount those days anyway.
 */
export const avisoDePontoNaoLido = (mes: Mes, falha: string, faltaDoPonto: ModoDaFaltaDoPonto): AvisoDoPedido => ({
  chave: 'sem-batida-leitura',
  texto: `Não consegui ler o ponto de ${nomeDoMes(mes).toLowerCase()} (${falha}): o pedido não avisa os dias sem batida${faltaDoPonto === 'pedido' ? ' nem desconta a falta do ponto' : ''} agora — o fechamento do mês acerta. Recarregue a página para tentar de novo.`,
})

/**
 * Limits only the names in the running text; pessoas still carries everyone.
 */
const NOMES_SEM_BATIDA = 6
/**
 * Indexed by the mode itself, so a new mode needs its sentence here.
 */
const O_QUE_FOI_DAS_FALTAS = {
  pedido:
    'A empresa escolheu descontar a falta do ponto JÁ NO PEDIDO (Parâmetros DP → Benefícios): esses dias saíram deste pedido. Se a pessoa trabalhou e só não bateu, o vale sai a menos e volta pela conta corrente no mês seguinte, depois que o ponto for ajustado.',
  fechamento:
    'Eles NÃO foram descontados aqui: a empresa desconta a falta do ponto no FECHAMENTO do mês (o padrão — Parâmetros DP → Benefícios). Ajuste o ponto ou lance a falta antes do fechamento.',
}

export function avisoDeSemBatida(
  mes: Mes,
  linhas: readonly LinhaDoPedido[],
  { semBatida, faltaDoPonto }: ReturnType<typeof abatimentosDoPedido>,
): AvisoDoPedido[] {
  const pessoas = linhas
    .map(({ funcionarioId, nome }) => ({ nome, dias: semBatida(funcionarioId) }))
    .filter(({ dias }) => dias.length)
  if (!pessoas.length) return []
  const quantos = (dias: readonly Dia[]) => pluralizar(dias.length, 'dia', 'dias')
  // The days come without the month, which is written once at the end: 2024-03-05 and 2024-03-06
  // become (05, 06/03).
  const quais = (dias: readonly Dia[]) =>
    `em ${nomeDoMes(mes).toLowerCase()} (${dias.map(dia => dia.slice(8)).join(', ')}/${mes.slice(5)})`
  const citadas = pessoas
    .slice(0, NOMES_SEM_BATIDA)
    .map(({ nome, dias }) => `${nome} tem ${quantos(dias)} sem batida ${quais(dias)}, ainda não conferidos`)
  // The difference is computed before the push, while citadas holds only names: with 8 people, 6
  // are named and the text ends with 2 more.
  if (pessoas.length > citadas.length) citadas.push(`e mais ${pessoas.length - citadas.length} pessoa(s)`)
  const texto = `${citadas.join('; ')}. ${O_QUE_FOI_DAS_FALTAS[faltaDoPonto]}`
  return [
    {
      chave: 'sem-batida',
      texto,
      pessoas: pessoas.map(({ nome, dias }) => `${nome} — ${quantos(dias)} ${quais(dias)}`),
      assunto: 'Dias sem batida, ainda não conferidos',
    },
  ]
}

const NOMES_DIVERGENTES = 4

/**
 * Compares by person the acerto frozen in the order with the one calculated now. Only frozen lines
 * are walked, so someone who appears just in today's lines is not mentioned.
 */
export function avisoDeAcertoDivergente(
  congeladas: readonly LinhaDoPedido[],
  deHoje: readonly LinhaDoPedido[],
): AvisoDoPedido[] {
  // A line without an acerto is worth 0, so an acerto that vanished is reported as a change down
  // to zero.
  const hoje = new Map(deHoje.map(({ funcionarioId, acerto }) => [funcionarioId, acerto?.centavos ?? 0]))
  const mudaram = congeladas.flatMap(({ funcionarioId, nome, acerto }) => {
    const antes = acerto?.centavos ?? 0
    // Someone no longer among today's lines keeps the frozen value and is not reported. With 500
    // frozen, a line today without acerto shows 500 going to 0, while no line at all shows
    // nothing.
    const agora = hoje.get(funcionarioId) ?? antes
    return agora === antes ? [] : { nome, mudanca: `${valorComSinal(antes)} → ${valorComSinal(agora)}` }
  })
  if (!mudaram.length) return []
  const citadas = mudaram.slice(0, NOMES_DIVERGENTES).map(({ nome, mudanca }) => `${nome}: ${mudanca}`)
  const texto = `O acerto da conta corrente mudou depois do congelamento em ${mudaram.length} pessoa(s) (${citadas.join('; ')}) — refaça a conferência para o pedido levar o acerto de hoje, ou aprove o congelado (a diferença fica no saldo).`
  return [
    {
      chave: 'acerto-divergente',
      texto,
      pessoas: mudaram.map(({ nome, mudanca }) => `${nome} — ${mudanca}`),
      assunto: 'O acerto da conta corrente mudou depois do congelamento',
    },
  ]
}
