/*
 * Works out what is discounted from a person in a month and which of those discounts a vacation
 * receipt has already taken. `descontosDoMes` joins the recurring discounts on the record with
 * those of the profile's other benefits, and returns warnings beside the items without cutting any
 * amount. `descontosDosMesesSemSalario` runs it for each month without salary and labels the items
 * with `nomeNoRecibo`. `descontosForaDoRecibo` builds the same labels again to tell which items
 * are still due.
 */
import { mesesSemSalario } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import { formatarPercentual } from '@/data/texto/numeros'
import { separarAPensao } from '@/folha/familia/pensao'
import type { DescontoNasFerias } from '@/folha/ferias/recibo'
import type { PerfilBeneficio } from '../tipos'
import { registrosDe } from '../transporte/valeTransporte'
import { descontoRecorrenteNoMes, parcelaNoMes } from './descontosRecorrentes'
import { type OutrosBeneficiosDoMes, outrosBeneficiosDoMes } from './outrosBeneficios'
import { perfilEfetivo } from './perfis'

export interface DescontoDoMes {
  id: string
  descricao: string
  valorCentavos: number
  referencia: string
  sindical?: true
  verba?: string
  beneficioId?: string
  tipoDoBeneficio?: string
}

interface OpcoesDosDescontos {
  avosDeVinculo?: number
  empresaNoPat?: boolean
  desligamentoEm?: Dia | null
}

/** CLT, art. 462: o que se desconta por vontade da pessoa não passa disto. */
const TETO_FACULTATIVO_PCT = 30

/** Os descontos da ficha que caem no mês, com os dos outros benefícios do perfil. */
export function descontosDoMes(
  ficha: Funcionario,
  mes: Mes,
  remuneracaoCentavos: number,
  perfis: readonly PerfilBeneficio[],
  { avosDeVinculo, empresaNoPat = false, desligamentoEm }: OpcoesDosDescontos = {},
) {
  const avisos: string[] = []
  const recorrentes = registrosDe(ficha.descontosRecorrentes)
  // `parcelaNoMes` gives null when nothing falls in the month and 0 for a monthly discount, so the
  // test must be against null: a plain falsy test would drop the monthly ones. A 3 with 10
  // instalments reads "3ª de 10". The fallback id is the position in the full list, before any are
  // dropped.
  const daFicha = recorrentes.flatMap((desconto, i): DescontoDoMes[] => {
    const parcela = parcelaNoMes(desconto, mes)
    if (parcela === null) return []
    return [
      {
        id: desconto.id ?? String(i),
        descricao: desconto.descricao,
        valorCentavos: Math.round(desconto.valorCentavos),
        referencia: parcela ? `${parcela}ª de ${desconto.parcelas}` : 'mensal',
        ...(desconto.sindical && { sindical: true }),
      },
    ]
  })
  const doMes = recorrentes.filter(desconto => descontoRecorrenteNoMes(desconto, mes))
  // Without a valid first month `parcelaNoMes` takes the month asked for as the start, so the
  // number is 1 every time and never passes `parcelas`.
  for (const { descricao, parcelas, inicio } of doMes)
    if (parcelas && parcelas > 0 && !ehMes(inicio))
      avisos.push(
        `O desconto "${descricao}" é parcelado, mas está sem o primeiro mês: entra como 1ª de ${parcelas} todo mês, sem nunca acabar. Informe o primeiro mês na ficha.`,
      )
  // This only warns; the discount is already in `daFicha` and stays in the total.
  const semAutorizacao = doMes.filter(({ sindical, autorizadoEm }) => sindical && !autorizadoEm)
  if (semAutorizacao.length)
    avisos.push(
      `Desconto sindical sem autorização registrada (${semAutorizacao.map(({ descricao }) => descricao).join(', ')}). Desde a Lei 13.467/2017 (arts. 578 e 579, e a ADI 5794 no STF) ele exige autorização PRÉVIA e EXPRESSA do empregado — sem ela, o valor é devolvido, e na Justiça costuma vir em dobro. A folha não cortou nada: registre a data da autorização na ficha.`,
    )

  const perfil = perfilEfetivo(perfis, ficha, mes)
  const outros: OutrosBeneficiosDoMes = outrosBeneficiosDoMes({
    perfil,
    func: ficha,
    competencia: mes,
    avosOuDiasDeVinculo: avosDeVinculo,
    empresaNoPat,
    desligamentoEm,
  })
  avisos.push(...outros.avisos.map(aviso => `Benefício do perfil — ${aviso}`))
  const itens = [...daFicha, ...outros.descontos]
  const totalCentavos = somaDe(itens, ({ valorCentavos }) => valorCentavos)
  // Na pensão quem manda é o juiz.
  const facultativos = somaDe(separarAPensao(itens)[1], ({ valorCentavos }) => valorCentavos)
  // With remuneration 0 this is not a usable number, but the test below rejects that case before
  // it is shown. The limit itself is compared by multiplying: 70000 of 200000 gives 7000000
  // against 6000000 and warns, while 60000 is exactly 30% and does not.
  const parte = (facultativos / remuneracaoCentavos) * 100
  if (remuneracaoCentavos > 0 && facultativos * 100 > remuneracaoCentavos * TETO_FACULTATIVO_PCT)
    avisos.push(
      `Os descontos facultativos somam ${formatarPercentual(parte, 1)} da remuneração, acima dos ${TETO_FACULTATIVO_PCT}% que o art. 462 §1º da CLT admite. A folha não cortou nada — quem decide o que suspender é o DP.`,
    )
  return { itens, totalCentavos, avisos, ...((outros.itens.length || outros.avisos.length) && { outros }) }
}

