import { Scale } from 'lucide-react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { EmPaginas } from '../../quadro/moldura/EmPaginas'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { fechamentoDiario } from './lancamentos'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'
import { useSaldoEmCaixa } from './useSaldoEmCaixa'

const TITULO = 'O dia no caixa'

export function CartaoDiaNoCaixa() {
  const { saldo, contas, ...doSaldo } = useSaldoEmCaixa()
  const { pagar, receber, ...lancamentos } = useLancamentosDoCaixa()
  const leitura = {
    erro: doSaldo.erro ?? lancamentos.erro,
    carregando: doSaldo.carregando || lancamentos.carregando,
  }
  if (leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<Scale />}
        leitura={leitura}
        motivo="não consegui ler contas, faturas ou despesas agora"
      />
    )
  if (!contas && !pagar.hoje.quantos && !receber.hoje.quantos) return null
  const dia = fechamentoDiario(saldo.totalCentavos, pagar, receber)
  const tom = dia.fechaODiaCentavos < 0 ? 'ruim' : dia.pagarVencidoCentavos > 0 ? 'atencao' : 'bom'
  const linhas = [
    <LinhaDoCartao key="saldo">
      Saldo agora <b>{formatarCentavos(dia.saldoAgoraCentavos)}</b>
    </LinhaDoCartao>,
    <LinhaDoCartao key="entra" tom="bom">
      Entra hoje <b>+ {formatarCentavos(dia.entraHojeCentavos)}</b>
    </LinhaDoCartao>,
    <LinhaDoCartao key="sai" tom="ruim">
      Sai hoje <b>− {formatarCentavos(dia.saiHojeCentavos)}</b>
    </LinhaDoCartao>,
    <LinhaDoCartao key="fecha" tom={tom}>
      Fecha o dia em <b>{formatarCentavos(dia.fechaODiaCentavos)}</b>
    </LinhaDoCartao>,
  ]
  if (dia.pagarVencidoCentavos > 0)
    linhas.push(
      <LinhaDoCartao key="vencido" tom="atencao">
        <TextoApagado>E há </TextoApagado>
        <b>{formatarCentavos(dia.pagarVencidoCentavos)}</b>
        <TextoApagado> a pagar já vencido</TextoApagado>
      </LinhaDoCartao>,
    )
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Scale />}
      tom={tom}
      rodape={`saldo conciliado + contas lançadas para hoje · ${TODOS_OS_ABERTOS}`}
      atalho={{ para: '/app/tesouraria', texto: 'abrir o fluxo de caixa' }}
    >
      <EmPaginas itens={linhas}>{aVista => aVista}</EmPaginas>
    </MolduraDoCartao>
  )
}
