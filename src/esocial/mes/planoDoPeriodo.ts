/*
 * Decides what a period has to send and what each event must wait for. planoDoPeriodo gathers the
 * S-1200 and S-1210 proposals together with the notices about the closed payrolls. The two espera
 * functions index the existing events once and return a function that, for a given proposal, names
 * the events it depends on and the pendencies still to be solved. semRepetir then serves to fold
 * equal pendencies into one.
 */
import { contaNoMes } from '@/cadastro/esocial/competencia'
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { estaNoGoverno, situacaoNoGoverno, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { agruparPor } from '@/data/empresa/agruparPor'
import { avisosDaComplementarNoEsocial } from '@/folha/diferencas/folhaComplementar'
import { quemEnviaOEsocial } from '../empregador/convivencia'
import { localDaCorrecao } from '../montagem/local'
import type { AmbienteDoEvento, EventoEsocial } from '../tipos'
import { NO_FECHAMENTO } from './demonstrativos'
import type { EntradaDaRemuneracao, EntradaDosPagamentos } from './montarPeriodicos'
import { type DadosDoPeriodo, ehAnual, mesDoPeriodo, nomeDoPeriodo } from './periodo'
import type { Proposta } from './proposta'
import { propostasDoS1200 } from './propostasDoS1200'
import { propostasDoS1210 } from './propostasDoS1210'
import { jaValiaEm } from './rubricasDoPeriodo'

export function planoDoPeriodo(dados: DadosDoPeriodo) {
  const { perApur, empresa, folhas, complementares = [] } = dados
  const remuneracoes = propostasDoS1200(dados)
  // A 13º period such as "2025" has no S-1210 of its own, because payments are declared by month;
  // its part of the plan stays empty.
  const pagamentos = ehAnual(perApur)
    ? { propostas: [], avisos: [] }
    : propostasDoS1210({
        ...dados,
        mesDoPagamento: perApur,
        primeiraCompetencia: quemEnviaOEsocial(empresa.esocial).desde,
      })
  // With perApur 2026-05, an undated payroll of 2026-05 only warns, while one of 2026-04 blocks.
  const semODia = folhas
    .filter(({ pagamentoEm }) => !pagamentoEm)
    .map(
      ({ competencia }): PendenciaDoEvento => ({
        chave: 'folha.sem_dia_do_pagamento',
        onde: NO_FECHAMENTO,
        // A do mês costuma ser paga no seguinte; a do anterior, a esta altura, já foi.
        gravidade: competencia === perApur ? 'atencao' : 'impede',
        oQueFalta: `A folha de ${nomeDoPeriodo(competencia)} está sem o dia do pagamento: informe-o para que o S-1210 saia no mês certo.`,
      }),
    )
  // Takes the second text returned by avisosDaComplementarNoEsocial, so this line depends on the
  // order of that list.
  const porDeclarar = complementares.map(
    ({ numero, opcaoEsocial, competencia, pagamentoEm }): PendenciaDoEvento => ({
      chave: 'complementar.por_declarar',
      onde: NO_FECHAMENTO,
      gravidade: 'atencao',
      oQueFalta: `Complementar nº ${numero} de ${nomeDoPeriodo(competencia)}: ${avisosDaComplementarNoEsocial(opcaoEsocial, competencia, pagamentoEm)[1]}`,
    }),
  )
  return {
    remuneracoes: remuneracoes.propostas,
    pagamentos: pagamentos.propostas,
    avisos: [...semODia, ...porDeclarar, ...remuneracoes.avisos, ...pagamentos.avisos],
  }
}

/**
 * dependeDe holds the ids of events to wait for, and faltas holds what nothing under way will
 * solve.
 */
export type Espera = { dependeDe: string[]; faltas: PendenciaDoEvento[] }

/** A remuneração espera o S-1010 de cada rubrica que cita. */
export function esperaPelasRubricas(
  { tabela, perApur }: DadosDoPeriodo,
  dosS1010: readonly EventoEsocial[],
  ambiente: AmbienteDoEvento,
) {
  // An annual period is looked up by its December, so "2025" uses the S-1010 events valid in
  // 2025-12.
  const eventosDe = agruparPor(
    dosS1010.filter(jaValiaEm(mesDoPeriodo(perApur))),
    ({ referencia }) => referencia?.codRubr,
  )
  // Worked out once per rubric, before the returned function runs, so that a proposal with many
  // items costs only lookups.
  const esperas = new Map<string, Espera>()
  for (const linha of soRubricas(tabela)) {
    const eventos = eventosDe.get(linha.codigo) ?? []
    const dependeDe = eventos.filter(estaEmAberto).map(({ id }) => id)
    // Three things settle a rubric: an open S-1010 to wait for, a registration already with the
    // government in this ambiente, or an event that contaNoMes accepts. Only when all three fail
    // does the blocking pendency stand.
    const resolvida = dependeDe.length || estaNoGoverno(situacaoNoGoverno(linha, ambiente)) || eventos.some(contaNoMes)
    const falta: PendenciaDoEvento = {
      chave: `rubrica.fora_do_governo.${linha.codigo}`,
      gravidade: 'impede',
      onde: localDaCorrecao.central('rubricas'),
      oQueFalta: `A rubrica ${linha.codigo} (${linha.dados.dscRubr}) ainda não está no governo: gere o S-1010 dela na aba Rubricas.`,
    }
    esperas.set(linha.codigo, { dependeDe, faltas: resolvida ? [] : [falta] })
  }
  return ({ entrada }: Proposta<EntradaDaRemuneracao>): Espera => {
    // A code without an entry in esperas adds nothing. The same rubric in two demonstrativos is
    // found twice, so the ids go through a Set below, while the faltas may repeat.
    const dela = entrada.demonstrativos.flatMap(({ itens }) =>
      itens.flatMap(({ codRubr }) => esperas.get(codRubr) ?? []),
    )
    return { dependeDe: [...new Set(dela.flatMap(uma => uma.dependeDe))], faltas: dela.flatMap(uma => uma.faltas) }
  }
}

/** O pagamento espera o evento que traz cada demonstrativo; havendo retificação, a versão mais nova. */
export function esperaPelosDemonstrativos(eventos: readonly EventoEsocial<object>[]) {
  // Sorted by ascending version, so a later entry overwrites an earlier one under the same key and
  // the newest version remains. The filter has already made a new array, so the sort leaves the
  // caller's list alone.
  const ultimos = new Map(
    eventos
      .filter(contaNoMes)
      .sort((a, b) => (a.versao ?? 1) - (b.versao ?? 1))
      .map(evento => [`${evento.codigo} ${evento.competencia} ${evento.referencia?.funcionarioId}`, evento]),
  )
  return ({ entrada, referencia: { funcionarioId }, rotulo }: Proposta<EntradaDosPagamentos>): Espera => {
    const espera: Espera = { dependeDe: [], faltas: [] }
    for (const { tpPgto, perRef, ideDmDev } of entrada.pagamentos) {
      // The key must be put together exactly as in ultimos: code, period and person. perRef, not
      // the month of payment, is what matches the event's competencia.
      const evento = ultimos.get(`${tpPgto === '1' ? 'S-1200' : 'S-2299'} ${perRef} ${funcionarioId}`)
      // For a dismissal the event itself is enough. For an S-1200 the demonstrativo must be among
      // those in its input, so an event generated before that receipt existed does not count and
      // the payment is reported as lacking its remuneration.
      const traz =
        tpPgto === '2' ||
        (evento?.entrada as EntradaDaRemuneracao | undefined)?.demonstrativos.some(um => um.ideDmDev === ideDmDev)
      // Several payments may come from one event; the Set keeps its id once.
      if (evento && traz) espera.dependeDe = [...new Set([...espera.dependeDe, evento.id])]
      else
        espera.faltas.push({
          chave: 'S-1210.sem_remuneracao',
          gravidade: 'impede',
          onde: NO_FECHAMENTO,
          funcionarioId,
          oQueFalta: `${rotulo}: o pagamento é de ${nomeDoPeriodo(perRef)}, cuja remuneração (S-1200) ainda não foi gerada.`,
        })
    }
    return espera
  }
}

/** Uma rubrica que falta a mil pessoas se diz uma vez; o que impede vem primeiro. */
export const semRepetir = (pendencias: readonly PendenciaDoEvento[]): PendenciaDoEvento[] =>
  [...new Map(pendencias.map(pendencia => [pendencia.oQueFalta, pendencia])).values()].sort((a, b) =>
    b.gravidade.localeCompare(a.gravidade),
  )
