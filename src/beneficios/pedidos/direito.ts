/*
 * Compares what a person is entitled to in a month with what all the orders buy for them.
 * outrosPedidosDaPessoa adds up the other orders, conferirDireito joins that sum to the current
 * line and gives the verdict, and mapaDoDireito condenses the verdicts into the per-person map
 * that the same sum reads from other orders. The texts at the end take the verdict and speak in
 * its measure, days or money.
 */
import type { Mes } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { PARA_RESOLVER } from '@/data/gravacao/paraResolver'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { Beneficio } from '../compraDeBeneficio'
import { motivoEscrito, pedidoContaNoMes } from './estados'
import { nomeDoTipoDoPedido } from './pedidoAvulso'
import type { DireitoDaLinha, DireitoNoPedido, LinhaDoPedido, PedidoBeneficio } from './tipos'
import { diasComprados, valorComprado } from './valorDaLinha'

export interface Quantidade {
  dias: number
  centavos: number
}

export interface OutrosPedidos extends Quantidade {
  pedidos: (Quantidade & { id: string; nome: string })[]
  /** Congelados sem dizer quanto compram para a pessoa. */
  desconhecidos: string[]
  /**
   * Orders whose lines were not frozen yet, by id. They are reported but add nothing to the sums.
   */
  rascunhos: string[]
}

/**
 * A missing value or NaN fails too, which sends the order to desconhecidos instead of spoiling the
 * sum.
 */
const legivel = (numero: number) => Number.isFinite(numero) && numero >= 0

/** O que os outros pedidos do mês, de qualquer empresa, já compraram para cada pessoa na mesma conta. */
export function outrosPedidosDaPessoa(
  {
    id,
    competencia,
    beneficio,
    operadora,
  }: Pick<PedidoBeneficio, 'competencia' | 'beneficio' | 'operadora'> & { id?: string },
  pedidos: readonly PedidoBeneficio[],
): (funcionarioId: string) => OutrosPedidos {
  // The work common to everybody is done once, and the returned function can then be called for
  // each person. VT is counted separately for each operadora; VR and VA add up across them.
  // Without an id, as for a proposal not yet saved, no order is left out as being the current one.
  const daConta = pedidos
    .filter(outro => outro.id !== id && outro.competencia === competencia && pedidoContaNoMes(outro))
    .filter(outro => outro.beneficio === beneficio && (beneficio !== 'VT' || outro.operadora === operadora))
    .map(outro => ({ outro, pessoas: new Set(outro.pessoasIds) }))
  return funcionarioId => {
    const soma: OutrosPedidos = { dias: 0, centavos: 0, pedidos: [], desconhecidos: [], rascunhos: [] }
    for (const { outro, pessoas } of daConta) {
      if (!pessoas.has(funcionarioId)) continue
      const comprado = outro.direito?.[funcionarioId]
      // Drafts come first: an order with nothing frozen may well lack the person's figures, and
      // would otherwise be listed as unknown.
      if (outro.linhasVersao === 0) soma.rascunhos.push(outro.id)
      else if (!comprado || !legivel(comprado.dias) || !legivel(comprado.centavos)) soma.desconhecidos.push(outro.id)
      else {
        const dias = Math.round(comprado.dias)
        const centavos = Math.round(comprado.centavos)
        soma.dias += dias
        soma.centavos += centavos
        soma.pedidos.push({ id: outro.id, dias, centavos, nome: `pedido ${nomeDoTipoDoPedido(outro)}` })
      }
    }
    return soma
  }
}

/**
 * VT is measured in days even when the entitlement is zero. VR and VA use days when the
 * entitlement has any, and fall back to money when it has none.
 */
export const reguaDoDireito = (beneficio: Beneficio, dias: number): DireitoDaLinha['regua'] =>
  beneficio === 'VT' || dias > 0 ? 'dias' : 'valor'

/** Sem `outros`, valem as somas que a linha guardou. */
export function conferirDireito(linha: LinhaDoPedido, beneficio: Beneficio, outros?: Quantidade | null) {
  const { direito } = linha
  const direitoDias = inteiroPositivo(direito?.dias)
  const direitoCentavos = inteiroPositivo(direito?.centavos)
  // Sums passed in replace the stored ones entirely, even when they are zero.
  const outrosDias = inteiroPositivo(outros ? outros.dias : direito?.outrosDias)
  const outrosCentavos = inteiroPositivo(outros ? outros.centavos : direito?.outrosCentavos)
  const esteDias = Math.max(0, diasComprados(linha))
  const esteCentavos = Math.max(0, valorComprado(linha))
  const totalDias = outrosDias + esteDias
  const totalCentavos = outrosCentavos + esteCentavos
  const passouDias = Math.max(0, totalDias - direitoDias)
  const passouCentavos = Math.max(0, totalCentavos - direitoCentavos)
  const regua = reguaDoDireito(beneficio, direitoDias)
  // With 20 days of entitlement, 12 in other orders and 10 here, the total is 22 and the line is 2
  // over. A line without direito is not over, since there is nothing to compare it with.
  const passou = !!direito && (regua === 'dias' ? passouDias : passouCentavos) > 0
  const dada = direito?.liberacao
  // A release holds for the exact figures it was given for: one more day bought, or one less of
  // entitlement, and it lapses. Money has to match just when it is the measure, so a change of
  // fare does not undo a release given in days.
  const liberado =
    passou &&
    !!dada?.porUid &&
    motivoEscrito(dada.motivo) &&
    dada.totalDias === totalDias &&
    dada.direitoDias === direitoDias &&
    (regua === 'dias' || (dada.totalCentavos === totalCentavos && dada.direitoCentavos === direitoCentavos))
  // valorAcima marks a line that fits in days but costs more than expected: 20 of 20 days at
  // 640_00 against 600_00. It does not count as passou.
  return {
    regua,
    direitoDias,
    direitoCentavos,
    outrosDias,
    outrosCentavos,
    esteDias,
    esteCentavos,
    totalDias,
    totalCentavos,
    passou,
    passouDias,
    passouCentavos,
    liberado,
    valorAcima: !!direito && regua === 'dias' && !passou && passouCentavos > 0,
  }
}

