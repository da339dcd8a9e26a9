/*
 * Shows the cash total across the bank accounts, with how many accounts it covers and the date of
 * the oldest balance. useSaldoEmCaixa supplies the sum and the accounts that have no balance. The
 * card tells apart a failed read, no accounts, accounts without balances and a real total.
 */
import { Wallet } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MotivoDoCartao, NumeroDoCartao } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { notaSemSaldo, SEM_SALDO_NENHUM, useSaldoEmCaixa } from './useSaldoEmCaixa'

const ABRIR_AS_CONTAS = { para: '/app/contas-bancarias', texto: 'abrir as contas' }

export function CartaoSaldoEmCaixa() {
  const { modo, estilo } = usePainel()
  // The rest object keeps the loading and error fields together, so it can be passed on as the
  // reading state.
  const { saldo, contas, ...leitura } = useSaldoEmCaixa()
  const icone = <Wallet />
  if (leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo="Saldo em caixa"
        icone={icone}
        leitura={leitura}
        motivo="não consegui ler as contas bancárias agora"
      />
    )
  const { totalCentavos, maisAntigoEm, semSaldo } = saldo
  // Zero counted accounts has two meanings. With semSaldo also empty there is nothing to show;
  // with accounts waiting there, the next branch asks for a balance instead of printing a zero
  // total.
  if (!contas && !semSaldo.length) return null
  if (!contas)
    return (
      <MolduraDoCartao titulo="Saldo em caixa" icone={icone} atalho={ABRIR_AS_CONTAS}>
        <MotivoDoCartao>{SEM_SALDO_NENHUM}: informe-o em Contas & Saldos, ou importe um extrato.</MotivoDoCartao>
      </MolduraDoCartao>
    )
  // A missing date or an empty note is filtered out, so the separators stay right. TV mode and the
  // footer share this text.
  const apoio = [
    pluralizar(contas, 'conta', 'contas'),
    maisAntigoEm && `saldo de ${diaBr(maisAntigoEm)}`,
    notaSemSaldo(semSaldo),
  ]
    .filter(Boolean)
    .join(' · ')
  const tom = totalCentavos < 0 ? 'ruim' : 'neutro'
  const valor = formatarCentavos(totalCentavos)
  if (modo === 'tv')
    return <CartaoDeIndicador valor={valor} rotulo="em caixa agora" apoio={apoio} tom={tom} estilo={estilo} />
  return (
    <MolduraDoCartao
      titulo="Saldo em caixa agora"
      icone={icone}
      tom={tom}
      rodape={`${apoio} · só contas que entram no caixa (cartão e desligadas fora)`}
      atalho={ABRIR_AS_CONTAS}
    >
      <NumeroDoCartao tom={tom} valor={valor} />
    </MolduraDoCartao>
  )
}
