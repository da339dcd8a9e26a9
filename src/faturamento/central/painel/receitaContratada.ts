/*
 * Measures recurring contract revenue in two ways: how it moved from one month to the next, and
 * how much is still contracted after a given day. Both start from the contracts in force in the
 * month and price them through valorNoMes, so adjustments are taken at the month being counted. An
 * invalid month or day leaves the contract list empty and gives zeros.
 */
import { type Dia, ehDiaIso, ehMes, type Mes, mesAnterior, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { vigoraNoMes } from '../../contratos/contratoSituacao'
import { diaDeCalendarioOuVazio, reajustesQueValem, valorReajustadoDoMes } from '../../contratos/valorDoMes'
import { comoLista, paraCentavos } from '../../fatura/leitura'
import type { Contrato } from '../../tipos'

export const DIAS_DO_HORIZONTE = 90
export const TETO_DE_MESES = 60

/**
 * An empty result means no readable end date, which the portfolio treats as open-ended.
 */
const fimDe = ({ vigenciaFim }: Contrato): Dia => diaDeCalendarioOuVazio(vigenciaFim)
const valorNoMes = (contrato: Contrato, mes: Mes) => valorReajustadoDoMes(contrato, mes).valorCentavos

const somar = (contratos: readonly Contrato[], mes: Mes) => ({
  quantidade: contratos.length,
  centavos: contratos.reduce((soma, contrato) => soma + valorNoMes(contrato, mes), 0),
  contratoIds: contratos.map(({ id }) => id),
})

export function movimentoDaReceitaRecorrente(contratos: readonly Contrato[], competencia: Mes) {
  const validos = ehMes(competencia) ? comoLista(contratos) : []
  const anterior = ehMes(competencia) ? mesAnterior(competencia) : ''
  const agora = validos.filter(contrato => vigoraNoMes(contrato, competencia))
  const antes = validos.filter(contrato => vigoraNoMes(contrato, anterior))
  const novos = agora.filter(contrato => !vigoraNoMes(contrato, anterior))
  const encerrados = antes.filter(contrato => !vigoraNoMes(contrato, competencia))
  const recorrenteCentavos = somar(agora, competencia).centavos
  // Contracts that left are priced in the previous month, the last one in which they were in
  // force.
  return {
    competencia,
    ativos: agora.length,
    recorrenteCentavos,
    novos: somar(novos, competencia),
    encerrados: somar(encerrados, anterior),
    reajusteCentavos: agora
      .flatMap(reajustesQueValem)
      .filter(({ em }) => em.startsWith(competencia))
      .reduce((soma, reajuste) => soma + paraCentavos(reajuste.paraCentavos) - paraCentavos(reajuste.deCentavos), 0),
    variacaoCentavos: recorrenteCentavos - somar(antes, anterior).centavos,
  }
}

/**
 * Collects up to one month more than the ceiling, 61, so that the caller can tell a contract that
 * ends at the limit from one that goes beyond it. A month compares as a prefix of the day:
 * '2026-06' <= '2026-06-08' holds, so the month of the end date is included.
 */
function mesesPorVir(mes: Mes, fim: Dia): Mes[] {
  const meses: Mes[] = []
  for (let um = proximaCompetencia(mes); um <= fim && meses.length <= TETO_DE_MESES; um = proximaCompetencia(um))
    meses.push(um)
  return meses
}

export function carteiraContratada(contratos: readonly Contrato[], dia: Dia) {
  const mes = dia.slice(0, 7)
  const vigentes = ehDiaIso(dia) ? comoLista(contratos).filter(contrato => vigoraNoMes(contrato, mes)) : []
  // The end date itself serves as the test: an empty string is falsy.
  const comFim = vigentes.filter(fimDe)
  const semFim = vigentes.filter(contrato => !fimDe(contrato))
  const vencendo = comFim.filter(
    contrato => fimDe(contrato) >= dia && fimDe(contrato) <= somarDias(dia, DIAS_DO_HORIZONTE),
  )
  const mensal = (deles: Contrato[]) => ({ quantidade: deles.length, mensalCentavos: somar(deles, mes).centavos })
  const porVir = comFim.map(contrato => mesesPorVir(mes, fimDe(contrato)).map(um => valorNoMes(contrato, um)))
  // The sum cuts each contract back to 60 months; the 61st serves only for alemDoHorizonte.
  // Open-ended contracts stay out of the sum and are reported by their monthly value.
  return {
    contratadaCentavos: porVir
      .flatMap(valores => valores.slice(0, TETO_DE_MESES))
      .reduce((soma, valor) => soma + valor, 0),
    comFim: comFim.length,
    semFim: mensal(semFim),
    vencendo: {
      ...mensal(vencendo),
      contratos: vencendo
        .map(contrato => ({ id: contrato.id, fim: fimDe(contrato), mensalCentavos: valorNoMes(contrato, mes) }))
        .sort((a, b) => a.fim.localeCompare(b.fim)),
    },
    alemDoHorizonte: porVir.filter(valores => valores.length > TETO_DE_MESES).length,
  }
}