export type VeredictoDoDireito = ReturnType<typeof conferirDireito>

/**
 * Lines without a person or without direito are left out, and null means that none remained. If a
 * person appears twice, the last line wins.
 */
export function mapaDoDireito(linhas: readonly LinhaDoPedido[], beneficio: Beneficio) {
  const entradas = linhas
    .filter(({ funcionarioId, direito }) => funcionarioId && direito)
    .map((linha): [string, DireitoNoPedido] => {
      const { esteDias, esteCentavos, direitoDias, direitoCentavos, liberado } = conferirDireito(linha, beneficio)
      return [linha.funcionarioId, { dias: esteDias, centavos: esteCentavos, direitoDias, direitoCentavos, liberado }]
    })
  return entradas.length ? Object.fromEntries(entradas) : null
}

/** Como se diz uma quantidade na régua de uma linha: "12 dias", "12 vales" ou "R$ 120,00". */
export function falaDaRegua(beneficio: Beneficio, regua: DireitoDaLinha['regua']) {
  // In days the number comes bare and the unit is added by the callers below; in money the
  // formatted value already says it all, so the unit is empty.
  const numero = ({ dias, centavos }: Quantidade) => (regua === 'dias' ? String(dias) : formatarCentavos(centavos))
  const unidade = regua === 'dias' ? (beneficio === 'VT' ? ' dias' : ' vales') : ''
  const comUnidade = (quantidade: Quantidade) => numero(quantidade) + unidade
  return {
    numero,
    comUnidade,
    // Drops the final s for one: "1 dia", "1 vale". In money there is no unit to cut.
    concordando: (quantidade: Quantidade) =>
      numero(quantidade) + (quantidade.dias === 1 ? unidade.slice(0, -1) : unidade),
    lista: (pedidos: readonly (Quantidade & { nome: string })[]) =>
      pedidos.map(pedido => `${pedido.nome}: ${comUnidade(pedido)}`).join('; '),
  }
}

export function textoDaTravaDoDireito(
  nome: string,
  v: VeredictoDoDireito,
  {
    competencia,
    beneficio,
    outros,
  }: { competencia: Mes; beneficio: Beneficio; outros: (Quantidade & { nome: string })[] },
): string {
  const { numero, comUnidade, concordando, lista } = falaDaRegua(beneficio, v.regua)
  const de = (qual: 'este' | 'total' | 'direito' | 'passou') => ({
    dias: v[`${qual}Dias`],
    centavos: v[`${qual}Centavos`],
  })
  // What still fits after the other orders. With 20 days of entitlement and 12 bought elsewhere,
  // the advice is to adjust to 8; with 20 or more elsewhere it becomes zero or removing the
  // person.
  const falta = { dias: v.direitoDias - v.outrosDias, centavos: v.direitoCentavos - v.outrosCentavos }
  const ajuste =
    (v.regua === 'dias' ? falta.dias : falta.centavos) > 0
      ? `${comUnidade(falta)} (o que falta do direito)`
      : 'zero (o que falta do direito) ou tire a pessoa do pedido'
  // The breakdown appears when there are other orders to show; alone, this order is already the
  // total.
  const pedidos = outros.length ? ` (${lista(outros)}; este: ${numero(de('este'))})` : ''
  return (
    `Com este pedido, ${nome} fica com ${comUnidade(de('total'))} comprados para ${numero(de('direito'))} de direito em ${competenciaPorExtenso(competencia)}${pedidos} — passou ${concordando(de('passou'))}.` +
    ' O direito é o mês da escala, com faltas e férias lançadas tiradas; comprar além dele é pagar vale que a pessoa não vai usar.' +
    ` ${PARA_RESOLVER} ajuste a linha para ${ajuste}; ou refaça a conferência, se a escala da pessoa mudou; ou quem tem a permissão "Liberar compra acima do direito do mês" (Usuários & Permissões) clica em "Liberar com motivo" — vale só para estes números.`
  )
}
