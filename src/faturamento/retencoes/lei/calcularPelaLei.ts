/*
 * Runs the legal calculation of every withholding on one nota and turns the answers into items the
 * contract side can use. calcularPelaLei asks each tax for its answer from the same facts and
 * source, adds up what is withheld and gathers what is pending. itensPelaLei then takes that
 * result and builds one entry per tax, splitting the single federal withholding into its IR and
 * CSLL/COFINS/PIS shares. An answer is a value, a pending matter or a reasoned "no", and that
 * distinction is kept all the way through.
 */
import type { PendenciaDaBase } from '@/data/base/consulta'
import type { BaseParaCalculo, QuemResolve } from '@/data/base/linhas'
import { percentualDoPpm } from '@/data/base/valorDaChave'
import { taxaEmTexto } from '@/data/texto/numeros'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { inteiroNaoNegativo } from '../../fatura/fatos'
import type { ItemDeRetencao } from '../../tipos'
import { rotuloDoPcc } from '../calcularRetencoes'
import type { FatosDaNota } from './fatosDaNota'
import { irrfPelaLei, orgaoFederalPelaLei, pccPelaLei } from './federais'
import { inssPelaLei } from './inssPelaLei'
import { issPelaLei } from './issPelaLei'
import type { RespostaDaLei, ValorPelaLei } from './respostas'

export const NOME_DO_CALCULO_LEGAL = 'cálculo legal'

export interface ResultadoPelaLei {
  brutoCentavos: number
  itens: Record<ValorPelaLei['id'], RespostaDaLei>
  /** O ISS da nota, seja quem for que o recolhe. */
  issDevido: RespostaDaLei
  /**
   * Sums only the answers that have a value, so this and the net amount are provisional while
   * something is pending.
   */
  totalRetidoCentavos: number
  liquidoCentavos: number
  pendencias: ({ id: string } & Pick<PendenciaDaBase, 'motivo' | 'bloqueante' | 'quemResolve'>)[]
  /**
   * Reason of the first blocking pending matter, in the order of itens; null when nothing blocks.
   */
  bloqueio: string | null
}

/**
 * Gives a list of one or none, so that flatMap drops the answers that are not pending.
 */
const pendenciaDe = ([id, r]: [string, RespostaDaLei]) =>
  r.tipo === 'pendente' ? [{ id, motivo: r.motivo, bloqueante: r.bloqueante, quemResolve: r.quemResolve }] : []

export function calcularPelaLei(fatos: FatosDaNota, fonte?: BaseParaCalculo): ResultadoPelaLei {
  // Carries two answers: the ISS the tomador withholds, which enters the sum, and the ISS due
  // whoever pays it, which is only reported.
  const iss = issPelaLei(fatos, fonte)
  const itens = {
    inss: inssPelaLei(fatos, fonte),
    pcc: pccPelaLei(fatos, fonte),
    irrf: irrfPelaLei(fatos, fonte),
    orgao_federal: orgaoFederalPelaLei(fatos, fonte),
    iss: iss.retido,
  }
  const brutoCentavos = inteiroNaoNegativo(fatos.brutoCentavos) ?? 0
  // The federal withholding is never added on top of IRRF or PCC: those two give no value for a
  // federal body, and the federal one gives none for other tomadores.
  const retido = Object.values(itens).reduce((soma, r) => soma + (r.tipo === 'valor' ? r.valor.valorCentavos : 0), 0)
  const pendencias = Object.entries(itens).flatMap(pendenciaDe)
  // The pending ISS due joins the returned list only. The block is sought in the local list, so an
  // unanswered ISS that is not withheld cannot stop the calculation.
  return {
    brutoCentavos,
    itens,
    issDevido: iss.devido,
    totalRetidoCentavos: retido,
    liquidoCentavos: brutoCentavos - retido,
    pendencias: [...pendencias, ...pendenciaDe(['iss_devido', iss.devido])],
    bloqueio: pendencias.find(({ bloqueante }) => bloqueante)?.motivo ?? null,
  }
}

/**
 * Told apart by which key is present, so test with "in". The list in calc may be empty with 0
 * centavos, which happens when the accountant's decision leaves nothing withheld.
 */
export type ItemPelaLei =
  | { calc: ItemDeRetencao[]; centavos: number; motivo: string }
  | { pendente: string; quem: QuemResolve }
  | { nao: string }

