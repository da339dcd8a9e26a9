/*
 * Puts together the whole screen of one benefit order, from its state and next step to the people,
 * the file, the account and the history. PedidoBeneficioDetalhe calls usePedidoNaTela once and
 * passes the same tela down, so the sections share one set of totals, warnings and busy state. The
 * order's state and its frozen lines then decide which sections appear. Cabecalho and
 * LinhaDoAndamento need no more than the order itself.
 */
import { hoje } from '@/data/calendario/fuso'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ChipDoEstadoDoPedido } from '../pedidos/ChipDoEstadoDoPedido'
import { nadaACarregar, pedidoVivo, ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import { nomeDoTipoDoPedido, rotuloDoAvulso } from '../pedidos/pedidoAvulso'
import { FORMAS_DE_PAGAMENTO, situacaoDoPrazo } from '../pedidos/prazos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { ContaDoPedido } from './ContaDoPedido'
import { EnviarAFornecedora } from './EnviarAFornecedora'
import { HistoricoDoPedido } from './HistoricoDoPedido'
import { LinhaDoAndamento } from './LinhaDoAndamento'
import { PessoasDoPedido } from './PessoasDoPedido'
import { ProximoPasso } from './ProximoPasso'
import { TravasEAvisos } from './TravasEAvisos'
import { type PedidoNaTela, usePedidoNaTela } from './usePedidoNaTela'

/**
 * A one-off order shows its own label in place of the order type. Empty names are filtered out
 * first, so no loose separator is left in the line.
 */
const Cabecalho = ({ pedido }: { pedido: CabecalhoDoPedido }) => (
  <Cartao>
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <h2 className="text-base font-semibold text-slate-900">
        {ROTULOS_DOS_BENEFICIOS[pedido.beneficio]} · {competenciaPorExtenso(pedido.competencia)}
      </h2>
      <ChipDoEstadoDoPedido pedido={pedido} />
    </div>
    <p className="mt-0.5 mb-4 text-sm text-slate-600">
      {[
        pedido.empresaNome,
        pedido.operadoraNome,
        pedido.avulso ? rotuloDoAvulso(pedido.avulso) : nomeDoTipoDoPedido(pedido),
      ]
        .filter(Boolean)
        .join(' · ')}
    </p>
    <LinhaDoAndamento pedido={pedido} />
  </Cartao>
)

/**
 * The totals come from tela and not from the order. The operator is paid the cards plus the fee:
 * R$ 450,00 on the cards with R$ 9,00 of fee gives R$ 459,00. What was recorded on sending, due
 * date and form of payment, has priority over what the order had planned, and the real credit date
 * over the expected one. A missing date becomes a dash.
 */
function Numeros({ tela: { pedido, totais } }: { tela: PedidoNaTela }) {
  const { envio, datas, creditadoEm } = pedido
  return (
    <Indicadores
      itens={[
        {
          rotulo: 'Nos cartões',
          valor: formatarCentavos(totais.totalCentavos),
          apoio: pluralizar(totais.pessoas, 'pessoa', 'pessoas'),
        },
        {
          rotulo: 'A pagar à operadora',
          valor: formatarCentavos(totais.totalCentavos + totais.taxaCentavos),
          apoio: totais.taxaCentavos ? `com ${formatarCentavos(totais.taxaCentavos)} de taxa` : undefined,
        },
        {
          rotulo: 'Pagar até',
          valor: diaBr(envio?.vencimento ?? datas?.pagarAte) || '—',
          apoio: FORMAS_DE_PAGAMENTO[envio?.formaPagamento ?? pedido.formaPagamento],
        },
        {
          rotulo: creditadoEm ? 'Creditado em' : 'Crédito até',
          valor: diaBr(creditadoEm ?? datas?.creditoEfetivo) || '—',
          apoio: envio ? `pedido ${envio.numeroOperadora} na operadora` : undefined,
        },
      ]}
    />
  )
}

export function PedidoBeneficioDetalhe({ pedido }: { pedido: CabecalhoDoPedido }) {
  // A single call for the whole screen; calling the hook again in a section would give that
  // section a state of its own, apart from the others.
  const tela = usePedidoNaTela(pedido)
  const { congeladas, erro } = tela
  const prazo = situacaoDoPrazo(pedido, hoje())
  // A sent order keeps the sending card, because its files and the supplier's return are still
  // handled there. An order with nothing to load has no file to send, so the card is left out.
  const aEnviar = (pedido.estado === 'aprovado' || pedido.estado === 'enviado') && !nadaACarregar(pedido)
  // The sending card also waits for the frozen lines, since the file is built from them. Retrying
  // the check is offered when those lines are loaded or the order never had any; if they exist but
  // did not load, the error appears without that button. The people are listed for a live order or
  // one with a frozen version, so an order closed before freezing shows no list.
  return (
    <div className="@container flex flex-col gap-3">
      <Cabecalho pedido={pedido} />
      <ProximoPasso tela={tela} />
      {['perto', 'vencido', 'atrasou'].includes(prazo.situacao) && <Aviso>{prazo.texto}</Aviso>}
      {erro && (
        <ErroComTentar
          mensagem={mensagemDeErro(erro, 'conferir o pedido')}
          aoTentar={congeladas || !pedido.linhasVersao ? tela.conferirDeNovo : undefined}
        />
      )}
      <TravasEAvisos tela={tela} />
      <Numeros tela={tela} />
      <div className="grid grid-cols-1 items-start gap-3 @4xl:grid-cols-[minmax(0,1fr)_22rem]">
        <div className="flex flex-col gap-3">
          {aEnviar && congeladas && <EnviarAFornecedora tela={tela} linhas={congeladas} />}
          {(pedidoVivo(pedido) || pedido.linhasVersao > 0) && <PessoasDoPedido tela={tela} />}
        </div>
        <div className="flex flex-col gap-3">
          <ContaDoPedido tela={tela} />
          <HistoricoDoPedido trilha={pedido.trilha} />
        </div>
      </div>
    </div>
  )
}
