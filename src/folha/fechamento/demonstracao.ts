/*
 * Produces example closed payrolls by calculating each month from the acervo and splitting the
 * result into documents. The months run from the oldest to the newest, for two companies, and each
 * is closed on time, before its end, or wrongly and then corrected. Documents already made are
 * served back through a wrapper around the acervo, so a later month reads the closings before it.
 * That makes the order of the months, and adding each result before the next one starts, part of
 * how it works.
 */
import { separarLinhas } from '@nuvem/comum/linhas'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, type Mes, proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import type { Acervo, DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { calcularMesDeUmaVez } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { calcularPessoaDaPrevia, comSalario } from '../calculo/pessoaDaPrevia'
import { type CorpoDaFolha, FOLHA_COM_LINHAS, VERSAO_COM_LINHAS } from '../folhaFechada'
import { diaDePagamentoDoSalario } from '../parametros/diasDePagamento'
import { comoLinha, corpoDoFechamento, planoDoFechamento } from './planoDoFechamento'
import { reabrirFolha, versaoAntesDaReabertura } from './reabertura'

const DO_DP = 'Rosana Teixeira'
/**
 * In centavos: a salary of 2500_00 is first closed as 2380_00.
 */
const ERRO_NO_SALARIO = 120_00

const as = (dia: Dia, hora: string) => paraISO(`${dia}T${hora}`)
/**
 * For '2026-09' and '05' this gives '2026-10-05'.
 */
const noMesSeguinte = (mes: Mes, dia: string): Dia => `${proximaCompetencia(mes)}-${dia}`

const documentosDaFolha = (id: string, corpo: CorpoDaFolha) =>
  separarLinhas(FOLHA_COM_LINHAS, id, corpo, 'exemplo') as DocumentoDeExemplo[]

/**
 * The plan has to come before the calculation, because its apuradoAte sets how far the month is
 * counted. The hoje given here also dates the act of closing, at 16:20.
 */
function prepararMes(acervo: Acervo, competencia: Mes, empresaId: string, hoje: Dia) {
  const contexto = contextoDoAcervo(acervo, { competencia, empresaId, hoje })
  const plano = planoDoFechamento(contexto)
  const { pessoas } = calcularMesDeUmaVez({ ...contexto, apuradoAte: plano.apuradoAte })
  const pagamentoEm =
    diaDePagamentoDoSalario(contexto.config, empresaId, competencia) ?? noMesSeguinte(competencia, '05')
  const ato = { por: DO_DP, em: as(hoje, '16:20'), pagamentoEm }
  return { contexto, plano, pessoas, ato, linhas: pessoas.map(comoLinha) }
}

type Fechar = (acervo: Acervo, competencia: Mes, empresaId: string) => DocumentoDeExemplo[]

const noPrazo: Fechar = (acervo, competencia, empresaId) => {
  const { plano, linhas, ato } = prepararMes(acervo, competencia, empresaId, noMesSeguinte(competencia, '02'))
  return documentosDaFolha(plano.id, corpoDoFechamento(plano, linhas, ato))
}

const antesDoFim: Fechar = (acervo, competencia, empresaId) => {
  // With the 26th as hoje the month is still running when it is closed. The payment day is then
  // replaced by the 28th, since the later keys of the spread win over those of ato.
  const { plano, linhas, ato } = prepararMes(acervo, competencia, empresaId, `${competencia}-26`)
  const motivoAntecipado = 'Pagamento antecipado para a troca de banco da empresa.'
  const pagamentoEm = `${competencia}-28`
  return documentosDaFolha(plano.id, corpoDoFechamento(plano, linhas, { ...ato, pagamentoEm, motivoAntecipado }))
}

/** Fechado com um salário desatualizado, reaberto na manhã seguinte e fechado de novo. */
const corrigido: Fechar = (acervo, competencia, empresaId) => {
  const dia = noMesSeguinte(competencia, '03')
  const { contexto, plano, pessoas, linhas, ato } = prepararMes(acervo, competencia, empresaId, dia)
  // Needs at least one person in the month, and it is the first one whose salary goes wrong.
  const { func, salarioContratualCentavos } = pessoas[0]!
  const errada = calcularPessoaDaPrevia(contexto, comSalario(func, Number(salarioContratualCentavos) - ERRO_NO_SALARIO))
  const em = as(noMesSeguinte(competencia, '02'), '17:05')
  // linhas.with returns a copy, so the right lines stay intact for the second closing. The three
  // acts keep their order in time: closed on day 2 at 17:05, reopened on day 3 at 09:10, closed
  // again on day 3 at 16:20.
  const paga = {
    id: plano.id,
    ...corpoDoFechamento(plano, linhas.with(0, comoLinha(errada)), { ...ato, em }),
  }
  const motivo = `O salário de ${func.nome} estava desatualizado na ficha.`
  const anterior = { ...paga, ...reabrirFolha(paga, motivo, DO_DP, as(dia, '09:10')).corpo }
  const versao = versaoAntesDaReabertura(anterior, plano.id, DO_DP, ato.em)!
  // The second closing receives the reopened one as anterior, and the wrongly paid version is kept
  // as documents of its own.
  return [
    ...documentosDaFolha(plano.id, corpoDoFechamento({ ...plano, anterior }, linhas, ato)),
    ...(separarLinhas(VERSAO_COM_LINHAS, versao.id, versao.corpo, 'exemplo') as DocumentoDeExemplo[]),
  ]
}

const DIA_EM_QUE_JA_FECHOU = '03'
const DIA_DO_ESOCIAL = '15'

/** Do mais novo para o mais velho: fecha-se no dia 2, e ficam os três últimos que já venceram no eSocial. */
export function mesesFechados(hoje: Dia): Mes[] {
  // Days are compared as text, which works because both sides have two digits. On 2026-11-02
  // ultimo is 2 and primeiro is 4, giving September, August and July; on 2026-11-20 they are 1 and
  // 3, giving October, September and August. From day 3 to day 15 there are four months.
  const dia = hoje.slice(8)
  const ultimo = dia < DIA_EM_QUE_JA_FECHOU ? 2 : 1
  const primeiro = dia <= DIA_DO_ESOCIAL ? 4 : 3
  // Counting back from day 01 avoids landing on a day that a shorter month does not have.
  const mes = `${hoje.slice(0, 7)}-01`
  return Array.from({ length: primeiro - ultimo + 1 }, (_, i) => somarMeses(mes, -ultimo - i).slice(0, 7))
}

/** Do mês de cada posição, como se fechou. Os outros fecharam no prazo. */
const FORA_DO_COSTUME: Record<string, Fechar> = { [`1 ${VIGILANCIA}`]: corrigido, [`2 ${SERVICOS}`]: antesDoFim }

export const parte: ParteDaDemonstracao = {
  depoisDe: [
    'afastamentos/ausencias',
    'beneficios',
    'escalas/agenda',
    'escalas/extras',
    'escalas/lotar',
    'escalas/postos',
    'escalas/trocar',
    'ponto/lotes',
    'cadastro/importacao',
    'convencoes',
    'cadastro/contrato',
    'folha/parametros',
    'folha/lancamentos',
    'folha/adiantamento',
    'folha/previa',
  ],
  gerar(hoje, acervo) {
    const feitos: DocumentoDeExemplo[] = []
    const lidas = new Map<string, unknown[]>()
    // Each collection is read from the acervo once and then reused for the other months and
    // companies.
    const ler = (colecao: string) => lidas.get(colecao) ?? lidas.set(colecao, acervo(colecao)).get(colecao)
    // Cada mês lê o anterior: o corte e o desconto que não coube passam de um para o outro.
    const comOsFeitos: Acervo = <T extends { id: string }>(colecao: string) =>
      colecao.startsWith(FOLHA_COM_LINHAS.colecao)
        ? feitos.filter(doc => doc.colecao === colecao).map(({ id, dados }) => ({ ...dados, id }) as T)
        : (ler(colecao) as T[])
    const meses = mesesFechados(hoje)
    for (const competencia of meses.toReversed())
      for (const empresaId of [VIGILANCIA, SERVICOS]) {
        // The position counts from the newest month, although the loop runs from the oldest: 0 is
        // the latest closed month, 1 the one before it.
        const fechar = FORA_DO_COSTUME[`${meses.indexOf(competencia)} ${empresaId}`] ?? noPrazo
        feitos.push(...fechar(comOsFeitos, competencia, empresaId))
      }
    return feitos
  },
}