type Rotular = (valor: ValorPelaLei, motivo: string) => Pick<ItemDeRetencao, 'rotulo'> & Partial<ItemDeRetencao>

function itemDaResposta(id: ItemDeRetencao['id'], resposta: RespostaDaLei, proprio: Rotular): ItemPelaLei {
  if (resposta.tipo === 'pendente') return { pendente: resposta.motivo, quem: resposta.quemResolve }
  if (resposta.tipo === 'nao') return { nao: resposta.porque }
  const { valor, memoria } = resposta
  const motivo = memoria.at(-1)?.texto ?? ''
  // What proprio returns is spread last and overrides the common fields; the federal shares rely
  // on this to replace the percentage, the amount and the explanation. The centavos returned below
  // are read from the finished item for the same reason.
  const item: ItemDeRetencao = {
    id,
    baseCentavos: valor.baseCentavos,
    pct: percentualDoPpm(valor.aliquotaPpm),
    valorCentavos: valor.valorCentavos,
    ehCredito: valor.ehCredito,
    explicacao: `Pelo ${NOME_DO_CALCULO_LEGAL} (Base da ${NOME_DA_CENTRAL_CONTABIL}): ${motivo}`,
    diaDoFato: valor.dataDoFato,
    pela: 'lei',
    ...(valor.deducoes && { deducoes: valor.deducoes }),
    ...proprio(valor, motivo),
  }
  return { calc: [item], centavos: item.valorCentavos, motivo }
}

const comAliquota =
  (nome: string): Rotular =>
  ({ aliquotaPpm }) => ({ rotulo: `${nome} (${taxaEmTexto(aliquotaPpm)})` })

const doPcc: Rotular = ({ aliquotaPpm, partes }) => {
  // A missing COFINS part is the sign that only CSLL is withheld; a COFINS of zero still counts as
  // present.
  const soCsll = partes?.cofins === undefined
  return { rotulo: rotuloDoPcc(percentualDoPpm(aliquotaPpm), soCsll), ...(soCsll && { soCsll }) }
}

/**
 * The rate in the answer belongs to the whole federal withholding, not to either share, so the
 * percentage of both is set to zero.
 */
const marcaFederal = ({ codigoDarf }: ValorPelaLei) => ({
  pct: 0,
  orgaoFederal: true,
  ...(codigoDarf && { codigoDarf }),
})

const doIrFederal: Rotular = (valor, motivo) => ({
  ...marcaFederal(valor),
  rotulo: 'IR — órgão federal',
  valorCentavos: valor.partes?.ir ?? 0,
  explicacao: `Retenção única do órgão federal (IN 1.234), pelo ${NOME_DO_CALCULO_LEGAL}: ${motivo}`,
})

/**
 * Takes what is left after the IR, so the two shares rebuild the single amount: of 945 centavos
 * with an IR of 480, this one gets 465.
 */
const doPccFederal: Rotular = valor => ({
  ...marcaFederal(valor),
  rotulo: 'CSLL/COFINS/PIS — órgão federal',
  valorCentavos: valor.valorCentavos - (valor.partes?.ir ?? 0),
  explicacao: `Parte de CSLL/COFINS/PIS da retenção única do órgão federal (IN 1.234), pelo ${NOME_DO_CALCULO_LEGAL}.`,
})

/** O que o tomador reteria, se a lei do município mandar que seja ele. */
export const issSeRetido = ({ issDevido }: ResultadoPelaLei): ItemPelaLei =>
  itemDaResposta('iss', issDevido, comAliquota('ISS retido'))

export function itensPelaLei({ itens }: ResultadoPelaLei): Record<ItemDeRetencao['id'], ItemPelaLei> {
  // A pending federal answer also replaces the PCC and IRRF ones, so both show as pending rather
  // than as not withheld. Only a "no" lets the ordinary answers through.
  const federal = itens.orgao_federal.tipo === 'nao' ? null : itens.orgao_federal
  return {
    inss: itemDaResposta('inss', itens.inss, comAliquota('INSS retido')),
    pcc: itemDaResposta('pcc', federal ?? itens.pcc, federal ? doPccFederal : doPcc),
    irrf: itemDaResposta('irrf', federal ?? itens.irrf, federal ? doIrFederal : comAliquota('IRRF')),
    iss: itemDaResposta('iss', itens.iss, comAliquota('ISS retido')),
  }
}
