/*
 * Turns the benefit balances of someone who is leaving into messages for the rescisão.
 * contasDaPessoa rebuilds one extrato per account from the stored apurações and the orders, and
 * avisosDaRescisao words those with a balance. The sign decides the path: positive is money owed
 * to the person, negative is credit left on the card. Nothing is paid or discounted here; only
 * text and amounts come out.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { partesDaChave, rotuloDaConta } from './chaveDaConta'
import { contasConhecidas, extratoPeloHistorico } from './extrato'
import { apuracoesDosExtratos } from './lotes'
import { rotuloDaCompetencia } from './textos'
import type { ExtratoDaApuracao, ExtratoDaConta } from './tipos'

/** O extrato de cada conta da pessoa; sem a empresa, o de todas por que ela passou, somadas. */
export function contasDaPessoa(
  { funcionarioId, empresaId }: { funcionarioId: string; empresaId?: string },
  extratos: readonly ExtratoDaApuracao[],
  pedidos: readonly PedidoBeneficio[],
): ExtratoDaConta[] {
  // With no empresaId each extrato is compared with its own company and so passes, which is how
  // the accounts of all companies get added together.
  const apuracoes = apuracoesDosExtratos(
    extratos.filter(extrato => (empresaId ?? extrato.empresaId) === extrato.empresaId),
  )
  // Someone who appears in none of these apurações gets an empty list.
  const chaves = contasConhecidas(apuracoes, []).get(funcionarioId)?.chaves ?? []
  return [...chaves].sort().map(chave => extratoPeloHistorico({ funcionarioId, chave, apuracoes, pedidos, empresaId }))
}

/**
 * The text shows the absolute value, but centavos keeps the sign: a balance of -1250 is worded as
 * 12,50 left over and returned as -1250.
 */
function avisoDoSaldo({ chave, saldo, apuradoAte, saldoDescontoCentavos: desconto }: ExtratoDaConta) {
  const conta = rotuloDaConta(chave)
  const valor = formatarCentavos(Math.abs(saldo))
  const aviso = (tipo: 'pagar' | 'pergunta' | 'nada', texto: string) => ({ chave, centavos: saldo, tipo, texto })
  // Used only when there is something to pay, since that is when the vale and its unmade discount
  // are pending together.
  const semDesconto =
    desconto > 0
      ? ` O desconto de ${formatarCentavos(desconto)} desse vale NÃO foi feito em folha nenhuma (ele só entra junto com o crédito): não cobrar desconto de vale que não foi dado.`
      : ''
  if (saldo > 0)
    return aviso(
      'pagar',
      `${conta}: ${valor} devidos e NÃO creditados (trabalho além do comprado, apurado até ${rotuloDaCompetencia(apuradoAte ?? '—')}) — pagar na rescisão.${semDesconto}`,
    )
  // From here the balance is below zero, because zeros are filtered out before the call. What is
  // left of VT becomes a question to be decided; the other benefits only get an explanation.
  return partesDaChave(chave).beneficio === 'VT'
    ? aviso(
        'pergunta',
        `${conta}: sobrou ${valor} no cartão (comprado além do trabalhado). Devolver ou descontar na rescisão é a pergunta P-10 para o advogado — o sistema não desconta.`,
      )
    : aviso(
        'nada',
        `${conta}: sobrou ${valor} no cartão — o saldo do cartão de alimentação é do trabalhador (Decreto 10.854, art. 174, III); nada a descontar.`,
      )
}

export const avisosDaRescisao = (extratos: readonly ExtratoDaConta[]) =>
  extratos.filter(({ saldo }) => saldo).map(avisoDoSaldo)