/**
 * This label is also the key that matches items to receipts, so changing its format would stop
 * receipts written with the old one from matching. The instalment is part of it: "Curso (1ª de 3)"
 * and "Curso (2ª de 3)" are different items.
 */
const nomeNoRecibo = ({ descricao, referencia }: DescontoDoMes) => `${descricao} (${referencia})`

/** Num mês que as férias tomam inteiro não há salário de que descontar: o recibo das férias leva os descontos dele. */
export const descontosDosMesesSemSalario = (
  ficha: Funcionario,
  de: Dia,
  ate: Dia,
  perfis: readonly PerfilBeneficio[],
  patPorEmpresa: Readonly<Record<string, boolean>> = {},
): DescontoNasFerias[] =>
  mesesSemSalario(de, ate).flatMap(competencia =>
    descontosDoMes(naData(ficha, ultimoDiaDoMes(competencia)), competencia, 0, perfis, {
      empresaNoPat: patPorEmpresa[ficha.empresaId ?? ''] === true,
    }).itens.map(item => ({
      descricao: nomeNoRecibo(item),
      valorCentavos: item.valorCentavos,
      competencia,
      ...(item.verba && { verba: item.verba }),
      ...(item.beneficioId && { beneficioId: item.beneficioId, tipoDoBeneficio: item.tipoDoBeneficio }),
    })),
  )

interface DescontosDoRecibo {
  descontos: readonly DescontoNasFerias[]
  descontosQueNaoCouberam?: readonly DescontoNasFerias[]
}

/** O que do mês ainda falta descontar: o que não coube no recibo das férias, e o que só depois dele se registrou. */
export function descontosForaDoRecibo(
  itens: readonly DescontoDoMes[],
  recibos: readonly DescontosDoRecibo[],
  mes: Mes,
) {
  // The default covers receipts that have no `descontosQueNaoCouberam`.
  const doMes = (descontos: readonly DescontoNasFerias[] = []) =>
    descontos.filter(({ competencia }) => competencia === mes)
  const naoCoube = recibos.flatMap(({ descontosQueNaoCouberam }) => doMes(descontosQueNaoCouberam))
  // What did not fit is counted as known too, so it comes back in `naoCoube` and not a second time
  // in `itens`.
  const levados = [...recibos.flatMap(({ descontos }) => doMes(descontos)), ...naoCoube]
  const noRecibo = new Set(levados.map(({ descricao }) => descricao))
  const daFicha = new Set(itens.map(nomeNoRecibo))
  // Se falta algum na ficha, o que parece novo pode ser ele com outro nome.
  const estaoTodos = [...noRecibo].every(nome => daFicha.has(nome))
  // If the receipt has "Curso (mensal)" and the record now says "Aula (mensal)", one label is
  // missing and no item is returned, which avoids charging a renamed discount twice. With no
  // receipts for the month there is nothing to miss, and all the items are returned.
  return { naoCoube, itens: itens.filter(item => estaoTodos && !noRecibo.has(nomeNoRecibo(item))) }
}
