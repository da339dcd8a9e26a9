/*
 * Finds out what a contract still has to charge in a month and asks the user what a new invoice
 * stands for. useMesDoContrato reads the month's invoices and measurements and returns the live
 * invoices and the amount due; EscolhaDoQueCobra turns that result into two cards with help texts
 * that fit the case. The answer is kept by the caller.
 */
import { onde } from '@nuvem/cliente/banco'
import type { ReactNode } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { type OQueCobra, ROTULOS_DO_QUE_COBRA, valorACobrarNoMes } from '../contratos/mesCobrado'
import { normalizarCompetencia } from '../fatura/leitura'
import { faturasVivasDoContratoNoMes } from '../fechamento/travaFaturamento'
import type { Contrato, Fatura } from '../tipos'

/** O que o mês do contrato vale, e as faturas que já o cobram. */
export function useMesDoContrato(
  contrato: Contrato | undefined,
  fatura: Pick<Fatura, 'competencia'> & { id?: string },
) {
  const competencia = normalizarCompetencia(fatura.competencia)
  // The month is normalised first because both queries compare it by equality. Without a contract
  // the hooks still run, as React requires, but on semColecao.
  const doMes = [onde('contratoId', '==', contrato?.id ?? ''), onde('competencia', '==', competencia)] as const
  const { data: faturas } = useCollection(contrato ? 'faturas' : semColecao, ...doMes)
  const { data: medicoes } = useCollection(contrato ? 'medicoes' : semColecao, ...doMes)
  // The invoice being looked at is left out by id, so it does not count as its own duplicate; a
  // draft without an id excludes nothing. The amount is 0 when the contract or the month is
  // missing.
  return {
    competencia,
    vivas: faturasVivasDoContratoNoMes(faturas, contrato?.id ?? '', competencia).filter(({ id }) => id !== fatura.id),
    valorCentavos: contrato && competencia ? valorACobrarNoMes(contrato, competencia, medicoes) : 0,
  }
}

export type MesDoContrato = ReturnType<typeof useMesDoContrato>

/**
 * An invoice without a number appears as 'prevista', so one numbered 120 and one unnumbered give
 * "120, prevista".
 */
export const numerosDas = (faturas: readonly Fatura[]): string =>
  faturas.map(uma => uma.numero || 'prevista').join(', ')

interface Props {
  mes: MesDoContrato
  valor: OQueCobra | ''
  aoMudar: (valor: OQueCobra) => void
  error?: ReactNode
}

export function EscolhaDoQueCobra({ mes: { competencia, vivas, valorCentavos }, valor, aoMudar, error }: Props) {
  const mes = mesBr(competencia)
  // Each help text states the consequence of its card: with a live invoice, charging the month
  // requires cancelling that one first, while an extra adds to it.
  const doMes = vivas.length
    ? `O contrato já tem fatura em ${mes} (${numerosDas(vivas)}): cancele-a antes.`
    : `Por ${mes}, este contrato não cobra mais nada.`
  const aMais = vivas.length
    ? 'Soma-se à que já existe.'
    : `Os ${formatarCentavos(valorCentavos)} de ${mes} cobram-se à parte.`
  return (
    <CartoesDeOpcao
      rotulo="O que esta fatura cobra?"
      valor={valor}
      aoMudar={escolhida => escolhida && aoMudar(escolhida)}
      error={error}
      opcoes={[
        { valor: 'o-mes', titulo: ROTULOS_DO_QUE_COBRA['o-mes'], ajuda: doMes },
        { valor: 'a-mais', titulo: ROTULOS_DO_QUE_COBRA['a-mais'], ajuda: aMais },
      ]}
    />
  )
}
