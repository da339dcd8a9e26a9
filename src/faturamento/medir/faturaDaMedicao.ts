import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ContextoDoVencimento, vencimentoAoEmitir, vencimentoDoContrato } from '../contratos/vencimentoDoContrato'
import { type ContextoDaEmissao, retencoesDaEmissao } from '../emitir/retencoesDaEmissao'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { cobravaPelaRegraAntiga } from '../retencoes/mudancaDaRetencao'
import type { Contrato, Fatura } from '../tipos'
import { coberturaDosPostos, medidoPorPosto } from './coberturaDosPostos'
import { pedeOutraContagem } from './montarMedicao'
import type { Medicao } from './tipos'

export const PRAZO_SEM_COMBINADO_DIAS = 10

interface Contexto extends Omit<ContextoDoVencimento, 'atesto'> {
  contrato: Contrato
  hoje: Dia
  /** Sem ela, vale só a regra do contrato. */
  lei?: Omit<ContextoDaEmissao, 'contrato' | 'hoje'>
}

export function vencimentoDaMedicao({ competencia, atesto }: Medicao, contexto: Contexto) {
  const combinado = vencimentoDoContrato(contexto.contrato, competencia, { ...contexto, atesto: atesto?.atestadoEm })
  return {
    dataVencimento: combinado.dataVencimento || somarDias(contexto.hoje, PRAZO_SEM_COMBINADO_DIAS),
    // O corpo é congelado antes de a fatura sair: o dia ainda pode andar.
    ...(combinado.vencimentoPor && { vencimentoPor: { ...combinado.vencimentoPor, estimado: true } }),
  }
}

/** Do que se congelou, o dia em que vence se sair hoje: o prazo contado do atesto pode já ter passado. */
export const vencimentoSeSairHoje = (
  corpo: Pick<Fatura, 'dataVencimento' | 'vencimentoPor' | 'competencia'>,
  { atesto }: Pick<Medicao, 'atesto'>,
  { hoje, calendarioUtil }: Pick<Contexto, 'hoje' | 'calendarioUtil'>,
) => vencimentoAoEmitir(corpo, hoje, { calendarioUtil, atesto: atesto?.atestadoEm }).dataVencimento

/**
 * Quem cancelou a fatura congelada quis corrigi-la: a seguinte retém, e vence, pelo contrato como ele está ao emiti-la. E as deduções que
 * alguém digitou para o mês contam, tenham-se digitado antes ou depois de a medição se fechar.
 */
export const corpoCongelado = (
  {
    faturaPronta,
    faturaGeradaId,
    faturasCanceladas,
  }: Pick<Medicao, 'faturaPronta' | 'faturaGeradaId' | 'faturasCanceladas'>,
  deducoesInss?: Fatura['deducoesInss'],
): Medicao['faturaPronta'] =>
  (faturasCanceladas?.length || deducoesInss) && !faturaGeradaId ? undefined : faturaPronta

/** Lança o motivo quando as retenções não se deixam calcular. */
export function faturaDaMedicao(medicao: Medicao, contexto: Contexto): Omit<Fatura, 'id'> {
  const { contrato, hoje, lei } = contexto
  const valores = (medicao.status !== 'Aberta' && medicao.valores) || coberturaDosPostos(medicao)
  const vencimento = vencimentoDaMedicao(medicao, contexto)
  const { competencia, postos } = medicao
  const nota = {
    ...vencimento,
    competencia,
    brutoCentavos: valores.liquidoCentavos,
    postoIds: postos.map(um => um.postoId),
    valorDoPosto: medidoPorPosto(medicao),
  }
  const { gravadas, bloqueio } = lei
    ? retencoesDaEmissao(nota, { ...lei, contrato, hoje })
    : retencoesDoContrato(nota.brutoCentavos, contrato, { emissao: hoje, vencimento: nota.dataVencimento })
  if (bloqueio) throw new Error(bloqueio)
  return {
    clienteId: medicao.clienteId ?? '',
    contratoId: medicao.contratoId,
    ...(contrato.empresaId && { empresaId: contrato.empresaId }),
    competencia: medicao.competencia,
    descricao: `Prestação de serviços — medição de ${medicao.competencia}`,
    valorCentavos: valores.liquidoCentavos,
    ...(gravadas && { retencoes: gravadas }),
    ...vencimento,
    status: 'Emitida',
    medicaoId: medicao.id,
    observacao: `Valor medido: ${valores.turnosCobertos} de ${valores.turnosPrevistos} turnos cobertos.`,
  }
}

/**
 * O aviso da regra que mudou conta só pelo contrato: com o ISS de cada cidade, ou pela lei, diria valores que a fatura não tem.
 */
export function cabeOAvisoDaRegra(medicao: Medicao, contexto: Contexto): boolean {
  if (!cobravaPelaRegraAntiga(contexto.contrato)) return false
  const retido = (lei: Contexto['lei']) => faturaDaMedicao(medicao, { ...contexto, lei }).retencoes?.totalRetidoCentavos
  try {
    return retido(contexto.lei) === retido(undefined)
  } catch {
    return false
  }
}

export const APURE_DE_NOVO =
  'O contrato começa ou acaba neste mês, e os turnos ou o valor dos postos são de outros dias. Apure de novo antes de fechar a medição.'

/** O que se grava ao fechar; lança o motivo quando ainda não se pode. */
export function fechamentoDaMedicao(medicao: Medicao, contexto: Omit<Contexto, 'hoje'>, fechadaEm: string) {
  const { pendencias, postos, pontosImr, coberturaPct, ...totais } = coberturaDosPostos(medicao)
  if (pendencias.length) throw new Error('Resolva as pendências antes de fechar a medição.')
  if (pedeOutraContagem(medicao, contexto.contrato)) throw new Error(APURE_DE_NOVO)
  const fechada = { status: 'Fechada' as const, valores: { ...totais, fechadaEm } }
  return {
    ...fechada,
    faturaPronta: faturaDaMedicao({ ...medicao, ...fechada }, { ...contexto, hoje: diaNoFuso(fechadaEm) }),
  }
}
