/*
 * Prepares what the entry screen needs from the payroll preview: the people of the month, and the
 * effect of an entry before it is saved. The simulation calculates the same person twice, without
 * and with the new entry, and takes the warnings from the second result.
 */
import type { ContextoDaFolha } from '../calculo/contexto'
import { calcularPessoaDaPrevia, type PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { proventosSoDoLiquido } from '../calculo/resultado'
import { avisosDoLancamento } from './avisosDoLancamento'
import { horasJaPagas } from './horasJaPagas'
import type { PessoaDoMes } from './lancamentoDaLinha'
import { ehDaEmpresa, valeNoMes } from './lancamentosDoMes'
import type { CorpoDoLancamento } from './tipos'

/**
 * The hourly base is the monthly pay already calculated in the preview, not the contractual
 * salary, which goes separately and may be undefined.
 */
export const pessoasDoMes = (linhas: readonly PessoaDaPrevia[]) =>
  linhas.map(
    ({
      func: { id, nome, cpf, matricula, cargo },
      empresaId,
      salarioContratualCentavos,
      r,
      divisorHoras,
      postoNome,
    }) => ({
      ...({ id, nome, cpf, matricula, empresaId, divisorHoras } satisfies PessoaDoMes),
      salarioCentavos: salarioContratualCentavos ?? undefined,
      baseDaHoraCentavos: r.remuneracaoMensal,
      detalhe: [matricula, cargo, postoNome].filter(Boolean).join(' · '),
    }),
  )

/** A conta da pessoa refeita com o lançamento que ainda não foi gravado. */
export function simularLancamento(corpo: CorpoDoLancamento, contexto: ContextoDaFolha) {
  const func = contexto.quadro.get(corpo.funcionarioId)
  if (!func) return null
  const gravados = contexto.lancamentos.get(func.id) ?? []
  // A new Map leaves the shared context untouched. It holds this person alone, which is enough
  // because the changed context serves just the one calculation below.
  const lancamentos = new Map([[func.id, [...gravados, { ...corpo, id: 'simulado' }]]])
  const antes = calcularPessoaDaPrevia(contexto, func).r
  const depois = calcularPessoaDaPrevia({ ...contexto, lancamentos }, func)
  const { r, apuracao } = depois
  // The warnings receive the saved entries without the simulated one, so the entry is not compared
  // with itself, while the totals already include it.
  return {
    liquidoAntes: antes.liquido,
    liquidoDepois: r.liquido,
    avisos: avisosDoLancamento(corpo, {
      ativosDaPessoa: gravados.filter(
        gravado => valeNoMes(gravado, contexto.competencia) && ehDaEmpresa(gravado, corpo.empresaId),
      ),
      diasTrabalhados: apuracao.diasTrabalhados,
      minutosExtrasDepois: r.minutosHoraExtra,
      horasJaPagas: horasJaPagas(depois),
      brutoDepoisCentavos: r.proventos + r.salarioFamilia + proventosSoDoLiquido(r),
      descontosDepoisCentavos: r.descontos,
    }),
  }
}
