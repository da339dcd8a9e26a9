import { lerCalendarioDeFaturamento } from '@/cadastro/clientes/preferencias'
import { TRIBUTOS, TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { emLista } from '@/data/texto/basico'
import { regraDoContrato } from '../retencoes/regra'
import type { Contrato } from '../tipos'
import { acabaAntes } from './contratoSituacao'
import type { ContratosEEncerramentos } from './postosQueFecham'

const TERMOS = [
  'retencoes',
  'fiscal',
  'faturamento',
  'diaVencimento',
  'calendarioFaturamento',
  'cobranca',
  'administracaoPublica',
] as const satisfies readonly (keyof Contrato)[]

export type TermosDoContrato = Partial<Pick<Contrato, (typeof TERMOS)[number]>>

/** O que o cliente retém, e como se lhe fatura, não muda por o serviço seguir noutro contrato. */
export const termosQueContinuam = (anterior: Contrato): TermosDoContrato =>
  Object.fromEntries(TERMOS.flatMap(termo => (anterior[termo] == null ? [] : [[termo, anterior[termo]]])))

/** Os que se notam numa fatura, ou por ela se devolver. */
function queSeNotam(termos: TermosDoContrato) {
  const regra = regraDoContrato(termos)
  const { condicao } = lerCalendarioDeFaturamento(termos)
  return {
    retidos: TRIBUTOS.filter(tributo => regra?.[`${tributo}Retido`]).map(tributo => TRIBUTOS_RETIDOS[tributo].rotulo),
    // Contado de outro modo, o dia do contrato não é o do vencimento.
    dia: condicao && condicao.tipo !== 'dia-fixo' ? undefined : termos.diaVencimento,
    instrucoes: termos.faturamento?.observacoes?.trim(),
  }
}

/** O que o contrato novo traz do que ele continua. */
export function dizerOQueContinua({ numero }: Pick<Contrato, 'numero'>, termos: TermosDoContrato): string | null {
  const { retidos, dia, instrucoes } = queSeNotam(termos)
  const ditos = [
    retidos.length > 0 && `${emLista(retidos)} ${retidos.length > 1 ? 'retidos' : 'retido'}`,
    dia && `vencimento no dia ${dia}`,
    instrucoes && `"${instrucoes}"`,
  ].filter(Boolean)
  return ditos.length ? `Do ${numero} continuam: ${ditos.join(', ')}. Confira no contrato novo.` : null
}

/** Ao digitar o contrato que renova o único que o cliente tinha: nada se preenche, mas diz-se o que aquele tinha. */
export function termosPorConferir(
  { clienteId, vigenciaInicio }: Pick<Contrato, 'clienteId' | 'vigenciaInicio'>,
  { contratos, encerramentos }: ContratosEEncerramentos,
  hoje: Dia,
): string | null {
  const [anterior, ...outros] = contratos.filter(um => clienteId && um.clienteId === clienteId)
  if (!anterior || outros.length) return null
  const deles = encerramentos.filter(({ contratoId }) => contratoId === anterior.id)
  if (!acabaAntes(anterior, deles, vigenciaInicio || hoje)) return null
  const { retidos, dia, instrucoes } = queSeNotam(anterior)
  const ditos = [
    retidos.length > 0 && `retém ${emLista(retidos)}`,
    dia && `vence no dia ${dia}`,
    instrucoes && `pede na fatura "${instrucoes}"`,
  ].flatMap(dito => dito || [])
  return ditos.length ? `O ${anterior.numero} deste cliente ${emLista(ditos)}: confira se este também.` : null
}
