/*
 * Checks a transfer between a caixa and another account, in either direction. Both exported
 * functions go through conferirComOBanco, which first applies the caixa's own rules, then the
 * requirements on the other account, and last conferirTransferencia. The result gives the new
 * balances by role, caixa and destino, and nothing is saved here.
 */
import type { Dia } from '@/data/calendario/dias'
import { conferirTransferencia, type Recusado, recusado } from '../contas/conferirTransferencia'
import { type ContaFinanceira, ehCaixa, type SaldoDaConta } from '../contas/tipos'
import { validarMovimentoDeCaixa } from './movimento'
import type { ParametrosDoCaixa } from './parametros'
import type { EstadoDoCaixa } from './tipos'

interface Pedido {
  estado: EstadoDoCaixa
  contaDoCaixa: ContaFinanceira
  valorCentavos: number
  em: Dia
  params: ParametrosDoCaixa
}

type Conferido = Recusado | { ok: true; avisos: string[]; saldoDoCaixa: SaldoDaConta; saldoDoDestino: SaldoDaConta }

const TEXTOS = {
  sangria: {
    outroCaixa: 'O destino é outro caixa em dinheiro. Registre a sangria aqui e o suprimento lá',
    semSaldo: 'depositar sem saber quanto havia lá cria dinheiro do nada.',
  },
  suprimento: {
    outroCaixa: 'A origem é outro caixa em dinheiro. Registre a sangria lá e o suprimento aqui',
    semSaldo: 'sacar sem saber quanto havia lá faz dinheiro sumir do nada.',
  },
}

function conferirComOBanco(tipo: keyof typeof TEXTOS, banco: ContaFinanceira, pedido: Pedido): Conferido {
  const { estado, contaDoCaixa, valorCentavos, em, params } = pedido
  // contraContaId satisfies the motivo rule, so the entry needs no text of its own.
  const entrada = { tipo, valorCentavos, contraContaId: banco.id, responsavel: contaDoCaixa.apelido }
  const movimento = validarMovimentoDeCaixa({
    entrada,
    saldoAtualCentavos: estado.saldoCentavos,
    caixaAberto: estado.aberto,
    params,
  })
  if (!movimento.ok) return movimento
  if (ehCaixa(banco))
    return recusado(`${TEXTOS[tipo].outroCaixa} — cada caixa precisa da própria história para ser contado.`)
  // A missing balance is refused; it isn't taken as zero.
  if (!banco.saldo) return recusado(`Informe o saldo de ${banco.apelido} antes: ${TEXTOS[tipo].semSaldo}`)

  // The derived balance overrides whatever saldo the account carries, so the transfer starts from
  // the movements.
  const caixa: ContaFinanceira = {
    ...contaDoCaixa,
    saldo: { valorCentavos: estado.saldoCentavos, em, origem: 'caixa' },
  }
  const sai = tipo === 'sangria'
  const feita = conferirTransferencia({ de: sai ? caixa : banco, para: sai ? banco : caixa, valorCentavos, em })
  if (!feita.ok) return feita
  // saldoDoDestino is the other account in both directions: for a suprimento it holds the origin's
  // balance, because de and para are swapped.
  return {
    ok: true,
    avisos: [...movimento.avisos, ...feita.avisos],
    saldoDoCaixa: sai ? feita.saldoDe : feita.saldoPara,
    saldoDoDestino: sai ? feita.saldoPara : feita.saldoDe,
  }
}

export const conferirSangria = (pedido: Pedido & { destino: ContaFinanceira }): Conferido =>
  conferirComOBanco('sangria', pedido.destino, pedido)

export const conferirSuprimento = (pedido: Pedido & { origem: ContaFinanceira }): Conferido =>
  conferirComOBanco('suprimento', pedido.origem, pedido)
