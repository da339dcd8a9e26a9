/*
 * Shows what became of the account payable of a benefit order, and lets those who may launch
 * expenses try again when it is locked. ContaDoPedido picks between the locked warning and a
 * status sentence from pedido.contaAPagar, without reading any expense. It mounts NoFinanceiro
 * just for users who can read 'despesas', so the queries never start for the others. NoFinanceiro
 * fetches the accounts and the postos, hands each account to Conta, and adds the alerts that
 * concern this order.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { Posto } from '@/escalas/tipos'
import { lancaDespesas } from '@/financeiro/direitos'
import { leColecao } from '@/sessao/permissoes/dados'
import { comprasEmDobroNosPedidos, conflitosFolhaPedido } from '../pagar/conflitos'
import { idsDasContasDoPedido } from '../pagar/contaDoPedidoBeneficio'
import { ratearContasDeBeneficio } from '../pagar/rateioDoBeneficio'
import { rotulosDaSituacaoDaConta, TONS_DA_SITUACAO_DA_CONTA, veredictoDaContaEmDobro } from '../pagar/veredictoDaConta'
import { contaTravada } from '../pedidos/estados'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { usePedidos } from '../pedidos/usePedidos'
import type { PedidoNaTela } from './usePedidoNaTela'

/**
 * The typeof import brings in the types alone, so no server code reaches the browser; the string
 * is what names the function to call.
 */
const beneficioPedidoConta =
  noServidor<typeof import('../pagar/servidor/beneficioPedidoConta.funcao')>('beneficioPedidoConta')

/**
 * A situation without a sentence here is shown as its raw code, so a new one still appears on
 * screen.
 */
const SITUACOES: Record<string, string> = {
  lancada: 'Lançada no Contas a Pagar.',
  cancelada: 'Cancelada: o pedido não está aprovado.',
  'sem-valor': 'O pedido não tem valor a pagar.',
}

function Conta({ conta, postos }: { conta: Despesa; postos: ReadonlyMap<string, Posto> }) {
  const { situacao } = veredictoDaContaEmDobro(conta, hoje())
  // The split gets a list with this one account, so parts and warnings refer to it alone. When
  // there is a warning, the first one takes the place of the breakdown by posto; a cancelled
  // account gets no breakdown either.
  const { despesas: partes, avisos } = ratearContasDeBeneficio([conta])
  return (
    <div>
      <p className="flex flex-wrap items-center gap-x-2 tabular-nums">
        <b className="font-semibold">{formatarCentavos(conta.valorCentavos)}</b> vence {diaBr(conta.dataVencimento)}
        <Selo tom={TONS_DA_SITUACAO_DA_CONTA[situacao]}>{rotulosDaSituacaoDaConta[situacao]}</Selo>
      </p>
      {avisos[0] && <Aviso className="mt-2">{avisos[0]}</Aviso>}
      {!avisos[0] && situacao !== 'cancelada' && (
        <details className="mt-1 text-slate-700">
          <summary className="cursor-pointer">Por posto ({partes.length})</summary>
          {partes.map(({ id, postoId, valorCentavos }) => (
            <p key={id} className="flex justify-between gap-3 py-0.5 text-xs">
              {postoId ? (postos.get(postoId)?.nome ?? 'Posto') : 'Estrutura'}
              <span className="shrink-0 tabular-nums">{formatarCentavos(valorCentavos)}</span>
            </p>
          ))}
        </details>
      )}
    </div>
  )
}

function NoFinanceiro({ pedido: { id, competencia } }: { pedido: CabecalhoDoPedido }) {
  // Read by id and not by month, because a complement may fall in another month than its order:
  // one for 2026-10 can be dated 2026-11-01.
  const { data: contas } = useCollection('despesas', onde(CAMPO_ID, 'in', idsDasContasDoPedido(id)))
  // Expenses hold the competência as the first day of the month, so '2026-10' is looked up as
  // '2026-10-01'. These rows feed the alerts and are not listed.
  const { data: despesas } = useCollection('despesas', onde('dataCompetencia', '==', `${competencia}-01`))
  const { data: pedidos, carregando, erro } = usePedidos([['competencia', '==', competencia]])
  const postos = mapaPorId(useCollection('postos').data)
  // Both checks cover the whole month, so the results are cut down to this order. The payroll
  // conflicts are also held back while the orders are loading or failed to load, since they would
  // be drawn from an incomplete list.
  const alertas = [
    ...conflitosFolhaPedido(despesas, pedidos).filter(({ pedidoId }) => pedidoId === id && !carregando && !erro),
    ...comprasEmDobroNosPedidos(pedidos, despesas).filter(compra => compra.pedidos.includes(id)),
  ]
  return (
    <>
      {contas.map(conta => (
        <Conta key={conta.id} conta={conta} postos={postos} />
      ))}
      {alertas.map(({ texto }) => (
        <Aviso key={texto}>{texto}</Aviso>
      ))}
    </>
  )
}

export function ContaDoPedido({ tela: { pedido, ator, ocupado, trabalhar } }: { tela: PedidoNaTela }) {
  const notify = useToast()
  // The toast hook has to stay above this return: React needs the same hooks on every render, and
  // contaAPagar may appear later.
  if (!pedido.contaAPagar) return null
  const { situacao, motivo } = pedido.contaAPagar

  async function tentarDeNovo() {
    const conta = await trabalhar('lançar a conta a pagar', () => beneficioPedidoConta({ pedidoId: pedido.id }))
    // With no result there is nothing to announce here. A result that carries a motivo means the
    // account still has a problem, so that text goes out as an error.
    if (conta)
      notify(conta.motivo ?? 'A conta a pagar está de acordo com o pedido.', conta.motivo ? 'error' : 'success')
  }
  // False for those who may not launch expenses. The button is used in the locked warning alone,
  // so an account in order offers no retry.
  const botao = lancaDespesas(ator) && (
    <Botao variante="escritorio" disabled={ocupado} onClick={() => void tentarDeNovo()}>
      Tentar de novo
    </Botao>
  )
  return (
    <Cartao>
      <CartaoTitulo>Conta a pagar</CartaoTitulo>
      <div className="flex flex-col gap-2 text-sm">
        {contaTravada(pedido) ? (
          <Aviso gravidade="impede" acoes={botao}>
            <b>Travada.</b> {motivo}
          </Aviso>
        ) : (
          <p className="text-slate-700">{SITUACOES[situacao] ?? situacao}</p>
        )}
        {leColecao('despesas', ator) && <NoFinanceiro pedido={pedido} />}
      </div>
    </Cartao>
  )
}
